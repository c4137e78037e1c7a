#include "Catch/Weather/WeatherController.h"

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherSave.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

static constexpr double secondsPerDay = 86400;

void WeatherController::Initialize() {
  _currentWorld = StateOf<CurrentCatchWorld>();
  _save = SaveLoadController::Get<WeatherSave>();
  _currentWeather = StateOf<CurrentWeather>();
  _currentWeather->current = _currentWeather->defaultWeather = defaultWeather;
}

std::shared_ptr<WeatherData> WeatherController::SpecialWeather() const {
  const auto& current = _currentWeather->current;
  return current == defaultWeather ? nullptr : current;
}

void WeatherController::OnUpdate() {
  const auto* features = FeatureController::Instance();
  if (!features || !features->IsFeatureUnlocked(Feature::Weather)) return;
  if (_save->initialTimeStamp == 0) _save->Edit()->initialTimeStamp = TimeUtility::GetTime();
  const auto desired = GetDesiredWeather();
  if (std::exchange(_currentWeather->current, desired) != desired)
    Assets().Get<WeatherEvent>()->Invoke(desired);
  if (const auto special = SpecialWeather()) CheckLevel(*special);
}

// ---- The forecast

// A new day begins half a day after the hour at which the player first met the weather.
std::shared_ptr<WeatherData> WeatherController::WeatherOfDay(int daysAhead) const {
  const auto& forecast = _currentWorld->current()->forecast;
  if (forecast.empty()) return defaultWeather;
  const double day = (TimeUtility::GetTime() - _save->initialTimeStamp) / secondsPerDay + daysAhead;
  const int count = int(forecast.size()), index = Engine::RoundToInt(double(float(day))) % count;
  // The device's clock may have been set back.
  const auto& weather = forecast[size_t(index < 0 ? index + count : index)];
  return weather->requiredArea && weather->requiredArea->isUnlocked() ? weather : defaultWeather;
}

std::shared_ptr<WeatherData> WeatherController::GetDesiredWeather() const {
  const auto weather = WeatherOfDay(0);
  if (weather == defaultWeather) return weather;
  const CatchWorldData& world = *_currentWorld->current();
  const double now = TimeUtility::GetTime();
  const double activation = _save->GetLastActivationTimestamp(world);
  // One that is yet to come is from before the device's clock was set back.
  if (activation < TimeUtility::startOfDay() || activation > now)
    _save->SetLastActivationTimestamp(world, now);
  return now < _save->GetLastActivationTimestamp(world) + weather->duration ? weather : defaultWeather;
}

float WeatherController::GetTimeRemaining() const {
  const auto special = SpecialWeather();
  if (!special) return 0;
  const double activation = _save->GetLastActivationTimestamp(*_currentWorld->current());
  return float(activation + special->duration - TimeUtility::GetTime());
}

std::vector<ForecastData> WeatherController::GetForecast(int days) const {
  constexpr const char* names[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                   "Thursday", "Friday", "Saturday"};
  const int today = TimeUtility::GetDate().Parts().weekday;
  std::vector<ForecastData> forecast;
  for (int ahead = 1; ahead <= days; ++ahead)
    forecast.push_back({ahead == 1 ? "Tomorrow" : names[(today + ahead) % 7], WeatherOfDay(ahead)});
  return forecast;
}

std::vector<std::shared_ptr<EnemyData>> WeatherController::GetCreaturesForWeather() const {
  std::vector<std::shared_ptr<EnemyData>> creatures;
  const auto special = SpecialWeather();
  if (!special) return creatures;
  for (const auto* spawner : Engine::App::Current().scenes.FindAll<ObjectSpawner>())
    if (spawner->requiredWeather == special && spawner->prefab)
      if (const auto* creature = spawner->prefab->Model().GetComponent<EnemyController>())
        creatures.push_back(creature->data);
  return creatures;
}

// ---- The pass

void WeatherController::CheckLevel(const WeatherData& weather) const {
  if (CatchFSM::currentState() != CatchState::Hub) return;
  const int required = weather.GetXPRequiredForLevel(_save->GetCurrentLevel(weather) + 1);
  const CostIdleNum price{weather.xpCurrency, required};
  if (required < 1 || !StateOf<Bank>()->CanSpend(price)) return;
  StateOf<Bank>()->Spend(price);
  _save->IncrementLevel(weather);
  CatchFSM::ChangeState(CatchState::WeatherXP);
}

// ---- What shows

void WeatherEffectsManager::OnEnabled() { OnWeatherUpdated(StateOf<CurrentWeather>()->current); }

void WeatherEffectsManager::OnWeatherUpdated(const std::shared_ptr<WeatherData>& weather) {
  if (_currentEffect) {
    if (auto* animator = _currentEffect->GetComponent<Engine::StateMachine>())
      animator->SetTrigger("Conclude");
    _currentEffect->Destroy(2);
    _currentEffect = nullptr;
  }
  if (weather && weather->effectPrefab)
    _currentEffect = &weather->effectPrefab->Instantiate(effectsRoot.Get());
}

}  // namespace Kelbo
