#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/DateTime.h"
#include "Foundation/INodeProvider.h"

// What players pay for on the map with what they earn there. This device remembers it.
namespace Kelbo {

class IntCohortValue;
class VoidEvent;

// Cuts the nodes into groups that open one after the other.
class LockedNodeGroupsCollection final : public Engine::Asset {
 public:
  using Nodes = std::vector<std::shared_ptr<INode>>;
  enum class GroupState { Locked, Unlocking, Unlocked, Active };
  struct LockedGroupData {
    static void Describe(Engine::Fields<LockedGroupData>& f);
    int nodeCount = 0;
    int unlockCost = 0;
  };
  static void Describe(Engine::Fields<LockedNodeGroupsCollection>& f);
  std::vector<LockedGroupData> groupData;

  int GetGroupUnlockCost(int index) const;
  std::vector<Nodes> GetNodeGroups(const Nodes& nodes) const;
  // -1 for a node that is in none.
  int GetGroupOf(int nodeIndex) const;
};

// A group is paid for, opens after a while, and is entered then.
class GroupUnlockManager final : public Engine::Asset {
 public:
  using GroupState = LockedNodeGroupsCollection::GroupState;
  static void Describe(Engine::Fields<GroupUnlockManager>& f);
  GroupUnlockManager();

  std::shared_ptr<VoidEvent> unlockStateUpdatedEvent;
  float unlockSecondsDelay = 60;

  int UnlockedGroupsCount() const;
  void SetUnlocking() const;
  void SetActive() const;
  bool IsUnlocking() const;
  // Only while one is.
  Engine::DateTime GetUnlockTime() const;
  GroupState GetGroupState(int index) const;
  // Tells once when the time has come; for every frame.
  void CheckEvents();

 private:
  static constexpr const char* _unlockedGroupsKey = "unlocked_groups";
  static constexpr const char* _unlockTimeKey = "unlock_time";
  static constexpr const char* _timestampFormat = "yyyyMMddHHmmss";
  Engine::DateTime _nextCheckTime, _lastUnlockTime;
};

// What games cost, and what a won node of them pays.
class GameCurrencyDataCollection final : public Engine::Asset {
 public:
  struct GameCurrencyData {
    static void Describe(Engine::Fields<GameCurrencyData>& f);
    std::string guid;
    int unlockCost = 0;
    int nodeReward = 0;
  };
  static void Describe(Engine::Fields<GameCurrencyDataCollection>& f);
  std::shared_ptr<IntCohortValue> defaultUnlockCost;
  int defaultNodeReward = 10;
  std::vector<GameCurrencyData> gameCurrencyData;

  // Null for a game without an entry.
  const GameCurrencyData* GetCurrencyData(const std::string& guid) const;
  int GetGameUnlockCost(const std::string& guid) const;
  int GetGameNodeReward(const std::string& guid) const;
};

class GameLockManager final : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<GameLockManager>& f);
  std::shared_ptr<GameCurrencyDataCollection> currencyData;

  void Initialize() { LoadState(); }
  void LoadState();
  bool IsGameUnlocked(const std::string& guid) const;
  void UnlockGame(const std::string& guid);
  void SaveState() const;

 private:
  static constexpr const char* _playerPrefsKey = "unlockedGames";
  std::vector<std::string> _unlockedGames;
};

}  // namespace Kelbo
