#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class OpacityGroup;
}

namespace Kelbo {

// The way from the onboarding to the first world: a farewell, then what shows while
// the world loads. Begins when it is shown, and outlives its scene.
class OnboardingSceneTransition : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> byeSequence, loadingSequence;
  Engine::Ref<Engine::OpacityGroup> byeSequenceCanvas, loadingSequenceCanvas;
  float fadeTime = 0.5f, byeDuration = 2.5f, loadingDuration = 2.5f;  // seconds

  void OnCreated() override;
  void OnEnabled() override;

 private:
  Engine::Task<> DoSceneTransition();
  void ShowLoading();
  bool _hasBegun = false;
};

}  // namespace Kelbo
