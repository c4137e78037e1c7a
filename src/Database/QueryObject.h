#pragma once

#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Services/DocumentStore.h"
#include "Storage/GameData.h"

namespace Kelbo {

struct PaginatedGames {
  std::vector<GameData> games;
  std::vector<GameData> friendsGames;  // stand beside those of the first page
  Services::DocumentSnapshot firstDocument;
  Services::DocumentSnapshot lastDocument;
  bool hasFailed = false;  // the cloud did not answer: there may be games
};

// A feed of games that is read page by page.
class QueryObject : public Engine::Asset {
 public:
  virtual Services::Query GetNextQuery(const std::string& userId, int limit) const = 0;
  virtual Services::Query GetPreviousQuery(const std::string& userId, int limit) const = 0;
  virtual Engine::Task<PaginatedGames> GetGamesAfter(Services::Query query,
                                                     Services::DocumentSnapshot document) const = 0;
  virtual Engine::Task<PaginatedGames> GetGamesBefore(Services::Query query,
                                                      Services::DocumentSnapshot document) const = 0;
};

}  // namespace Kelbo
