/*
 * Three separate ways to show waiting: a bar advanced by the frame time, dots lit by a routine,
 * and a curtain faded by tweens. The curtain's methods share the tweens on its canvas, so showing
 * and hiding first stop whatever fade is under way.
 */
#include "Widgets/LoadingVisuals.h"

#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void LoadingBar::OnUpdate() {
  if (startProgress >= targetProgress) return;
  startProgress += Engine::App::Current().clock.DeltaTime() / duration;
  loadingBar->fillAmount = startProgress;
  // Progress 0.437 reads 43%; a last step that lands on 1.02 is held at the target's 100%.
  const int percent =
      std::max(0, std::min(int(std::floor(startProgress * 100)), int(std::trunc(targetProgress * 100))));
  percentageText->SetText(std::to_string(percent) + "%");
  for (const LoadingInfo& info : loadingInfos) {
    // The last threshold reached wins, which needs the list in ascending order.
    if (info.threshold > startProgress) break;
    hint->SetText(info.teaser);
  }
}

void LoadingSpinner::OnStart() {
  HideAll();
  StartRoutine(Step());
}

void LoadingSpinner::HideAll() {
  for (const auto& dot : dots) dot->SetActive(false);
}

Engine::Routine LoadingSpinner::Step() {
  for (size_t index = 0;; ++index) {
    co_await Engine::Wait::Seconds(updateEvery);
    if (index >= dots.size()) {
      HideAll();
      // The first dot lights again in the same step, so the row is dark only before the first
      // round.
      index = 0;
    }
    if (!dots.empty()) dots[index]->SetActive(true);
  }
}

// ---- The curtain

void SceneLoading::OnCreated() { canvas->Object().SetActive(activateOnAwake); }

void SceneLoading::Show() {
  Engine::Tween::KillAll(*canvas);
  canvas->Object().SetActive(true);
}

void SceneLoading::ShowWithFade() {
  Show();
  Engine::RectTweens::Fade(*canvas, 1, 0.5f).SetUnscaled();
}

void SceneLoading::Hide() {
  Engine::Tween::KillAll(*canvas);
  const Engine::Ref<Engine::OpacityGroup> curtain = canvas;
  // The callback holds the canvas itself and does not need this component.
  Engine::RectTweens::Fade(*canvas, 0, 0.5f).SetDelay(0.5f).SetUnscaled().OnComplete([curtain] {
    curtain->Object().SetActive(false);
  });
}

}  // namespace Kelbo
