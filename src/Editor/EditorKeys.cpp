#include "Editor/EditorKeys.h"

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/InterfaceSystem.h"

namespace Kelbo {

void EditorKeys::OnUpdate() {
  if (Engine::InterfaceSystem::Get().Focused()) return;
  const Engine::Input& input = Engine::App::Current().System<Engine::Input>();
  if (input.WasPressed(Engine::Key::Escape)) onEscape();
  if (input.WasPressed(Engine::Key::Delete)) onDelete();
}

}  // namespace Kelbo
