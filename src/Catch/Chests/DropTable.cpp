/*
 * Rolls a weighted list of drops into objects with quantities. Roll in the header starts
 * RollInternal at depth 0, which hands out the guaranteed drops first, spends the remaining rolls
 * on weighted picks, and calls itself when a drop is another table. Each level appends to the same
 * result list, which Roll then merges by object.
 */
#include "Catch/Chests/DropTable.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {

using Engine::Random;

void DropRange::Describe(Engine::Fields<DropRange>& f) {
  f.Field("weight", &DropRange::weight)
      .Field("min", &DropRange::min)
      .Field("max", &DropRange::max)
      .Field("ignoreTierMultiplier", &DropRange::ignoreTierMultiplier);
}
void Drop::Describe(Engine::Fields<Drop>& f) {
  f.Field("object", &Drop::object)
      .Field("quality", &Drop::quality)
      .Field("weight", &Drop::weight)
      .Field("alwaysDrop", &Drop::alwaysDrop)
      .Field("dropOnce", &Drop::dropOnce)
      .Field("ranges", &Drop::ranges);
}
void DropTable::Describe(Engine::Fields<DropTable>& f) {
  f.Field("tierIncrementMultiplier", &DropTable::tierIncrementMultiplier).Field("drops", &DropTable::drops);
}

// Null if no weight is left.
template <class T>
static const T* Choose(const std::vector<T>& choices, Random& random) {
  int sum = 0;
  for (const T& choice : choices) sum += std::max(choice.weight, 0);
  if (sum <= 0) return nullptr;
  // The number lies in 0 to sum - 1. With weights 2, 0 and 3, a 2 passes the first (0 left) and
  // the second, and ends at the third (-3). A weight of zero or less is never chosen.
  int left = random.Range(0, sum);
  for (const T& choice : choices)
    if ((left -= std::max(choice.weight, 0)) < 0) return &choice;
  return nullptr;
}

bool Drop::IsOpen() const {
  const auto* currency = dynamic_cast<const Currency*>(object.get());
  return !currency || FeatureController::IsOpen(currency->requiredFeature);
}

int Drop::GetQuantity(Random& random, float tierMultiplier) const {
  const DropRange* range = Choose(ranges, random);
  if (!range) return 1;
  const int quantity = random.Range(range->min, std::max(range->min, range->max) + 1);
  return range->ignoreTierMultiplier ? quantity : Engine::RoundToInt(float(quantity) * tierMultiplier);
}

void DropTable::RollInternal(int rolls, Results& results, int seed, int tier, int depth) const {
  constexpr int deepest = 16;
  if (depth > deepest) return Engine::Log::Error("Drop table " + name + " holds itself.", this);
  std::vector<Drop> left = drops;
  std::erase_if(left, [](const Drop& drop) { return !drop.IsOpen(); });
  // The cast through 32 bits keeps a negative seed from filling the upper half.
  Random random(seed ? uint64_t(uint32_t(seed)) : uint64_t(Engine::App::Current().random.Next()) << 32);
  // With 0.1 a tier, tier 3 gives 1.3, so a quantity of 10 becomes 13; tier 0 leaves quantities as
  // they are.
  const float multiplier = tierIncrementMultiplier * float(tier) + 1;
  // An empty drop picked by weight is recorded as a null object, while a guaranteed empty one only
  // uses up its roll.
  auto add = [&](const Drop& drop, bool isChosen) {
    const int quantity = drop.GetQuantity(random, multiplier);
    if (auto table = std::dynamic_pointer_cast<DropTable>(drop.object))
      table->RollInternal(1, results, seed, tier, depth + 1);
    else if (drop.object || isChosen)
      results.push_back({drop.object, quantity});
  };

  for (const Drop& drop : left)
    if (drop.alwaysDrop) {
      add(drop, false);
      --rolls;
    }
  // Guaranteed drops without dropOnce stay in and can be picked again by weight.
  std::erase_if(left, [](const Drop& drop) { return drop.alwaysDrop && drop.dropOnce; });

  for (; rolls > 0; --rolls) {
    const Drop* chosen = Choose(left, random);
    if (!chosen) return;
    add(*chosen, true);
    // Comes last, because chosen points into this list.
    if (chosen->dropOnce) left.erase(left.begin() + (chosen - left.data()));
  }
}

std::vector<Cost> DropTable::RollRewards(int rolls, int seed, int tier) const {
  std::vector<Cost> rewards;
  for (const auto& [currency, quantity] : Roll<Currency>(rolls, seed, tier))
    rewards.push_back({currency, quantity});
  return rewards;
}

}  // namespace Kelbo
