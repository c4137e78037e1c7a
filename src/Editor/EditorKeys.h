#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Keys for what the editor's buttons do, while nobody types a text.
class EditorKeys final : public Engine::Component {
 public:
  Engine::Event<> onEscape;
  Engine::Event<> onDelete;
  Engine::Event<> onUndo;

  void OnUpdate() override;
};

}  // namespace Kelbo
