/*
 * Remembers for each daily place the day it was last bought, adding an entry on the first purchase
 * there, so a place without one reads as 0.
 */
#include "Catch/Shop/ShopSave.h"

#include <algorithm>

namespace Kelbo {

void DailyItemMetaData::Describe(Engine::Fields<DailyItemMetaData>& f) {
  f.Field("index", &DailyItemMetaData::index).Field("lastDayPurchased", &DailyItemMetaData::lastDayPurchased);
}
void ShopSave::Describe(Engine::Fields<ShopSave>& f) { f.Field("dailies", &ShopSave::dailies); }

int ShopSave::GetLastDayDailyPurchased(int index) const {
  const auto found = std::ranges::find(dailies, index, &DailyItemMetaData::index);
  return found == dailies.end() ? 0 : found->lastDayPurchased;
}

void ShopSave::SetLastDayDailyPurchased(int index, int day) {
  auto found = std::ranges::find(dailies, index, &DailyItemMetaData::index);
  // Inserting may move the whole vector, so found has to take the returned iterator before it is
  // used again.
  if (found == dailies.end()) found = dailies.insert(found, {index, 0});
  found->lastDayPurchased = day;
}

}  // namespace Kelbo
