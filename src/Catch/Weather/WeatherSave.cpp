#include "Catch/Weather/WeatherSave.h"

#include "Catch/Region/CatchWorldData.h"
#include "Catch/Weather/WeatherData.h"

namespace Kelbo {

void WeatherWorldData::Describe(Engine::Fields<WeatherWorldData>& f) {
  f.Field("worldGuid", &WeatherWorldData::worldGuid)
      .Field("lastDayWeatherActivatedTimestamp", &WeatherWorldData::lastDayWeatherActivatedTimestamp);
}
void WeatherLevelSaveData::Describe(Engine::Fields<WeatherLevelSaveData>& f) {
  f.Field("weatherGuid", &WeatherLevelSaveData::weatherGuid)
      .Field("level", &WeatherLevelSaveData::level)
      .Field("claimedFreeRewards", &WeatherLevelSaveData::claimedFreeRewards)
      .Field("claimedFinalReward", &WeatherLevelSaveData::claimedFinalReward);
}
void WeatherSave::Describe(Engine::Fields<WeatherSave>& f) {
  f.Field("initialTimeStamp", &WeatherSave::initialTimeStamp)
      .Field("worldData", &WeatherSave::worldData)
      .Field("levelData", &WeatherSave::levelData);
}

double WeatherSave::GetLastActivationTimestamp(const CatchWorldData& world) const {
  const auto known = worldData.Find(world.guid);
  return known ? known->lastDayWeatherActivatedTimestamp : 0;
}

void WeatherSave::SetLastActivationTimestamp(const CatchWorldData& world, double time) const {
  worldData.GetOrAdd(*this, world.guid)->Edit()->lastDayWeatherActivatedTimestamp = time;
}

int WeatherSave::GetCurrentLevel(const WeatherData& weather) const {
  const auto known = levelData.Find(weather.guid);
  return known ? known->level : 0;
}

void WeatherSave::IncrementLevel(const WeatherData& weather) const { ++GetLevelData(weather)->Edit()->level; }

std::shared_ptr<const WeatherLevelSaveData> WeatherSave::GetLevelData(const WeatherData& weather) const {
  return levelData.GetOrAdd(*this, weather.guid);
}

}  // namespace Kelbo
