#pragma once

#include <memory>
#include <vector>

#include "Catch/Chests/Quality.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Math/Random.h"

namespace Kelbo {

// A span of quantities, both ends included.
struct DropRange {
  static void Describe(Engine::Fields<DropRange>& f);

  int weight = 1;
  int min = 1;
  int max = 1;
  bool ignoreTierMultiplier = false;
};

struct Drop {
  static void Describe(Engine::Fields<Drop>& f);

  // A currency, a hero, a template, another table, or nothing.
  std::shared_ptr<Engine::Asset> object;
  Quality quality = Quality::Common;
  int weight = 1;
  bool alwaysDrop = false;  // takes one of the rolls
  bool dropOnce = false;
  std::vector<DropRange> ranges;  // none: one

  // The player has heard of it.
  bool IsOpen() const;
  int GetQuantity(Engine::Random& random, float tierMultiplier) const;
};

template <class T>
struct DropResult {
  std::shared_ptr<T> obj;  // null for a drop that is none of these
  int quantity = 0;
};

// What chance gives. The same seed gives the same on every machine; 0 is left to
// chance.
//
//   for (const auto& [hero, count] : table->Roll<HeroData>(10, 0, 0)) …
class DropTable : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<DropTable>& f);

  float tierIncrementMultiplier = 0;  // quantities grow by this share with each tier
  std::vector<Drop> drops;

  // One entry for each object, in order of appearance.
  template <class T>
  std::vector<DropResult<T>> Roll(int rolls, int seed, int tier) const {
    std::vector<DropResult<T>> merged;
    Results results;
    RollInternal(rolls, results, seed, tier, 0);
    for (const auto& [object, quantity] : results) {
      auto found = std::dynamic_pointer_cast<T>(object);
      auto known =
          std::find_if(merged.begin(), merged.end(), [&](const auto& entry) { return entry.obj == found; });
      if (known == merged.end())
        merged.push_back({std::move(found), quantity});
      else
        known->quantity += quantity;
    }
    return merged;
  }
  std::vector<Cost> RollRewards(int rolls, int seed, int tier) const;

 private:
  using Results = std::vector<DropResult<Engine::Asset>>;
  void RollInternal(int rolls, Results& results, int seed, int tier, int depth) const;
};

}  // namespace Kelbo
