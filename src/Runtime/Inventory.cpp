#include "Runtime/Inventory.h"

#include <algorithm>

namespace Kelbo {

void Inventory::PickUpWeapon(Weapon weapon) {
  _carried.weapon = std::move(weapon);
  AddItem(std::string(_carried.weapon.entityGuid));
}

void Inventory::AddItem(const std::string& entityGuid) {
  ++_carried.items[entityGuid];
  onItemPickedUp(entityGuid);
}

int Inventory::GetCount(std::string_view entityGuid) const {
  const int* count = _carried.items.Find(entityGuid);
  return count ? *count : 0;
}

void AchievementTracker::AddCompletedQuest(const std::string& guid) {
  if (std::ranges::find(_completedQuests, guid) == _completedQuests.end()) _completedQuests.push_back(guid);
}

void AchievementTracker::Reset() {
  _completedQuests.clear();
  _unlockedTier.clear();
}

}  // namespace Kelbo
