/*
 * Ties each stat of the player to the skill asset behind it, keeps further skills by their dynamic
 * type, and lists the skills that the upgrade store and its hub button walk through.
 */
#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/DynamicSkillType.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

class Skill;

// Which skill stands for which stat of the player.
class PlayerDataConfig : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<PlayerDataConfig>& f);

  std::shared_ptr<Skill> hp, speed, numTargets, damagePerSecond, capacity, armor, range, pullStrength,
      hpRegen, catchTotal, catchRegen;
  Engine::OrderedMap<DynamicSkillType, std::shared_ptr<Skill>> dynamicSkills;
  std::vector<std::shared_ptr<Skill>> allSkills;
};

}  // namespace Kelbo
