#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class AudioClip;
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class AreaData;
class Chest;
class Skill;

// A weather, with the pass that its experience fills.
class WeatherData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<WeatherData>& f);

  struct Level {
    static void Describe(Engine::Fields<Level>& f);
    int xpRequired = 0;
    Cost freeReward;
  };

  std::string guid;
  std::string title;
  std::string description;
  std::string timeRemainingFormat;
  std::shared_ptr<Engine::Sprite> icon;
  int duration = 0;  // seconds
  std::shared_ptr<Currency> currency;
  std::shared_ptr<Currency> xpCurrency;
  std::shared_ptr<Skill> skill;
  std::shared_ptr<Engine::Template> effectPrefab;
  std::shared_ptr<Engine::AudioClip> bgm;
  std::shared_ptr<Chest> completionChest;
  std::shared_ptr<AreaData> requiredArea;
  // The pass starts at the first one. An entry says what leads to its level, and what
  // is earned there.
  std::vector<Level> levels;

  int maxLevel() const { return int(levels.size()); }
  int GetXPRequiredForLevel(int level) const;  // 0: there is no such level
  const Cost& GetFreeRewardForLevel(int level) const;
};

// What the weather is now, for all who only need to know that.
class CurrentWeather : public StatefulObject {
 public:
  std::shared_ptr<WeatherData> current;
  std::shared_ptr<WeatherData> defaultWeather;  // without any effect

  void Reload() override { current = nullptr; }
};

}  // namespace Kelbo
