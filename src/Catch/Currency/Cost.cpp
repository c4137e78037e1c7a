/*
 * Names the fields of currencies and of the two kinds of cost, and merges cost lists so that a
 * currency appears once in the result. Both public merges go through one template and differ only
 * in how they add: plain amounts stop at the limits of int, big numbers use their own plus.
 * Currencies are matched by pointer, not by guid.
 */
#include "Catch/Currency/Cost.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Interface/PopupData.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void Currency::Describe(Engine::Fields<Currency>& f) {
  f.Field("guid", &Currency::guid)
      .Field("title", &Currency::title)
      .Field("icon", &Currency::icon)
      .Field("color", &Currency::color)
      .Field("weight", &Currency::weight)
      .Field("particlePrefab", &Currency::particlePrefab)
      .Field("popupData", &Currency::popupData)
      .Field("isGenerated", &Currency::isGenerated)
      .Field("generationInterval", &Currency::generationInterval)
      .Field("maxGenerated", &Currency::maxGenerated)
      .Field("isHidden", &Currency::isHidden)
      .Field("requiredFeature", &Currency::requiredFeature);
}

void Cost::Describe(Engine::Fields<Cost>& f) {
  f.Field("currency", &Cost::currency).Field("amount", &Cost::amount);
}
void CostIdleNum::Describe(Engine::Fields<CostIdleNum>& f) {
  f.Field("currency", &CostIdleNum::currency).Field("amount", &CostIdleNum::amount);
}

template <class AnyCost, class Add>
static std::vector<AnyCost> Merge(const std::vector<AnyCost>& costs, Add add) {
  std::vector<AnyCost> merged;
  for (const AnyCost& cost : costs) {
    // The linear search keeps the order of first appearance, which a sorted map would lose: 5 of
    // A, 2 of B and 3 of A become 8 of A and 2 of B. Entries with a null currency match each other
    // too.
    auto known = std::find_if(merged.begin(), merged.end(),
                              [&](const AnyCost& other) { return other.currency == cost.currency; });
    if (known == merged.end())
      merged.push_back(cost);
    else
      known->amount = add(known->amount, cost.amount);
  }
  return merged;
}

std::vector<Cost> Cost::MergeCosts(const std::vector<Cost>& costs) {
  return Merge(costs, [](int a, int b) {
    // The sum is made in 64 bits, as int would overflow before the clamp could act: 2147483647 + 1
    // stays 2147483647.
    return int(std::clamp<int64_t>(int64_t(a) + b, std::numeric_limits<int>::min(),
                                   std::numeric_limits<int>::max()));
  });
}
std::vector<CostIdleNum> CostIdleNum::MergeCosts(const std::vector<CostIdleNum>& costs) {
  return Merge(costs, std::plus<IdleNum>());
}

}  // namespace Kelbo
