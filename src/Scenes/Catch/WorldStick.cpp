#include "Behaviours/GameControls.h"
#include "Catch/Interface/CatchKit.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/View.h"

namespace Kelbo::Scenes {
namespace {

// The stick comes to the finger, wherever there is nothing else to touch, and goes home after it:
// a finger that stays down finds it again where it was.
class StickPlace final : public Engine::Component, public Engine::PressHandler {
 public:
  // After whatever else can be touched in the world.
  void OnStart() override {
    _home = Element().AnchoredPosition();
    Engine::InterfaceSystem::Get().pointers.AddHitTester(*this, [this](const Engine::Vector2&) {
      return Object().IsActiveInHierarchy() ? &Object() : nullptr;
    });
  }
  void OnPointerDown(const Engine::Pointer& pointer) override {
    const auto point = Element().ScreenToLocal(pointer.pressPosition);
    if (!point || Element().ContainsScreenPoint(pointer.pressPosition)) return;
    Element().SetAnchoredPosition(Element().AnchoredPosition() + *point - Element().GetRect().Center());
  }
  void OnPointerUp(const Engine::Pointer&) override { Element().SetAnchoredPosition(_home); }
  void OnLateUpdate() override {
    if (!Object().Require<Engine::Joystick>().IsTouched()) Element().SetAnchoredPosition(_home);
  }

 private:
  Engine::RectTransform& Element() const { return *Engine::RectTransform::Of(Object()); }
  Engine::Vector2 _home;
};

}  // namespace

void AddWorldStick(const Engine::Ui& canvas, CatchState state) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const Engine::Ui controls = canvas.AddPanel("Controls");
  CatchKit::ShowIn(controls, state);
  const Engine::Ui stick = controls.AddPanel("Stick");
  stick.Object().AddComponent<StickPlace>();  // before the stick reads the finger
  assets.Get<Engine::Template>("element/joystick")->builder(stick);
  stick.At({0, 0}, {8, 8});
  stick.Get<GameJoystick>().currentInput = assets.Get<CurrentInput>();
}

}  // namespace Kelbo::Scenes
