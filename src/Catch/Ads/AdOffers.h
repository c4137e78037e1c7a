#pragma once

#include <memory>

#include "Catch/Ads/IAdsButton.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

// Where ads come into the game.
namespace Kelbo {

class CostUI;

// After a rich catch was paid in, offers for a moment to pay its coins once more.
class AdsButton : public Engine::Component, public IAdsButton {
 public:
  static constexpr float show_duration = 10;  // seconds

  Engine::Ref<Engine::SceneObject> offer;  // below this object
  Engine::Ref<Engine::Image> timerBar;
  Engine::Ref<Engine::Label> timerText, coinAmount;
  std::shared_ptr<Currency> coinType;
  int minAdRewardQuantity = 25;

  void Show(const std::vector<CostIdleNum>& rewards) override;
  void Hide() override;
  void Click();

  void OnStart() override;
  void OnUpdate() override;

 private:
  void OnAdComplete(bool isEarned);

  double _showTime = 0;  // of the game's clock; 0: hidden
  CostIdleNum _reward;
};

// What all ads that come by themselves share, as designers set it.
class RecurringAdConfig : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<RecurringAdConfig>& f);
  Cost reward;
};

// An ad now and then, with a small thank-you. How often depends on the region. Only
// the time in the hub counts.
class RecurringInterstitialAd : public Engine::Component {
 public:
  float interval() const;  // seconds
  float timeRemaining() const { return interval() - _accumulatedTime; }
  static Cost reward();

  void OnUpdate() override;

 private:
  static void OnAdComplete(bool wasShown);
  float _accumulatedTime = 0;
};

// Announces it.
class InterstitialAdBar : public Engine::Component {
 public:
  float showDuration = 5;  // seconds
  Engine::Ref<RecurringInterstitialAd> recurringAd;
  Engine::Ref<Engine::SceneObject> shown;  // below this object
  Engine::Ref<CostUI> rewardUI;
  Engine::Ref<Engine::Label> timeRemainingText;
  Engine::Ref<Engine::Image> fill;

  void OnEnabled() override;
  void OnUpdate() override;
};

}  // namespace Kelbo
