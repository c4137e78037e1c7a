#pragma once

#include <string>

#include "Engine/Animation/Tween.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Gradient.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class OpacityGroup;
class SpriteRenderer;
class WorldText;
}  // namespace Engine

// What catchable things show above themselves.
namespace Kelbo {

class ISuckable;

class SuckableHealthBar : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> hpBarScale;
  Engine::Curve hpBarHitScale;  // by seconds since the last hit
  Engine::Ref<Engine::SpriteRenderer> hpBarFill;
  Engine::Ref<Engine::WorldText> hpBarText;
  Engine::Gradient hpBarColorGradient;
  Engine::Ref<Engine::SceneObject> details;  // only of what hangs on a hook

  // The time is one of the game's clock.
  void SetData(float healthRatio, double lastHitTime);
};

// Says which skill is missing. Only one blinks at a time.
class SuckableLocked : public Engine::Component {
 public:
  Engine::Ref<Engine::OpacityGroup> group;
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> levelRequired;
  std::string lockedStringFormat = "{0}";

  void SetData(const ISuckable& suckable);
  void Show();
  void CompleteSequence();

  void OnCreated() override;

 private:
  Engine::Tween _blinkSequence;
};

}  // namespace Kelbo
