/*
 * Holds one loaded ad per type and shows it on request. Once the service has started, both types
 * are loaded; a request is then either refused at once or starts a routine that shows the ad,
 * waits for its end, reloads and answers. One flag per type prevents double loads, and a single
 * flag for both types prevents two ads at once.
 */
#include "Catch/Ads/AdsManager.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Database/Analytics.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Services/AdService.h"

namespace Kelbo {

using Engine::Task;

// The names are indexed by the enum's value, so their order must match AdSource: MiniGamePlay is 7
// and picks the eighth. A new source needs its name at the same position.
static std::string NameOf(AdSource source) {
  constexpr const char* names[] = {"ProcessCargo",  "BuffWheel",     "Summon",      "RaidLoseTimer",
                                   "RaidLoseDeath", "RaidEntry",     "Shop",        "MiniGamePlay",
                                   "Recurring",     "InWorldReward", "SkillUpgrade"};
  return names[size_t(source)];
}

void AdsManager::Initialize() {
  // Without a service nothing ever loads, and each request is answered with no.
  _service = Engine::App::Current().FindSystem<Services::AdService>();
  if (_service) Begin().Detach();
}

Task<> AdsManager::Begin() {
  const Task<> starting = _service->Start();
  co_await starting;
  // Must come before the two loads, which return at once while it is false.
  _isInitialized = true;
  Load(AdType::Rewarded).Detach();
  Load(AdType::Interstitial).Detach();
}

Task<> AdsManager::Load(AdType type) {
  const auto index = size_t(type);
  // The exchange runs only after the first check has passed, so a request that comes too early
  // does not leave the type marked as loading.
  if (!_isInitialized || std::exchange(_isLoading[index], true)) co_return;
  _held[index] = nullptr;
  std::string failure;
  try {
    const auto loading = _service->Load(Services::AdFormat(type), unitIDs[index]);
    _held[index] = co_await loading;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const Engine::Error& error) {
    failure = error.what();
  }
  _isLoading[index] = false;
  // After a failure the next request tries again.
  const bool isRewarded = type == AdType::Rewarded;
  if (!_held[index])
    Engine::Log::Error((isRewarded ? "rewarded interstitial ad failed to load an ad with error : "
                                   : "Interstitial ad failed to load an ad with error : ") +
                       failure);
  else
    Engine::Log::Info((isRewarded ? "Rewarded interstitial ad loaded with response : "
                                  : "Interstitial ad loaded with response : ") +
                      _held[index]->ResponseInfo());
}

void AdsManager::RequestAd(AdType type, AdSource source, std::function<void(bool)> onAdComplete) {
  const auto& ad = _held[size_t(type)];
  // An ad that is missing or can no longer be shown triggers a new load, so a later request may
  // succeed. While another ad shows, the refusal loads nothing.
  if (_isShowing || !ad || !ad->CanShow()) {
    if (!_isShowing) Load(type).Detach();
    return onAdComplete(false);
  }
  if (const auto* analytics = Analytics::Instance()) analytics->EventAdWatched(NameOf(source));
  StartRoutine(Show(type, std::move(onAdComplete)));
}

// The game is as it was before when the answer comes.
Engine::Routine AdsManager::Show(AdType type, std::function<void(bool)> onAdComplete) {
  struct Result {
    bool isComplete = false, isEarned = false;
  };
  const auto result = std::make_shared<Result>();
  // Taken out of its slot so that it cannot be shown twice; the local pointer keeps it alive until
  // the end.
  const auto ad = std::exchange(_held[size_t(type)], nullptr);
  ad->rewardEarned.Add([result] { result->isEarned = true; });
  ad->closed.Add([result, type] {
    result->isComplete = true;
    // An interstitial counts as earned by being closed. A rewarded ad closed without rewardEarned
    // having fired answers no.
    if (type == AdType::Interstitial) result->isEarned = true;
  });
  ad->failedToShow.Add([result] {
    result->isComplete = true;
    result->isEarned = false;
  });
  _isShowing = true;
  ad->Show();
  const CatchState before = CatchFSM::currentState();
  CatchFSM::ChangeState(CatchState::Ads);
  const auto end = Engine::Wait::Until([result] { return result->isComplete; });
  co_await end;
  _isShowing = false;
  Load(type).Detach();
  CatchFSM::ChangeState(before);
  // Called last, with the flag cleared and the state restored, so the answer may change the state
  // without being overwritten.
  onAdComplete(result->isEarned);
}

}  // namespace Kelbo
