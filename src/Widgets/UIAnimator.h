#pragma once

#include <functional>
#include <memory>

#include "Engine/Animation/Tween.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class RectTransform;
}

namespace Kelbo {

// A movement that many elements can share, as data. Panels come and go by `UiAnimation`.
class UIAnimation : public Engine::Asset {
 public:
  using Callback = std::function<void()>;
  // Starts it on the element. The callback comes after the last loop.
  virtual Engine::Sequence Animate(Engine::RectTransform& element, Callback onCompleted = nullptr) const = 0;
};

namespace UIAnimations {

// What repeats: -1 is for ever.
class Looped : public UIAnimation {
 public:
  static void Describe(Engine::Fields<Looped>& f);

  float duration = 0.5f;
  int loopCount = 1;
  Engine::LoopMode loopType = Engine::LoopMode::Restart;
  Engine::Ease ease = Engine::Ease::OutQuad;

  Engine::Sequence Animate(Engine::RectTransform& element, Callback onCompleted) const override;

 protected:
  virtual void AddTo(Engine::Sequence& sequence, Engine::RectTransform& element) const = 0;
};

class Hover final : public Looped {
 public:
  static void Describe(Engine::Fields<Hover>& f);
  Engine::Vector2 distance;

 protected:
  void AddTo(Engine::Sequence& sequence, Engine::RectTransform& element) const override;
};

class Pulse final : public Looped {
 public:
  static void Describe(Engine::Fields<Pulse>& f);
  float scaleAmount = 1.1f;
  float delayBetweenPulse = 0;

 protected:
  void AddTo(Engine::Sequence& sequence, Engine::RectTransform& element) const override;
};

class Rotate final : public Looped {
 public:
  enum class RotationAxis { X, Y, Z };
  static void Describe(Engine::Fields<Rotate>& f);
  float angle = 360;
  Engine::TurnMode rotateMode = Engine::TurnMode::Full;
  RotationAxis rotationAxis = RotationAxis::Z;
  bool isFromTween = false;  // from the angle to how the element stands

 protected:
  void AddTo(Engine::Sequence& sequence, Engine::RectTransform& element) const override;
};

class Scale final : public Looped {
 public:
  static void Describe(Engine::Fields<Scale>& f);
  float amount = 1;
  bool isFromTween = false;

 protected:
  void AddTo(Engine::Sequence& sequence, Engine::RectTransform& element) const override;
};

// Comes, stays for a while, goes, and stands where it stood before.
class SlideInOut final : public UIAnimation {
 public:
  static void Describe(Engine::Fields<SlideInOut>& f);
  float entryDuration = 0.2f, stayDuration = 1, exitDuration = 0.2f;
  Engine::Vector2 entryPosition, exitPosition;
  Engine::Ease entryEase = Engine::Ease::OutQuad, exitEase = Engine::Ease::InQuad;

  Engine::Sequence Animate(Engine::RectTransform& element, Callback onCompleted) const override;
};

}  // namespace UIAnimations

// Plays one on an element, which stands as before once this is switched off.
class UIAnimator final : public Engine::Component {
 public:
  Engine::Ref<Engine::RectTransform> element;
  std::shared_ptr<UIAnimation> animation;
  bool playWhenEnabled = false, playOnStart = false;

  void PlayAnimation();

  void OnEnabled() override;
  void OnStart() override;
  void OnDisabled() override;

 private:
  struct Placement {
    Engine::Vector3 position, scale;
    Engine::Quaternion rotation;
    Engine::Vector2 anchorMin, anchorMax, offsetMin, offsetMax;
  };
  Engine::Tween _sequence;
  Placement _original;
};

}  // namespace Kelbo
