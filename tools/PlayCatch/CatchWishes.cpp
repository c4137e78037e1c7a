/*
 * Works out what the player should be after right now: the creature or building the current quest
 * names, and the prices still to be paid for buildings and ship. Update throws the old wishes away
 * and gathers new ones, from the quest first and then from the world. The bank is asked only when
 * a question is put, so Missing follows spending and earning between two updates.
 */
#include "tools/PlayCatch/CatchWishes.h"

#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

// Currencies are compared by address, and the first match counts. One that is not in the list
// costs nothing.
static IdleNum AmountOf(const std::vector<CostIdleNum>& costs, const Currency& currency) {
  for (const CostIdleNum& cost : costs)
    if (cost.currency.get() == &currency) return cost.amount;
  return 0;
}

void CatchWishes::Update() {
  _creature = _building = "";
  _prices.clear();
  _savings.clear();
  // The quest has to be read first: AddPrices asks whether a building is wanted to know what to
  // save for.
  ReadQuest();
  AddPrices();
  // Missing stops at the first price in a currency, so prices in the same one have to be merged
  // before it is asked.
  _prices = CostIdleNum::MergeCosts(_prices);
}

void CatchWishes::ReadQuest() {
  const auto* quests = CatchQuestManager::Instance();
  const auto quest = quests ? quests->currentQuest() : nullptr;
  // A quest that is complete but not claimed asks for nothing more.
  if (!quest || quests->state() != ICatchQuests::QuestState::InProgress) return;
  const CatchQuestConditionBase* condition = quest->condition.get();
  const auto guidOf = [](const auto& asset) { return asset ? asset->guid : std::string(); };
  // A condition of another kind leaves no wish, and the prices alone decide. For loot, the price
  // is set 5 above what is held: with 12 in the bank it is 17, so at least 5 are missing.
  if (const auto* hooked = dynamic_cast<const SuckEnemyQuestCondition*>(condition))
    _creature = guidOf(hooked->enemy);
  else if (const auto* brought = dynamic_cast<const CatchEnemyQuestCondition*>(condition))
    _creature = guidOf(brought->enemy);
  else if (const auto* loot = dynamic_cast<const CollectLootQuestCondition*>(condition))
    _prices.emplace_back(loot->currency, StateOf<Bank>()->Get(loot->currency) + IdleNum(5));
  else if (const auto* filled = dynamic_cast<const CollectGeneratorQuestCondition*>(condition))
    _building = guidOf(filled->generator);
  else if (const auto* won = dynamic_cast<const WinLevelQuestCondition*>(condition))
    _building = guidOf(won->machine);
  else if (const auto* built = dynamic_cast<const HaveBuildingQuestCondition*>(condition))
    _building = guidOf(built->building);
  else if (const auto* better = dynamic_cast<const HaveBuildingUpgradeQuestCondition*>(condition))
    _building = guidOf(better->building);
}

void CatchWishes::AddPrices() {
  const int level = StateOf<LevelManager>()->resolvedLevel();
  for (const auto* slot : Engine::App::Current().scenes.FindAll<CatchBuildingSlot>()) {
    const auto& building = slot->building;
    // Buildings that build themselves are left out, as the bot does not pay for them.
    if (!building || slot->state() != CatchBuildingSlot::State::Unconstructed || building->autoBuild)
      continue;
    if (level < building->levelRequired || !slot->buildingEntry->Object().IsActive()) continue;
    const auto& costs = slot->remainingCosts();
    _prices.insert(_prices.end(), costs.begin(), costs.end());
    // Only what the wanted building still costs is saved for; other prices make a currency sought
    // after but hold back no spending on skills.
    if (Wants(*building)) _savings = costs;
  }
  const ShipConfig& ship = *StateOf<CurrentCatchWorld>()->current()->ship;
  for (const auto& part : ship.components) {
    if (!part->IsUnlocked()) _prices.emplace_back(part->unlockRequirement, 1);
    // The same conditions as when the bot repairs the ship, so it gathers for what it could pay
    // there. A locked part adds only its single unlocking piece, not its tiers.
    if (!part->IsUnlocked() || part->tier() > ship.tier() || part->tier() >= int(part->tiers.size()))
      continue;
    const ShipComponentTier& tier = part->tiers[size_t(part->tier())];
    for (size_t i = 0; i < tier.unlockCosts.size(); ++i)
      if (!tier.HasPaidCost(int(i))) _prices.push_back(tier.unlockCosts[i]);
  }
}

// Above zero if something is lacking, below if there is more than enough: a price of 80 gives 50
// with 30 in the bank, and -20 with 100. Without a price it is 0, so callers have to test for more
// than zero.
float CatchWishes::Missing(const Currency& currency) const {
  const auto bank = StateOf<Bank>();
  const auto found = std::find_if(_prices.begin(), _prices.end(), [&](const CostIdleNum& price) {
    return price.currency.get() == &currency;
  });
  return found == _prices.end() ? 0 : (found->amount - bank->Get(found->currency)).ToFloat();
}

IdleNum CatchWishes::Savings(const Currency& currency) const { return AmountOf(_savings, currency); }

}  // namespace Kelbo
