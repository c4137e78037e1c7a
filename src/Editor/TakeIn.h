#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Task.h"

namespace Kelbo {
class Entity;
class EntitySpriteGenerator;
struct GameCopy;
}  // namespace Kelbo

namespace Kelbo::Scenes {

struct EditorObjects;

// Others have built something. `here` is what is open, `joined` what it becomes: the same objects,
// of which only those change that differ. What the player has in hand, selected or open stays so.
// What can't be changed now stays as it is.
void TakeIn(const EditorObjects& editor, const GameCopy& here, const GameCopy& joined);

// Whoever tries the game out, paints or has a finger on the screen gets no news now.
bool IsBusy(const EditorObjects& editor);
// How these kinds look in lists; these get them when they are there.
Engine::Task<> ShowIcons(Engine::Ref<EntitySpriteGenerator> camera,
                         std::vector<std::shared_ptr<Entity>> kinds);

}  // namespace Kelbo::Scenes
