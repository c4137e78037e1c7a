#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class CatchWorldData;
class WeatherData;

// Times are seconds of the game's clock.
class WeatherWorldData : public Editable<WeatherWorldData> {
 public:
  static void Describe(Engine::Fields<WeatherWorldData>& f);
  static auto Key(auto& record) { return std::tie(record.worldGuid); }

  std::string worldGuid;
  double lastDayWeatherActivatedTimestamp = 0;
};

// How far the player is in a weather's pass.
class WeatherLevelSaveData : public Editable<WeatherLevelSaveData> {
 public:
  static void Describe(Engine::Fields<WeatherLevelSaveData>& f);
  static auto Key(auto& record) { return std::tie(record.weatherGuid); }

  std::string weatherGuid;
  int level = 0;
  std::vector<int> claimedFreeRewards;
  bool claimedFinalReward = false;
};

class WeatherSave : public Editable<WeatherSave, SaveObject> {
 public:
  static void Describe(Engine::Fields<WeatherSave>& f);

  double initialTimeStamp = 0;  // from which the forecast counts its days; 0: not yet

  double GetLastActivationTimestamp(const CatchWorldData& world) const;
  void SetLastActivationTimestamp(const CatchWorldData& world, double time) const;
  int GetCurrentLevel(const WeatherData& weather) const;
  void IncrementLevel(const WeatherData& weather) const;
  // Makes the record if it is not there.
  std::shared_ptr<const WeatherLevelSaveData> GetLevelData(const WeatherData& weather) const;

  void VisitSubObjects(const Visitor& visitor) const override {
    worldData.Visit(visitor);
    levelData.Visit(visitor);
  }

 private:
  SaveList<WeatherWorldData> worldData;
  SaveList<WeatherLevelSaveData> levelData;
};

}  // namespace Kelbo
