#pragma once

#include <functional>

#include "Catch/Ads/AdSource.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

// Whoever shows ads. Calls back once, with whether the player has earned the reward.
class IAds {
 public:
  static IAds* Instance() { return Engine::App::Current().scenes.FindFirst<IAds>(); }
  virtual ~IAds() = default;
  virtual void RequestAd(AdType type, AdSource source, std::function<void(bool)> onComplete) = 0;
};

// The same for something that may be gone when the answer comes. Without anybody who
// shows ads the answer is no.
template <class Asker, class Answer>
void RequestAd(AdType type, AdSource source, Asker& asker, Answer answer) {
  const Engine::Ref<Asker> self = &asker;
  const auto tell = [self, answer](bool isEarned) {
    if (self) answer(isEarned);
  };
  auto* ads = IAds::Instance();
  ads ? ads->RequestAd(type, source, tell) : tell(false);
}

}  // namespace Kelbo
