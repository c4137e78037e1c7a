#pragma once

#include "Database/QueryObject.h"

namespace Kelbo {

// The games of one user, newest first. A page starts at the document that opens
// it, and the previous one ends before the first document shown.
class GamesQuery : public QueryObject {
 public:
  static void Describe(Engine::Fields<GamesQuery>& f);

  bool isPublished = true;
  std::string collection = "public";

  Services::Query GetNextQuery(const std::string& userId, int limit) const override;
  Services::Query GetPreviousQuery(const std::string& userId, int limit) const override;
  Engine::Task<PaginatedGames> GetGamesAfter(Services::Query query,
                                             Services::DocumentSnapshot document) const override;
  Engine::Task<PaginatedGames> GetGamesBefore(Services::Query query,
                                              Services::DocumentSnapshot document) const override;

 protected:
  virtual Services::Query MakeQuery(const std::string& userId) const;
  virtual Engine::Task<PaginatedGames> Read(Services::Query query) const;
};

// The player's drafts, and those of friends whose codes the player has typed.
class DraftsQuery : public GamesQuery {
 public:
  DraftsQuery();
  Engine::Task<PaginatedGames> GetGamesAfter(Services::Query query,
                                             Services::DocumentSnapshot document) const override;
};

// Chosen games, whoever asks and whatever their version.
class PlaytestQuery : public GamesQuery {
 public:
  static void Describe(Engine::Fields<PlaytestQuery>& f);

  std::vector<std::string> guids;  // at most 10

 protected:
  Services::Query MakeQuery(const std::string& userId) const override;
  Engine::Task<PaginatedGames> Read(Services::Query query) const override;
};

}  // namespace Kelbo
