#include "Editor/EditorKeys.h"

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Foundation/OpenPanels.h"

namespace Kelbo {

void EditorKeys::OnUpdate() {
  if (Engine::InterfaceSystem::Get().Focused()) return;
  if (OpenPanels::Get().IsBackFree()) onEscape();
  if (Engine::App::Current().System<Engine::Input>().WasPressed(Engine::Key::Delete)) onDelete();
}

}  // namespace Kelbo
