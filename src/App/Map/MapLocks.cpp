#include "App/Map/MapLocks.h"

#include <algorithm>

#include "Database/CohortValue.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

using Engine::DateTime;

static Engine::Preferences& ThisDevice() { return Engine::App::Current().preferences; }

// ---- Groups

void LockedNodeGroupsCollection::LockedGroupData::Describe(Engine::Fields<LockedGroupData>& f) {
  f.Field("nodeCount", &LockedGroupData::nodeCount).Field("unlockCost", &LockedGroupData::unlockCost);
}

void LockedNodeGroupsCollection::Describe(Engine::Fields<LockedNodeGroupsCollection>& f) {
  f.Field("groupData", &LockedNodeGroupsCollection::groupData);
}

int LockedNodeGroupsCollection::GetGroupUnlockCost(int index) const {
  if (index < 0 || index >= int(groupData.size()))
    throw Engine::IndexError("There is no group " + std::to_string(index) + ".");
  return groupData[size_t(index)].unlockCost;
}

std::vector<LockedNodeGroupsCollection::Nodes> LockedNodeGroupsCollection::GetNodeGroups(
    const Nodes& nodes) const {
  std::vector<Nodes> groups;
  size_t start = 0;
  for (const LockedGroupData& group : groupData) {
    const size_t end = std::min(start + size_t(group.nodeCount), nodes.size());
    groups.emplace_back(nodes.begin() + int64_t(start), nodes.begin() + int64_t(end));
    start = end;
  }
  return groups;
}

int LockedNodeGroupsCollection::GetGroupOf(int nodeIndex) const {
  for (int group = 0, end = 0; group < int(groupData.size()); ++group)
    if (nodeIndex < (end += groupData[size_t(group)].nodeCount)) return group;
  return -1;
}

// ---- Opening them

GroupUnlockManager::GroupUnlockManager() = default;

void GroupUnlockManager::Describe(Engine::Fields<GroupUnlockManager>& f) {
  f.Field("unlockStateUpdatedEvent", &GroupUnlockManager::unlockStateUpdatedEvent)
      .Field("unlockSecondsDelay", &GroupUnlockManager::unlockSecondsDelay);
}

int GroupUnlockManager::UnlockedGroupsCount() const { return ThisDevice().GetInt(_unlockedGroupsKey, 1); }

void GroupUnlockManager::SetUnlocking() const {
  const DateTime time = DateTime::UtcNow() + Engine::TimeSpan::Seconds(unlockSecondsDelay);
  ThisDevice().SetText(_unlockTimeKey, DateTime::Format(time.LocalParts(), _timestampFormat));
  unlockStateUpdatedEvent->Invoke();
}

void GroupUnlockManager::SetActive() const {
  ThisDevice().Delete(_unlockTimeKey);
  ThisDevice().SetInt(_unlockedGroupsKey, UnlockedGroupsCount() + 1);
  unlockStateUpdatedEvent->Invoke();
}

bool GroupUnlockManager::IsUnlocking() const { return ThisDevice().Has(_unlockTimeKey); }

DateTime GroupUnlockManager::GetUnlockTime() const {
  return DateTime::ParseLocal(ThisDevice().GetText(_unlockTimeKey), _timestampFormat);
}

GroupUnlockManager::GroupState GroupUnlockManager::GetGroupState(int index) const {
  const int next = UnlockedGroupsCount();
  if (index < next) return GroupState::Active;
  if (index > next || !IsUnlocking()) return GroupState::Locked;
  return GetUnlockTime() > DateTime::UtcNow() ? GroupState::Unlocking : GroupState::Unlocked;
}

void GroupUnlockManager::CheckEvents() {
  const DateTime now = DateTime::UtcNow();
  if (now < _nextCheckTime) return;
  _nextCheckTime = now + Engine::TimeSpan::Seconds(1);
  if (!IsUnlocking()) return;
  const DateTime time = GetUnlockTime();
  if (_lastUnlockTime >= time || now <= time) return;
  _lastUnlockTime = time;
  unlockStateUpdatedEvent->Invoke();
}

// ---- Prices

void GameCurrencyDataCollection::GameCurrencyData::Describe(Engine::Fields<GameCurrencyData>& f) {
  f.Field("guid", &GameCurrencyData::guid)
      .Field("unlockCost", &GameCurrencyData::unlockCost)
      .Field("nodeReward", &GameCurrencyData::nodeReward);
}

void GameCurrencyDataCollection::Describe(Engine::Fields<GameCurrencyDataCollection>& f) {
  f.Field("defaultUnlockCost", &GameCurrencyDataCollection::defaultUnlockCost)
      .Field("defaultNodeReward", &GameCurrencyDataCollection::defaultNodeReward)
      .Field("gameCurrencyData", &GameCurrencyDataCollection::gameCurrencyData);
}

const GameCurrencyDataCollection::GameCurrencyData* GameCurrencyDataCollection::GetCurrencyData(
    const std::string& guid) const {
  const auto found = std::ranges::find(gameCurrencyData, guid, &GameCurrencyData::guid);
  return found == gameCurrencyData.end() ? nullptr : &*found;
}

int GameCurrencyDataCollection::GetGameUnlockCost(const std::string& guid) const {
  if (const auto* data = GetCurrencyData(guid)) return data->unlockCost;
  return defaultUnlockCost ? defaultUnlockCost->Value() : 0;
}

int GameCurrencyDataCollection::GetGameNodeReward(const std::string& guid) const {
  const auto* data = GetCurrencyData(guid);
  return data ? data->nodeReward : defaultNodeReward;
}

// ---- Games

void GameLockManager::Describe(Engine::Fields<GameLockManager>& f) {
  f.Field("currencyData", &GameLockManager::currencyData);
}

void GameLockManager::LoadState() {
  _unlockedGames = Engine::Split(ThisDevice().GetText(_playerPrefsKey), ",");
}

bool GameLockManager::IsGameUnlocked(const std::string& guid) const {
  return currencyData->GetGameUnlockCost(guid) == 0 ||
         std::ranges::find(_unlockedGames, guid) != _unlockedGames.end();
}

void GameLockManager::UnlockGame(const std::string& guid) {
  LoadState();  // another window may have bought one
  if (std::ranges::find(_unlockedGames, guid) == _unlockedGames.end()) _unlockedGames.push_back(guid);
  SaveState();
}

void GameLockManager::SaveState() const {
  ThisDevice().SetText(_playerPrefsKey, Engine::Join(_unlockedGames, ","));
}

}  // namespace Kelbo
