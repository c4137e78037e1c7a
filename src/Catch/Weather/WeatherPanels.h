#pragma once

#include <memory>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Catch/Interface/HubButtons.h"
#include "Catch/Interface/StatePanel.h"
#include "Engine/Core/Event.h"

namespace Engine {
class Image;
class Label;
class OpacityGroup;
class ScrollView;
class Template;
}  // namespace Engine

// What the screens tell about the weather and its pass.
namespace Kelbo {

class Bank;
class CostUI;
class ParticleMover;
class WeatherController;
class WeatherData;
class WeatherLevelSaveData;
struct CurrencyParticleInfo;

// How far the pass of this weather is. Gone while there is nothing special about it.
class WeatherBar : public Engine::Component {
 public:
  Engine::Ref<Engine::OpacityGroup> group;  // of what shows
  Engine::Ref<Engine::Label> countText, xpText;
  Engine::Ref<Engine::Image> icon, xpFill;
  Engine::Ref<ParticleMover> particleMover;
  Engine::Ref<Engine::SceneObject> particlePoint;

  void OnUpdate() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void ShowLevel(const WeatherData& weather) const;
  void OnCurrencyParticleEvent(const CurrencyParticleInfo& info) const;

  Engine::Subscription _particles = 0;
};

// Leads to the forecast, and shows what the weather is now.
class WeatherButtonContainer : public HubButtonContainer {
 public:
  Engine::Ref<Engine::Image> icon;
  void OnUpdate() override;
};

class DailyForecastPanel : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> dayName, description;
  Engine::Ref<Engine::Image> weatherIcon;
};

// The creatures that only come in this weather: an icon each, as far as there are images.
void ShowCreaturesOfWeather(const Engine::SceneObject& root);

// The weather now and in the next days.
class WeatherPanel : public StatePanel {
 public:
  Engine::Ref<Engine::Label> worldName, weatherName, timeRemaining;
  Engine::Ref<Engine::Image> weatherIcon;
  Engine::Ref<Engine::SceneObject> creatureRoot;

  void OnEnabled() override;
  void OnUpdate() override;

 private:
  void ShowForecast(const WeatherController& weather) const;

  std::shared_ptr<WeatherData> _currentWeatherData;
};

// The reward of one level of the pass.
class WeatherXPReward : public Engine::Component {
 public:
  Engine::Ref<CostUI> rewardUI;
  Engine::Ref<Engine::SceneObject> claim, claimed;

  void SetData(const WeatherData& weather, const std::shared_ptr<const WeatherLevelSaveData>& save,
               int level);
  void Claim();

 private:
  std::shared_ptr<const WeatherLevelSaveData> _save;
  int _level = 0;
  Cost _reward;
};

class WeatherXPLevel : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> levelNumber;
  Engine::Ref<Engine::Image> icon, fill;
  Engine::Ref<WeatherXPReward> freeReward;

  void SetData(const WeatherData& weather, const std::shared_ptr<const WeatherLevelSaveData>& save,
               int level);
};

// The pass: its levels with their rewards, and the chest at its end.
class WeatherXPPanel : public StatePanel {
 public:
  Engine::Ref<Engine::Label> title, description;
  Engine::Ref<Engine::SceneObject> contentRoot, header, footer, creatureRoot;
  std::shared_ptr<Engine::Template> xpLevelPrefab;
  Engine::Ref<Engine::ScrollView> scroll;
  Engine::Ref<Engine::SceneObject> claimFinalRewardButton;
  Engine::Ref<Engine::Image> chestImage;

  void ClaimFinalReward() const;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Refresh();
  void ClearLevels();

  std::shared_ptr<WeatherData> _currentWeather;
  std::vector<Engine::Ref<Engine::SceneObject>> _xpLevels;
};

}  // namespace Kelbo
