#pragma once

#include "Runtime/Bootstrapper.h"

namespace Kelbo {

// A game that comes with the app is edited as a copy, which becomes a draft of the
// player's own.
class LibraryCopyStrategy final : public LoadStrategy {
 public:
  using StartsEmpty = void;
  LibraryCopyStrategy();
  Engine::Task<bool> LoadData(Helpers helpers) override;

 private:
  std::shared_ptr<GameLibrary> _gameLibrary;
  std::shared_ptr<LocalLoadStrategy> _localStrategy;
  std::shared_ptr<CurrentUser> _currentUser;
};

}  // namespace Kelbo
