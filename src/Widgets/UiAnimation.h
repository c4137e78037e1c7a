#pragma once

#include <functional>

#include "Engine/Animation/Tween.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class OpacityGroup;
class RectTransform;
}  // namespace Engine

namespace Kelbo {

// How a panel comes and goes. Its object stays active; whoever hides it switches it
// off once it is gone. It moves in real time: a paused game has panels, too.
// `UIAnimation`, in UIAnimator.h, is something else.
class UiAnimation final : public Engine::Component {
 public:
  enum class UIEnterAnimation { None, SlideInUp, SlideInDown };
  enum class UIExitAnimation { None, SlideOutUp, SlideOutDown };

  Engine::Ref<Engine::RectTransform> rect;
  Engine::Ref<Engine::OpacityGroup> canvasGroup;
  Engine::Vector2 offset;
  float showDuration = 0.2f, hideDuration = 0.2f;
  UIEnterAnimation enterAnimation = UIEnterAnimation::None;
  UIExitAnimation exitAnimation = UIExitAnimation::None;
  bool doFade = true;

  bool IsHiding() const { return _isHiding; }
  // Ends a hide that is under way; its callback is then never called.
  void Show();
  void Hide(std::function<void()> callback);

  void OnCreated() override;

 private:
  Engine::Vector2 _displayPosition;
  Engine::Tween _fadeIn, _moveIn, _moveOut, _fadeOut;
  bool _isHiding = false;
};

}  // namespace Kelbo
