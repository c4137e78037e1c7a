#pragma once

#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// What the editor's pages ask of the scene, which knows the ways to other pages and
// scenes. Get it with `assets.Get<EditorUIEvents>()`.
class EditorUIEvents final : public StatefulObject {
 public:
  // The workshops; what they open lies in `WorkshopContext`, `CurrentCustomBlock` or
  // `CurrentCustomSprite`.
  Engine::Event<> onGoToBlockCreator, onGoToSpriteCreator;
  // Saved; the editor comes back next.
  Engine::Event<const std::string&> onSpritePainted;
  // Somebody wants a painted picture; its GUID comes with the second event.
  Engine::Event<> onChooseSprite;
  Engine::Event<const std::string&> onSpriteSelected;
  // Something that the player should know; it shows for a moment.
  Engine::Event<const std::string&> onNotice;
  // A library has done what it was opened for.
  Engine::Event<> onLibraryDone;
};

}  // namespace Kelbo
