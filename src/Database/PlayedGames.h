#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrentUser;
class IntCohortValue;
class PlayedGame;

// What the player reached in games. Quests and tiers belong to the account; coins,
// the place on the map and an open reward to this device. Whatever is earned is on the
// disk after the frame, and reaches the cloud when there is a connection.
class PlayedGames final : public StatefulObject {
 public:
  static void Describe(Engine::Fields<PlayedGames>& f);

  // What a new player starts with.
  std::shared_ptr<IntCohortValue> initialCurrencyValue;
  std::string currentNodeIndexKey = "current_node_index";
  std::string currentCountKey = "currency_count";

  // Ends when everything is known that the account has, on other devices, too.
  Engine::Task<> Load();
  // A fresh record in the place of what was reached; only here, until it is saved.
  std::shared_ptr<PlayedGame> ResetPlayedGame(std::string_view guid);
  // Ask each time: another account has records of its own. What the cloud knows of the
  // game joins the record when it arrives.
  std::shared_ptr<PlayedGame> GetOrCreatePlayedGame(std::string_view guid);
  // After each change of a record that has to stay. It joins what others have stored.
  void Save(const std::string& gameGuid);
  // The same for one that takes the place of what is stored.
  void SaveAnew(const std::string& gameGuid);

  int CurrentNodeIndex() const;
  void AdvanceNode() const;
  // The first read fixes the initial value for this device.
  int GetCurrency() const;
  void SetCurrency(int amount) const;
  // The game whose reward the player has not taken yet; empty where there is none.
  std::string OpenReward() const;
  // Takes the place of the one that this window has opened; those of other windows wait behind it.
  void SetOpenReward(const std::string& gameGuid);

 private:
  void FollowAccount();
  std::shared_ptr<PlayedGame> Record(std::string_view guid);
  void Join(const Engine::Value& known);
  Engine::Task<> Read(std::string userId);
  void SendUnsent();

  SharedState<CurrentUser> _currentUser;
  std::string _userId;
  bool _isGuest = false;  // a player without a name
  std::vector<std::shared_ptr<PlayedGame>> _games;
  Engine::Task<> _loading;
  std::string _ownReward;
};

}  // namespace Kelbo
