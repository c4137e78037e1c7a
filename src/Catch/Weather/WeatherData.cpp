#include "Catch/Weather/WeatherData.h"

#include "Catch/Chests/Chest.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/AreaData.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void WeatherData::Level::Describe(Engine::Fields<Level>& f) {
  f.Field("xpRequired", &Level::xpRequired).Field("freeReward", &Level::freeReward);
}

void WeatherData::Describe(Engine::Fields<WeatherData>& f) {
  f.Field("guid", &WeatherData::guid)
      .Field("title", &WeatherData::title)
      .Field("description", &WeatherData::description)
      .Field("timeRemainingFormat", &WeatherData::timeRemainingFormat)
      .Field("icon", &WeatherData::icon)
      .Field("duration", &WeatherData::duration)
      .Field("currency", &WeatherData::currency)
      .Field("xpCurrency", &WeatherData::xpCurrency)
      .Field("skill", &WeatherData::skill)
      .Field("effectPrefab", &WeatherData::effectPrefab)
      .Field("bgm", &WeatherData::bgm)
      .Field("completionChest", &WeatherData::completionChest)
      .Field("requiredArea", &WeatherData::requiredArea)
      .Field("levels", &WeatherData::levels);
}

int WeatherData::GetXPRequiredForLevel(int level) const {
  return HasIndex(levels, level) ? levels[size_t(level)].xpRequired : 0;
}

const Cost& WeatherData::GetFreeRewardForLevel(int level) const { return At(levels, level).freeReward; }

}  // namespace Kelbo
