/*
 * Marks the onboarding as finished, then runs the farewell, the loading display and the scene load
 * one after the other in a single task. The object has to survive the load because that task
 * resumes afterwards and destroys it.
 */
#include "Catch/Onboarding/OnboardingSceneTransition.h"

#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Start/CatchLoader.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void OnboardingSceneTransition::OnCreated() { Object().SurviveLoads(); }

void OnboardingSceneTransition::OnEnabled() {
  // Being enabled again must not start a second run.
  if (!std::exchange(_hasBegun, true)) DoSceneTransition().Detach();
}

// Whoever leaves the game now does not see the beginning again.
Engine::Task<> OnboardingSceneTransition::DoSceneTransition() {
  SaveLoadController::Get<PlayerMetaData>()->Edit()->finishedOnboarding = true;
  PlaySound(SFX::OnboardingPlayerBye);
  const auto farewell = Engine::Wait::RealSeconds(double(byeDuration));
  co_await farewell;
  Engine::RectTweens::Fade(*byeSequenceCanvas, 0, fadeTime).OnComplete([this] { ShowLoading(); });
  // With the default times the farewell starts to fade at 2.5 seconds and the load begins at 5.5.
  const auto showing = Engine::Wait::RealSeconds(double(loadingDuration + fadeTime));
  co_await showing;
  const Engine::Task<> loading = CatchLoader::Instance()->TryLoadScene();
  co_await loading;
  Object().Destroy();
}

void OnboardingSceneTransition::ShowLoading() {
  byeSequence->SetActive(false);
  PlaySound(SFX::OnboardingPlayerRotate);
  // Transparent before it is switched on, or it could flash up before the fade.
  loadingSequenceCanvas->alpha = 0;
  loadingSequence->SetActive(true);
  Engine::RectTweens::Fade(*loadingSequenceCanvas, 1, fadeTime);
}

}  // namespace Kelbo
