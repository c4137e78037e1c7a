#pragma once

#include "Editor/EditorParts.h"

namespace Engine {
class Ui;
}

namespace Kelbo {
class BringBack;
class EditorUI;
class PublishUI;
}  // namespace Kelbo

namespace Kelbo::Scenes {

// What a friend, or another device of the player, saves of the open draft shows here, too, while
// nothing is changed here. Where both have changed it, the player hears that there are two now.
void FollowDraft(const Engine::Ui& screen, EditorUI& ui, PublishUI& publish, BringBack& back,
                 const EditorObjects& editor);

}  // namespace Kelbo::Scenes
