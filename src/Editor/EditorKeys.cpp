#include "Editor/EditorKeys.h"

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Foundation/OpenPanels.h"

namespace Kelbo {

void EditorKeys::OnUpdate() {
  if (Engine::InterfaceSystem::Get().Focused()) return;
  if (OpenPanels::Get().IsBackFree()) onEscape();
  const auto& keys = Engine::App::Current().System<Engine::Input>();
  if (keys.WasPressed(Engine::Key::Delete)) onDelete();
  if (keys.IsHeld(Engine::Key::Control) && keys.WasPressed(Engine::Key::Z)) onUndo();
}

}  // namespace Kelbo
