#include "Behaviours/GameControls.h"
#include "Catch/Interface/CatchKit.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/View.h"

namespace Kelbo::Scenes {
namespace {

// Whatever else can be touched in the world comes first.
class WholeWorld final : public Engine::Component {
 public:
  void OnStart() override {
    Engine::InterfaceSystem::Get().pointers.AddHitTester(*this, [this](const Engine::Vector2&) {
      return Object().IsActiveInHierarchy() ? &Object() : nullptr;
    });
  }
};

}  // namespace

void AddWorldStick(const Engine::Ui& canvas, CatchState state) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const Engine::Ui controls = canvas.AddPanel("Controls");
  CatchKit::ShowIn(controls, state);
  const Engine::Ui stick = controls.AddPanel("Stick");
  stick.Object().AddComponent<WholeWorld>();
  assets.Get<Engine::Template>("element/joystick")->builder(stick);
  stick.At({0, 0}, {8, 8}).Get<Engine::Joystick>().comesToThumb = true;
  stick.Get<GameJoystick>().currentInput = assets.Get<CurrentInput>();
}

}  // namespace Kelbo::Scenes
