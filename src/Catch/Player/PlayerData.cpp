/*
 * Turns the saved skill levels into the stats the player is played with, and answers what a skill
 * costs, what locks it and whether it goes further. Plain skills read their value at the level.
 * Dynamic ones spread the level over the catch worlds. Init writes the stats, while IncrementSkill
 * and SetSkillMinLevel change only levels, so Init has to run after them for a change to be felt.
 */
#include "Catch/Player/PlayerData.h"

#include "Catch/Characters/ISuckable.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/Collections.h"

namespace Kelbo {

// ---- Skills

void Skill::Requirement::Describe(Engine::Fields<Requirement>& f) {
  f.Field("skill", &Requirement::skill).Field("level", &Requirement::level);
}
void Skill::ShipRequirement::Describe(Engine::Fields<ShipRequirement>& f) {
  f.Field("component", &ShipRequirement::component)
      .Field("tierRequired", &ShipRequirement::tierRequired)
      .Field("levelUnlocked", &ShipRequirement::levelUnlocked);
}
void Skill::Describe(Engine::Fields<Skill>& f) {
  f.Field("guid", &Skill::guid)
      .Field("title", &Skill::title)
      .Field("description", &Skill::description)
      .Field("format", &Skill::format)
      .Field("icon", &Skill::icon)
      .Field("color", &Skill::color)
      .Field("maxLevel", &Skill::maxLevel)
      .Field("value", &Skill::value)
      .Field("cost", &Skill::cost)
      .Field("costCurrency", &Skill::costCurrency)
      .Field("requirement", &Skill::requirement)
      .Field("shipRequirements", &Skill::shipRequirements)
      .Enum("dynamicType", &Skill::dynamicType,
            {{"Invalid", DynamicSkillType::Invalid},
             {"Damage", DynamicSkillType::Damage},
             {"Health", DynamicSkillType::Health},
             {"Capacity", DynamicSkillType::Capacity}})
      .Field("adIncrement", &Skill::adIncrement);
}

CostIdleNum Skill::GetCost(int tier) const {
  if (dynamicType == DynamicSkillType::Invalid) return {costCurrency, cost.GetValue(tier)};
  // A dynamic skill is priced from the start of the highest world reached: at tier 23, with 10
  // levels in each of two earlier worlds, the cost is read at 3. Below that start it is read at 0.
  const uint32_t highest = SaveLoadController::Get<PlayerMetaData>()->highestWorldTier;
  if (const auto world = CatchWorldData::WithIndex(highest))
    for (const CatchWorldData* earlier : world->Earlier()) tier -= earlier->SkillLevels(dynamicType);
  return {costCurrency, IdleNum(double(std::floor(cost.GetValue(std::max(tier, 0)))), 3 * highest)};
}

void PlayerDataConfig::Describe(Engine::Fields<PlayerDataConfig>& f) {
  f.Field("hp", &PlayerDataConfig::hp)
      .Field("speed", &PlayerDataConfig::speed)
      .Field("numTargets", &PlayerDataConfig::numTargets)
      .Field("damagePerSecond", &PlayerDataConfig::damagePerSecond)
      .Field("capacity", &PlayerDataConfig::capacity)
      .Field("armor", &PlayerDataConfig::armor)
      .Field("range", &PlayerDataConfig::range)
      .Field("pullStrength", &PlayerDataConfig::pullStrength)
      .Field("hpRegen", &PlayerDataConfig::hpRegen)
      .Field("catchTotal", &PlayerDataConfig::catchTotal)
      .Field("catchRegen", &PlayerDataConfig::catchRegen)
      .Field("dynamicSkills", &PlayerDataConfig::dynamicSkills)
      .Field("allSkills", &PlayerDataConfig::allSkills);
}

// ---- The player's

void PlayerData::Describe(Engine::Fields<PlayerData>& f) { f.Field("skills", &PlayerData::skills); }

SkillLock PlayerData::FindLock(const Skill& skill) const {
  const Skill::Requirement& other = skill.requirement;
  // A missing skill level is reported before any ship requirement, so at most one of the two
  // pointers is set. They point into the skill and hold only as long as it does.
  if (other.skill && GetSkillIdx(*other.skill) < other.level) return {&other, nullptr};
  const int index = GetSkillIdx(skill);
  // Only the requirement for exactly the present level is looked at: at level 4 an entry for level
  // 3 no longer matters.
  const auto need = std::ranges::find(skill.shipRequirements, index, &Skill::ShipRequirement::levelUnlocked);
  if (need == skill.shipRequirements.end()) return {};
  const bool isMet = need->component->IsUnlocked() && need->component->tier() >= need->tierRequired;
  return {nullptr, isMet ? nullptr : &*need};
}

float PlayerData::ValueAt(const Skill& skill, int levelIndex) {
  if (skill.dynamicType == DynamicSkillType::Invalid) return skill[levelIndex];
  const auto world = StateOf<CurrentCatchWorld>()->current();
  return CalculateDynamicSkillValue(skill, levelIndex, world.get());
}

bool PlayerData::HasLevelAfter(const Skill& skill, int levelIndex) {
  // Levels count from 0, so a maxLevel of 5 ends at index 4. A dynamic skill ends where one more
  // level no longer changes its value.
  if (skill.dynamicType == DynamicSkillType::Invalid) return levelIndex + 1 < skill.maxLevel;
  return ValueAt(skill, levelIndex + 1) != ValueAt(skill, levelIndex);
}

void PlayerData::Init(const PlayerDataConfig& config) {
  const auto world = StateOf<CurrentCatchWorld>()->current();
  auto dynamic = [&](const std::shared_ptr<Skill>& skill) {
    return CalculateDynamicSkillValue(*skill, GetSkillIdx(*skill), world.get());
  };
  auto plain = [this](const std::shared_ptr<Skill>& skill) { return (*skill)[GetSkillIdx(*skill)]; };
  hp = dynamic(config.hp);
  damagePerSecond = dynamic(config.damagePerSecond);
  capacity = dynamic(config.capacity);
  speed = plain(config.speed);
  numTargets = plain(config.numTargets);
  armor = plain(config.armor);
  range = plain(config.range);
  pullStrength = plain(config.pullStrength);
  hpRegen = plain(config.hpRegen);
  catchTotal = plain(config.catchTotal);
  catchRegen = plain(config.catchRegen);
  // Weather without a skill gets no entry, and GetWeaponDPS then falls back on the usual damage.
  _weatherDPS.Clear();
  for (const auto& weather : Engine::App::Current().assets.All<WeatherData>())
    if (weather->skill) _weatherDPS.Set(weather.get(), plain(weather->skill));
}

int PlayerData::GetSkillIdx(const Skill& skill) const { return GetOrDefault(skills, skill.guid); }
void PlayerData::IncrementSkill(const Skill& skill) { ++skills[skill.guid]; }
void PlayerData::SetSkillMinLevel(const Skill& skill, int index) {
  int& level = skills[skill.guid];
  // Raises but never lowers: a level of 5 stays 5 when the minimum is 3.
  level = std::max(level, index);
}

float PlayerData::GetWeaponDPS(const std::shared_ptr<WeatherData>& weather, const ISuckable* target) const {
  const auto usual = StateOf<CurrentWeather>()->defaultWeather;
  // The weather's own damage counts only against a target whose override is that same weather.
  if (!weather || weather == usual || !target || target->weatherDamageOverride() != weather)
    return damagePerSecond;
  return GetOrDefault(_weatherDPS, weather.get(), damagePerSecond);
}

float PlayerData::CalculateDynamicSkillValue(const Skill& skill, int levelIndex,
                                             const CatchWorldData* world) {
  if (!world) return skill[levelIndex];
  int remaining = levelIndex;
  for (const CatchWorldData* earlier : world->Earlier()) remaining -= earlier->SkillLevels(skill.dynamicType);
  // The level may lie below what the earlier worlds take up. The clamp in the loop needs an upper
  // bound that is not below 0.
  remaining = std::max(remaining, 0);
  for (float value = 0;; world = world->next.get()) {
    // Each world gives the value at its own last level at most, and the rest goes on to the next.
    // In a first world of 10 levels, index 12 adds skill[9], then skill[3] from the next world.
    const int level = std::clamp(world->SkillLevels(skill.dynamicType) - 1, 0, remaining);
    value += skill[level];
    remaining -= level;
    // A world without levels uses up none.
    if (remaining <= 0 || !world->next) return value;
  }
}

}  // namespace Kelbo
