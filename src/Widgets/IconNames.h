#pragma once

#include <string>

#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Control;
class Label;
class Scene;
struct Finger;
}  // namespace Engine

namespace Kelbo {

// What a control without a word is for:
//
//   IconName::Set(Kit::AddGlassButton(page, "map", openMap), "Worlds");
class IconName final : public Engine::Component {
 public:
  std::string name;
  std::string whyNot;  // said to whoever taps it while it is off

  static void Set(const Engine::Component& control, std::string name, std::string whyNot = "");
};

// Shows the names of a scene's icons to a pointer that rests and a finger that stays. Whoever
// only asked for the name has not pressed.
class IconNames final : public Engine::Component {
 public:
  static constexpr double patience = 0.5, reading = 2.5;  // seconds
  static IconNames& AddTo(Engine::Scene& scene);

  void OnUpdate() override;
  void OnDisabled() override;

 private:
  void FollowFinger(const Engine::Finger& finger);
  void FollowPointer();
  void ShowAt(Engine::Vector2 point);
  void Say(const IconName& sign, const std::string& text);
  void Hide();
  void HoldBack(Engine::Control& control);
  Engine::Routine LetGo();

  Engine::Ref<Engine::SceneObject> _bubble;
  Engine::Ref<Engine::Label> _text;
  Engine::Ref<Engine::Control> _heldBack;
  Engine::Vector2 _point;
  double _since = 0;        // the pointer has rested, or the finger has been down
  double _readUntil = 0;    // a reason stays for a while
  bool _isWaiting = false;  // for the pointer or finger to have rested long enough
};

}  // namespace Kelbo
