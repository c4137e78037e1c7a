#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"

namespace Services {

enum class AdFormat { Rewarded, Interstitial };

// One that is loaded, to be shown once over all of the screen.
class FullScreenAd {
 public:
  virtual ~FullScreenAd() = default;
  virtual bool CanShow() const = 0;
  virtual void Show() = 0;

  // What was earned is told before the end.
  Engine::Event<> rewardEarned, closed, failedToShow;
};

// Brings ads from those who pay for them. All events come on the main thread.
class AdService {
 public:
  virtual ~AdService() = default;
  virtual Engine::Task<> Start() = 0;
  // Fails where there is none at present.
  virtual Engine::Task<std::shared_ptr<FullScreenAd>> Load(AdFormat format, std::string unitId) = 0;
};

}  // namespace Services
