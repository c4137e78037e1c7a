#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/DynamicSkillType.h"
#include "Catch/Core/ValueFormula.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Interface/InterfaceTheme.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class ShipComponent;

// Something about the player that can be upgraded. Levels count from 0.
class Skill : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<Skill>& f);

  struct Requirement {
    static void Describe(Engine::Fields<Requirement>& f);
    std::shared_ptr<Skill> skill;
    int level = 0;
  };
  // Locks the upgrade from one level until the part is unlocked and has its tier.
  struct ShipRequirement {
    static void Describe(Engine::Fields<ShipRequirement>& f);
    std::shared_ptr<ShipComponent> component;
    int tierRequired = 0;
    int levelUnlocked = 0;
  };

  std::string guid;
  std::string title;
  std::string description;
  std::string format;  // with {0} for the value
  std::shared_ptr<Engine::Sprite> icon;
  Engine::HtmlColor color = Engine::Color::White;
  int maxLevel = 1;  // not of dynamic ones
  ValueFormula value;
  ValueFormula cost;  // of the next level
  std::shared_ptr<Currency> costCurrency;
  Requirement requirement;
  std::vector<ShipRequirement> shipRequirements;
  DynamicSkillType dynamicType = DynamicSkillType::Invalid;
  // Where an ad may pay: 0: only for the first upgrade, -1: always, else at every
  // level that it divides.
  int adIncrement = 0;

  float operator[](int tier) const { return value.GetValue(tier); }
  // Of a dynamic skill for the highest world, where it is 1000 times that of the last.
  CostIdleNum GetCost(int tier) const;
};

// What the next level of a skill waits for: another skill, or a part of the ship.
struct SkillLock {
  const Skill::Requirement* skill = nullptr;
  const Skill::ShipRequirement* part = nullptr;
  bool IsClosed() const { return skill || part; }
};

}  // namespace Kelbo
