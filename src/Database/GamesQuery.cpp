/*
 * Builds the queries for pages of games and reads those pages. A caller gets a query from
 * GetNextQuery or GetPreviousQuery and passes it back with the document that bounds the page.
 * Subclasses change the filter through MakeQuery and the way of reading through Read, while the
 * paging stays the same.
 */
#include "Database/GamesQuery.h"

#include "Database/CommentsDb.h"
#include "Database/GameDataDbCommon.h"
#include "Storage/CloudCollections.h"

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
  // Takes the end of the range, not its start. With 30 games, a limit of 10 and game 21 first on
  // screen, this gives 11 to 20, where Limit would give 1 to 10.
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

DraftsQuery::DraftsQuery() {
  isPublished = false;
  collection = CloudCollections::DraftCollection;
}

Task<PaginatedGames> DraftsQuery::GetGamesAfter(Query query, DocumentSnapshot document) const {
  // Must be asked before the document is moved away on the next line.
  const bool isFirstPage = !document.Exists();
  const auto reading = GamesQuery::GetGamesAfter(std::move(query), std::move(document));
  PaginatedGames page = co_await reading;
  // Friends' drafts are joined to the first page only; later pages would repeat them.
  if (!isFirstPage || page.hasFailed) co_return page;
  const auto search = Functions::CallFunction(Engine::Value::Map(), "findFriendsDrafts");
  const Engine::Value found = co_await search;
  // A null answer marks the whole page as failed, even though the player's own drafts were read.
  page.hasFailed = found.IsNull();
  if (page.hasFailed) co_return page;
  for (const auto& [guid, draft] : found.AsMap())
    page.friendsGames.push_back(GameData::ReadSound(draft, guid));
  co_return page;
}

void PlaytestQuery::Describe(Engine::Fields<PlaytestQuery>& f) {
  f.Base<GamesQuery>().Field("guids", &PlaytestQuery::guids);
}

// The user is ignored, and isPublished does not filter here.
Query PlaytestQuery::MakeQuery(const std::string&) const {
  return Query{Services::StorePath{collection}}
      .WhereIn("guid", Engine::Value::List(guids.begin(), guids.end()))
      .OrderBy("publishedAt", true);
}

Task<PaginatedGames> PlaytestQuery::Read(Query query) const {
  return GameDataDbCommon::GetGamesPaginated(std::move(query));
}

}  // namespace Kelbo
