#include "Main/Platform.h"

#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/SdlInput.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Rendering/Renderer.h"

namespace Kelbo {

void AddPlatform(Engine::App& app, bool isHeadless) {
  using Output = Engine::Audio::Output;
  auto& input = app.AddSystem<Engine::Input>(app);
  app.AddSystem<Engine::Renderer>(Engine::RendererOptions{.hasWindow = !isHeadless});
  app.AddSystem<Engine::Audio>(app, isHeadless ? Output::None : Output::Device);
  app.AddSystem<Engine::PhysicsWorld>(app);
  app.AddSystem<Engine::PhysicsWorld2D>(app);
  app.AddSystem<Engine::NavigationWorld>();
  Engine::InterfaceSystem& interface = Engine::InterfaceSystem::Get();
  if (isHeadless) return;
  app.AddSystem<Engine::SdlInput>(input);
  interface.clipboard.UseSystem();
}

}  // namespace Kelbo
