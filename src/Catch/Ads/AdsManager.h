#pragma once

#include <array>
#include <memory>
#include <string>

#include "Catch/Ads/IAds.h"
#include "Engine/Core/Routine.h"
#include "Engine/Core/Task.h"
#include "Foundation/Singleton.h"

namespace Services {
class AdService;
class FullScreenAd;
}  // namespace Services

namespace Kelbo {

// Keeps an ad of each type at hand. While one shows, the game is in the state `Ads`.
class AdsManager : public Singleton<AdsManager>, public IAds {
 public:
  using Singleton<AdsManager>::Instance;  // not whoever else shows ads
  // Under which the service knows our ads, by type.
  std::array<std::string, 2> unitIDs{"catch-rewarded", "catch-interstitial"};

  bool isInitialized() const { return _isInitialized; }
  // Where there is no ad the answer is no, at once.
  void RequestAd(AdType type, AdSource source, std::function<void(bool)> onAdComplete) override;

 protected:
  void Initialize() override;

 private:
  Engine::Task<> Begin();
  Engine::Task<> Load(AdType type);
  Engine::Routine Show(AdType type, std::function<void(bool)> onAdComplete);

  Services::AdService* _service = nullptr;
  std::array<std::shared_ptr<Services::FullScreenAd>, 2> _held;
  std::array<bool, 2> _isLoading{};
  bool _isInitialized = false;
  bool _isShowing = false;
};

}  // namespace Kelbo
