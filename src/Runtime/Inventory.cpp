#include "Runtime/Inventory.h"

#include <algorithm>

namespace Kelbo {

void Inventory::PickUpWeapon(Weapon weapon) {
  _currentWeapon = std::move(weapon);
  AddItem(std::string(_currentWeapon.entityGuid));
}

void Inventory::AddItem(const std::string& entityGuid) {
  ++_inventory[entityGuid];
  onItemPickedUp(entityGuid);
}

int Inventory::GetCount(std::string_view entityGuid) const {
  const int* count = _inventory.Find(entityGuid);
  return count ? *count : 0;
}

void Inventory::Clear() {
  _inventory.Clear();
  _currentWeapon = {};
}

void AchievementTracker::AddCompletedQuest(const std::string& guid) {
  if (std::ranges::find(_completedQuests, guid) == _completedQuests.end()) _completedQuests.push_back(guid);
}

void AchievementTracker::Reset() {
  _completedQuests.clear();
  _unlockedTier.clear();
}

}  // namespace Kelbo
