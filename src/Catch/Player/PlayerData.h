#pragma once

#include <memory>
#include <string>

#include "Catch/SaveLoad/SaveObject.h"
#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

class CatchWorldData;
class ISuckable;
class PlayerDataConfig;
class Skill;
struct SkillLock;
class WeatherData;

// How far the player has upgraded each skill, and the stats that follow from it.
class PlayerData : public Editable<PlayerData, SaveObject> {
 public:
  static void Describe(Engine::Fields<PlayerData>& f);

  Engine::OrderedMap<std::string, int> skills;  // level by guid

  // Worked out by `Init`.
  float hp = 0, speed = 0, numTargets = 0, damagePerSecond = 0, capacity = 0, armor = 0, range = 0,
        pullStrength = 0, hpRegen = 0, catchTotal = 0, catchRegen = 0;

  // Again after every change of a skill.
  void Init(const PlayerDataConfig& config);

  // Who changes levels marks the save.
  int GetSkillIdx(const Skill& skill) const;
  void IncrementSkill(const Skill& skill);
  void SetSkillMinLevel(const Skill& skill, int index);
  SkillLock FindLock(const Skill& skill) const;

  // In this weather, for this target; both may be null.
  float GetWeaponDPS(const std::shared_ptr<WeatherData>& weather, const ISuckable* target) const;
  // What a level of the skill gives in the current world.
  static float ValueAt(const Skill& skill, int levelIndex);
  // Worth paying for.
  static bool HasLevelAfter(const Skill& skill, int levelIndex);
  // Such a skill starts anew in each world; null: there is only one.
  static float CalculateDynamicSkillValue(const Skill& skill, int levelIndex, const CatchWorldData* world);

 private:
  Engine::OrderedMap<const WeatherData*, float> _weatherDPS;
};

}  // namespace Kelbo
