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
  // What the service said of it, for the log.
  virtual std::string ResponseInfo() const = 0;
  virtual bool CanShow() const = 0;
  virtual void Show() = 0;

  // What was earned is told before the end.
  Engine::Event<> rewardEarned, closed, failedToShow;
};

// A strip at the bottom of the screen. It shows from when it is loaded until it is destroyed.
class BannerAd {
 public:
  virtual ~BannerAd() = default;
  virtual void Load() = 0;
  virtual void Destroy() = 0;

  Engine::Event<> loaded;
  Engine::Event<std::string> failedToLoad;  // why
};

// Brings ads from those who pay for them. All events come on the main thread.
class AdService {
 public:
  virtual ~AdService() = default;
  virtual Engine::Task<> Start() = 0;
  // Fails where there is none at present.
  virtual Engine::Task<std::shared_ptr<FullScreenAd>> Load(AdFormat format, std::string unitId) = 0;
  // The size is in the units of the interface.
  virtual std::shared_ptr<BannerAd> CreateBanner(std::string unitId, int width, int height) = 0;
};

}  // namespace Services
