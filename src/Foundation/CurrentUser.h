#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Storage/UserData.h"

namespace Kelbo {

class ITierLibrary;
class IntCohortValue;
class PlayedGame;

// Who is signed in.
class CurrentUser : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CurrentUser>& f);

  // What a new player starts with.
  std::shared_ptr<ITierLibrary> tierLibrary;
  std::shared_ptr<IntCohortValue> initialCurrencyValue;
  // Where this device keeps the place on the map and the currency.
  std::string currentNodeIndexKey = "current_node_index";
  std::string currentCountKey = "currency_count";

  UserData user;
  bool isAnonymous = false;

  // After every sign-in.
  void Initialize(UserData userData, bool anonymous);
  // Ends with the first sign-in.
  Engine::Task<> SignedIn() const { return _signedIn.GetTask(); }

  const std::vector<std::shared_ptr<PlayedGame>>& PlayedGames() const { return _playedGames; }
  void SetPlayedGames(std::vector<std::shared_ptr<PlayedGame>> playedGames);
  std::shared_ptr<PlayedGame> GetOrCreatePlayedGame(std::string_view guid);
  std::shared_ptr<PlayedGame> ResetPlayedGame(std::string_view guid);

  int CurrentNodeIndex() const;
  void AdvanceNode() const;
  // The first read fixes the initial value for this device.
  int GetCurrency() const;
  void SetCurrency(int amount) const;

 private:
  Engine::CompletionSource<> _signedIn;
  std::vector<std::shared_ptr<PlayedGame>> _playedGames;
};

}  // namespace Kelbo
