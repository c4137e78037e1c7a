#include "Database/GamesQuery.h"

#include "Database/GameDataDbCommon.h"

namespace Kelbo {

using Engine::Task;
using Services::DocumentSnapshot;
using Services::Query;

void GamesQuery::Describe(Engine::Fields<GamesQuery>& f) {
  f.Field("isPublished", &GamesQuery::isPublished).Field("collection", &GamesQuery::collection);
}

Query GamesQuery::MakeQuery(const std::string& userId) const {
  return Query{Services::StorePath{collection}}
      .Where("userId", userId)
      .Where("isPublished", isPublished)
      .OrderBy("publishedAt", true);
}

Query GamesQuery::GetNextQuery(const std::string& userId, int limit) const {
  return MakeQuery(userId).Limit(limit);
}

Query GamesQuery::GetPreviousQuery(const std::string& userId, int limit) const {
  return MakeQuery(userId).LimitToLast(limit);
}

Task<PaginatedGames> GamesQuery::GetGamesAfter(Query query, DocumentSnapshot document) const {
  return Read(query.StartAt(std::move(document)));
}

Task<PaginatedGames> GamesQuery::GetGamesBefore(Query query, DocumentSnapshot document) const {
  return Read(query.EndBefore(std::move(document)));
}

Task<PaginatedGames> GamesQuery::Read(Query query) const {
  return GameDataDbCommon::GetGamesFromPaginatedQuery(std::move(query));
}

void PlaytestQuery::Describe(Engine::Fields<PlaytestQuery>& f) {
  f.Base<GamesQuery>().Field("guids", &PlaytestQuery::guids);
}

Query PlaytestQuery::MakeQuery(const std::string&) const {
  return Query{Services::StorePath{collection}}
      .WhereIn("guid", Engine::Value::List(guids.begin(), guids.end()))
      .OrderBy("publishedAt", true);
}

Task<PaginatedGames> PlaytestQuery::Read(Query query) const {
  return GameDataDbCommon::GetGamesPaginated(std::move(query));
}

}  // namespace Kelbo
