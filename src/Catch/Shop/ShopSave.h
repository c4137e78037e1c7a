#pragma once

#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

struct DailyItemMetaData {
  static void Describe(Engine::Fields<DailyItemMetaData>& f);
  int index = 0;             // of the place in the shop
  int lastDayPurchased = 0;  // the hash of that day; 0: never
};

class ShopSave : public Editable<ShopSave, SaveObject> {
 public:
  static void Describe(Engine::Fields<ShopSave>& f);

  std::vector<DailyItemMetaData> dailies;

  int GetLastDayDailyPurchased(int index) const;
  void SetLastDayDailyPurchased(int index, int day);
};

}  // namespace Kelbo
