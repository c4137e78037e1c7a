#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Foundation/Singleton.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class CurrentCatchWorld;
class CurrentWeather;
class EnemyData;
class WeatherData;
class WeatherSave;

struct ForecastData {
  std::string day;
  std::shared_ptr<WeatherData> weather;
};

// Chooses the weather. Each day of the forecast has one; a special one begins when the
// player first meets it that day, and does not last all of it. Who only wants to know
// what the weather is reads `CurrentWeather`.
class WeatherController : public Singleton<WeatherController> {
 public:
  std::shared_ptr<WeatherData> defaultWeather;  // without any effect

  bool destroyOnReload() const override { return true; }
  // Null, too, while there is nothing special about it.
  std::shared_ptr<WeatherData> SpecialWeather() const;

  float GetTimeRemaining() const;  // seconds; 0 for the default weather
  std::vector<ForecastData> GetForecast(int days) const;
  // Of those spawners that only work in this weather.
  std::vector<std::shared_ptr<EnemyData>> GetCreaturesForWeather() const;

  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  std::shared_ptr<WeatherData> GetDesiredWeather() const;
  std::shared_ptr<WeatherData> WeatherOfDay(int daysAhead) const;
  void CheckLevel(const WeatherData& weather) const;

  std::shared_ptr<CurrentCatchWorld> _currentWorld;
  std::shared_ptr<CurrentWeather> _currentWeather;
  std::shared_ptr<const WeatherSave> _save;
};

// Shows the weather in the world.
class WeatherEffectsManager : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> effectsRoot;

  void OnWeatherUpdated(const std::shared_ptr<WeatherData>& weather);
  void OnEnabled() override;

 private:
  Engine::Ref<Engine::SceneObject> _currentEffect;
};

}  // namespace Kelbo
