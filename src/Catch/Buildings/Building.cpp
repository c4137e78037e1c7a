/*
 * Names the data fields of buildings and works out what is still owed for one. What is owed is the
 * asset's price less the payments in the save; what can be spent is that again, capped by the
 * bank's balance.
 */
#include "Catch/Buildings/Building.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void Building::DecodeInfo::Describe(Engine::Fields<DecodeInfo>& f) {
  f.Field("time", &DecodeInfo::time).Field("cost", &DecodeInfo::cost);
}

void Building::Describe(Engine::Fields<Building>& f) {
  f.Field("guid", &Building::guid)
      .Field("title", &Building::title)
      .Field("icon", &Building::icon)
      .Field("levelRequired", &Building::levelRequired)
      .Field("constructionTime", &Building::constructionTime)
      .Field("constructionCosts", &Building::constructionCosts)
      .Field("autoBuild", &Building::autoBuild)
      .Field("changeStateOnExitTrigger", &Building::changeStateOnExitTrigger);
}

void BaseBuilding::Describe(Engine::Fields<BaseBuilding>& f) { f.Base<Building>(); }

std::vector<CostIdleNum> Building::GetRemainingCosts(const BuildingSave& save) const {
  // Works on a copy of the full price. With a price of 100, 30 paid leaves 70, and 120 paid leaves
  // zero, not a negative amount.
  std::vector<CostIdleNum> remaining(constructionCosts.begin(), constructionCosts.end());
  for (const BuildingCost& paid : save.paidCosts)
    for (CostIdleNum& cost : remaining) {
      if (cost.currency->guid != paid.guid) continue;
      cost.amount = cost.amount > paid.value ? cost.amount - paid.value : IdleNum::zero;
      // A payment counts against the first cost in its currency and no other.
      break;
    }
  return remaining;
}

std::vector<CostIdleNum> Building::GetCanSpendAmount(const BuildingSave& save, const Bank& bank) const {
  std::vector<CostIdleNum> costs = GetRemainingCosts(save);
  // Entries that come to zero stay in the list.
  for (CostIdleNum& cost : costs) cost.amount = std::min(cost.amount, bank.Get(cost.currency));
  return costs;
}

}  // namespace Kelbo
