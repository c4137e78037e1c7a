/*
 * Joins the fixed description of a ship, its parts and their repairs to the progress kept in the
 * save. Load works from the collection downwards, finding or adding a record by guid at each
 * level, and must run before anything reads a tier. Progress rises the other way: paid costs
 * complete a part's tier, the lowest part sets the ship's tier, and that decides which buffs
 * apply. Records are held as const and changed through Edit().
 */
#include "Catch/Ship/ShipConfig.h"

#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void ShipComponentTierSave::Describe(Engine::Fields<ShipComponentTierSave>& f) {
  f.Field("guid", &ShipComponentTierSave::guid).Field("paidCosts", &ShipComponentTierSave::paidCosts);
}
void ShipComponentSave::Describe(Engine::Fields<ShipComponentSave>& f) {
  f.Field("guid", &ShipComponentSave::guid)
      .Field("tier", &ShipComponentSave::tier)
      .Field("unlocked", &ShipComponentSave::unlocked)
      .Field("tiers", &ShipComponentSave::tiers);
}
void ShipSave::Describe(Engine::Fields<ShipSave>& f) {
  f.Field("guid", &ShipSave::guid)
      .Field("tier", &ShipSave::tier)
      .Field("complete", &ShipSave::complete)
      .Field("data", &ShipSave::data);
}
void ShipCollection::Describe(Engine::Fields<ShipCollection>& f) {
  f.Field("tier", &ShipCollection::tier).Field("data", &ShipCollection::data);
}

// The save pointer is left out of the fields here and in the two types below, because Load fills
// it in.
void ShipComponentTier::Describe(Engine::Fields<ShipComponentTier>& f) {
  f.Field("guid", &ShipComponentTier::guid).Field("unlockCosts", &ShipComponentTier::unlockCosts);
}
void ShipComponent::Describe(Engine::Fields<ShipComponent>& f) {
  f.Field("guid", &ShipComponent::guid)
      .Field("title", &ShipComponent::title)
      .Field("icon", &ShipComponent::icon)
      .Field("unlockRequirement", &ShipComponent::unlockRequirement)
      .Field("tiers", &ShipComponent::tiers);
}
void ShipConfig::Describe(Engine::Fields<ShipConfig>& f) {
  f.Field("guid", &ShipConfig::guid)
      .Field("shipIcons", &ShipConfig::shipIcons)
      .Field("components", &ShipConfig::components)
      .Field("buffs", &ShipConfig::buffs);
}

bool ShipComponentTier::HasPaidCost(int index) const { return Contains(save->paidCosts, index); }
// Paying the same index again adds no second entry.
void ShipComponentTier::MarkCostPaid(int index) const {
  if (!HasPaidCost(index)) save->Edit()->paidCosts.push_back(index);
}

void ShipComponent::Load(const ShipSave& ship) {
  save = ship.data.GetOrAdd(ship, guid);
  // The tiers need their records before CheckTier asks them which costs are paid.
  for (ShipComponentTier& tier : tiers) tier.save = save->tiers.GetOrAdd(*save, tier.guid);
  CheckTier();
  // Older saves have repaired it before it had to be found.
  if (tier() > 0 && !IsUnlocked()) MarkUnlocked();
}

// With three costs and only 0 and 2 paid, nothing changes; once 1 is paid too, tier 1 becomes 2. A
// tier without costs counts as paid, and a finished part returns at once.
void ShipComponent::CheckTier() const {
  if (!HasIndex(tiers, save->tier)) return;
  const ShipComponentTier& present = tiers[size_t(save->tier)];
  for (int i = 0; i < int(present.unlockCosts.size()); ++i)
    if (!present.HasPaidCost(i)) return;
  ++save->Edit()->tier;
}

// While the part is locked, only the item that unlocks it counts. Afterwards one affordable unpaid
// cost is enough, since costs are paid singly.
bool ShipComponent::CanBeMended(const Bank& bank) const {
  if (!IsUnlocked()) return bank.Get(unlockRequirement) > 0;
  if (!HasIndex(tiers, tier())) return false;
  const ShipComponentTier& present = tiers[size_t(tier())];
  for (int i = 0; i < int(present.unlockCosts.size()); ++i)
    if (!present.HasPaidCost(i) && bank.CanSpend(present.unlockCosts[size_t(i)])) return true;
  return false;
}

void ShipComponent::MarkUnlocked() const { save->Edit()->unlocked = true; }

// After this, tier() has no record to read until Load has run again.
void ShipComponent::Reload() {
  save = nullptr;
  for (ShipComponentTier& tier : tiers) tier.save = nullptr;
}

void ShipConfig::Load() {
  const auto collection = SaveLoadController::Get<ShipCollection>();
  save = collection->data.GetOrAdd(*collection, guid);
  // Parts come first, as loading can raise their tiers and CheckTier compares them.
  for (const auto& component : components) component->Load(*save);
  CheckTier();
}

bool ShipConfig::CheckTier() const {
  // Parts at tiers 3, 2 and 4 make a ship of tier 2; a ship without parts has tier 0.
  int lowest = components.empty() ? 0 : components[0]->tier();
  for (const auto& component : components) lowest = std::min(lowest, component->tier());
  const bool hasChanged = save->tier != lowest;
  if (hasChanged) save->Edit()->tier = lowest;
  // Runs even when the tier is unchanged, so that loading a save puts the buffs already earned
  // into force.
  ApplyEffects();
  return hasChanged;
}

// Parts that are ahead wait for the others.
bool ShipConfig::CanBeMended(const Bank& bank) const {
  return std::ranges::any_of(components, [&](const auto& component) {
    return component->tier() <= tier() && component->CanBeMended(bank);
  });
}

// All ships have one name for them: of two buffs with one effect the last one holds.
void ShipConfig::ApplyEffects() const {
  auto* effects = GameEffectManager::Instance();
  // Ship tier 1 brings buffs[0], so tier 2 applies places 0 and 1 and tier 0 applies none.
  for (size_t i = 0; effects && i < buffs.size() && int(i) < save->tier; ++i)
    if (buffs[i]) effects->AddEffect(buffs[i]->effect, "ship_config", buffs[i]->value, 0);
}

}  // namespace Kelbo
