#pragma once

#include <functional>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// What the player has destroyed.
struct Loss {
  std::string sentence;
  std::function<void()> restore;
  std::function<bool()> isBack = {};  // by the save of a friend who has changed it
};

// What the editor's parts tell each other beside the events of its state assets
// (CurrentEditorState, SelectedInstanceData, EntityPaletteData, SelectedCustomRule,
// EditorLoader). Get it with `StateOf<EditorEvents>()`.
class EditorEvents final : public StatefulObject {
 public:
  // The edited instances are others, or stand elsewhere, or have other values.
  Engine::Event<> onInstanceChanged;
  // Pieces of the level were placed or taken away.
  Engine::Event<> onLevelChanged;
  Engine::Event<const Loss&> onDeleted;
  // A sentence about what was made, but maybe not meant so, and what takes it back. It may need no
  // sentence.
  Engine::Event<const std::string&, const std::function<void()>&> onDoubted;
  // What a gesture has done, or what would do what the player seems to want.
  Engine::Event<const std::string&> onHint;
  // A tap beside everything: the page of the selected thing closes.
  Engine::Event<> onBack;

  // ---- Test play, in this order
  Engine::Event<> onBeforePlaytestStarted;
  Engine::Event<bool> onPlaytest;  // true: begins, false: ends
  Engine::Event<> onEditorRestored;

  // ---- The parameter panel
  Engine::Event<> onParameterChanged;
  Engine::Event<> onParameterHidden;
};

}  // namespace Kelbo
