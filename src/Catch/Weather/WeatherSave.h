#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class CatchWorldData;
class WeatherData;

// Times are seconds of the game's clock.
class WeatherWorldData : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<WeatherWorldData>& f);

  std::string worldGuid;
  double lastDayWeatherActivatedTimestamp = 0;
};

// How far the player is in a weather's pass.
class WeatherLevelSaveData : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<WeatherLevelSaveData>& f);

  std::string weatherGuid;
  int level = 0;
  std::vector<int> claimedFreeRewards;
  bool claimedFinalReward = false;
};

// Whoever changes it marks it.
class WeatherSave : public SaveObject {
 public:
  static void Describe(Engine::Fields<WeatherSave>& f);

  double initialTimeStamp = 0;  // from which the forecast counts its days; 0: not yet

  double GetLastActivationTimestamp(const CatchWorldData& world) const;
  void SetLastActivationTimestamp(const CatchWorldData& world, double time);
  int GetCurrentLevel(const WeatherData& weather) const;
  void IncrementLevel(const WeatherData& weather);
  // Makes the record if it is not there.
  std::shared_ptr<WeatherLevelSaveData> GetLevelData(const WeatherData& weather);

  void VisitSubObjects(const Visitor& visitor) const override { worldData.Visit(visitor); }

 private:
  SaveList<WeatherWorldData> worldData;
  SaveList<WeatherLevelSaveData> levelData;
};

}  // namespace Kelbo
