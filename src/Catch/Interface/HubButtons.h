#pragma once

#include "Catch/Core/Ids.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Label;
class SceneObject;
}  // namespace Engine

// The ways from the hub to the screens.
namespace Kelbo {

// Works once its feature is open. Stands around its button.
class HubButtonContainer : public Engine::Component {
 public:
  Feature requiredFeature = Feature::None;  // None: always open
  Engine::Ref<Engine::SceneObject> button;
  Engine::Ref<Engine::SceneObject> notification;  // the dot
  Engine::Ref<Engine::Label> title;               // may be none
  bool hideObject = true;                         // while it is closed; leaves no gap
  Engine::Color textEnabledColor = Engine::Color::White, textDisabledColor = Engine::Color::Gray;

  virtual bool ShowButton() const;
  // Whether something waits there.
  bool (*hasNews)() = nullptr;
  virtual bool ShowNotification() const { return hasNews && hasNews(); }

  void OnCreated() override;
  void OnUpdate() override;

 private:
  void Show(bool isOpen) const;
  Engine::Ref<Engine::Button> _buttonComponent;
};

}  // namespace Kelbo
