/*
 * Checks how feeds and queries page through published games: the order, the window of games held
 * at a time, and what happens with failures, malformed documents and changes of the queue. The
 * fixture stores a known row of games through a host with the server's rights. Feeds hold one
 * window and replace it on LoadAfterAsync and LoadBeforeAsync, whereas queries return pages and
 * leave the cursor to the caller. WalkThrough is the common test of a feed, forth and back.
 */
#include <gmock/gmock.h>

#include <set>

#include "Database/CollectedGameLoader.h"
#include "Database/CurrentGameQueue.h"
#include "Database/CurrentUser.h"
#include "Database/FeedDataProvider.h"
#include "Database/GamesQuery.h"
#include "Engine/Assets/AssetStore.h"
#include "Foundation/Events/Events.h"
#include "Foundation/SubtractiveRandom.h"
#include "Services/ServiceError.h"
#include "Services/Sqlite.h"
#include "tests/Database/TestCloud.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Titles = std::vector<std::string>;

class FeedTest : public CloudTest {
 protected:
  static constexpr int gameCount = 35;

  // Game 0 is the newest. Three at a time were published together.
  FeedTest() {
    for (int i = 0; i < gameCount; ++i) {
      GameData game = NewGame(std::to_string(i));
      game.isPublished = game.isEditorPick = true;
      // Games 0 to 2 get 1000, games 3 to 5 get 999, and game 34 gets 989. Equal times make paging
      // hard: a cursor that knew only the time would skip or repeat games.
      game.publishedAt = Engine::DateTime::FromUnixSeconds(1000 - i / 3);
      guids.push_back(game.guid);
      Add(game);
    }
    GameData hidden = NewGame("hidden"), old = NewGame("old");
    // The same time as games 15 to 17, so both lie in the middle of the row. One isn't published
    // and the other has an older version, and neither may appear in a feed or add to its count.
    hidden.publishedAt = old.publishedAt = Engine::DateTime::FromUnixSeconds(995);
    old.isPublished = old.isEditorPick = true;
    old.version = 13;
    Add(hidden);
    Add(old);
    Commit();
  }

  void Add(const GameData& game) { _batch.Set({"public", game.guid}, ToDocument(game)); }
  // The exchange leaves an empty batch behind, so a later Commit writes only what was added since.
  void Commit() { Wait(server->documents.Commit(std::exchange(_batch, {}))); }

  static Titles Shown(const FeedDataProviderBase& feed) {
    Titles titles;
    for (int i = 0; i < feed.Count(); ++i) {
      EXPECT_EQ(feed[i].index, feed.StartIndex() + i);
      titles.push_back(feed[i].data->title);
    }
    return titles;
  }

  // Every game once on the way to the end, and the same ones on the way back.
  Titles WalkThrough(FeedDataProviderBase& feed) {
    Titles forth, back;
    Wait(feed.LoadInitialAsync());
    // A full window means that more may follow, and a shorter one is the end. With 35 games and
    // room for 10 the windows hold 10, 10, 10 and 5, and the last is added after the loop.
    while (feed.Count() == feed.capacity) {
      for (const std::string& title : Shown(feed)) forth.push_back(title);
      Wait(feed.LoadAfterAsync(feed[feed.Count() - 1]));
    }
    for (const std::string& title : Shown(feed)) forth.push_back(title);
    EXPECT_EQ(std::set(forth.begin(), forth.end()).size(), size_t(gameCount));

    back = Shown(feed);
    while (feed.StartIndex() > 0) {
      Wait(feed.LoadBeforeAsync(feed[0]));
      const Titles window = Shown(feed);
      // Windows are put in front as they come, so back ends up in the feed's order and can be
      // compared directly.
      back.insert(back.begin(), window.begin(), window.end());
    }
    EXPECT_EQ(back, forth);
    return forth;
  }

  std::unique_ptr<Services::ServiceHost> server = Open("tool", true);
  std::vector<std::string> guids;

 private:
  Services::WriteBatch _batch;
};

TEST_F(FeedTest, ACollectionIsPagedForthAndBackWithoutLossOrRepeat) {
  auto feed = app.assets.Get<CollectionFeedDataProvider>();
  // With both sizes some windows end between games of the same time: the first ten end after the
  // first game of the group at places 9 to 11.
  for (int capacity : {10, 4}) {
    feed->capacity = capacity;
    const Titles games = WalkThrough(*feed);
    ASSERT_EQ(games.size(), size_t(gameCount));
    // Only the group is compared, since the order within one time is left open: place 4 may hold
    // game 3, 4 or 5.
    for (int i = 0; i < gameCount; ++i) EXPECT_EQ(std::stoi(games[size_t(i)]) / 3, i / 3) << "newest first";
  }
}

TEST_F(FeedTest, GoingBackNearTheStartFillsTheWindow) {
  auto feed = app.assets.Get<CollectionFeedDataProvider>();
  Wait(feed->LoadInitialAsync());
  const Titles first = Shown(*feed);
  // Only three games lie before the new start, less than a window. Going back must still give the
  // full first window, not those three alone.
  Wait(feed->LoadAfterAsync(feed->operator[](2)));
  EXPECT_EQ(feed->StartIndex(), 3);
  Wait(feed->LoadBeforeAsync(feed->operator[](0)));
  EXPECT_EQ(feed->StartIndex(), 0);
  EXPECT_EQ(Shown(*feed), first);
}

TEST_F(FeedTest, PicksAreShuffledOnceADayForEverybody) {
  auto feed = app.assets.Declare<CuratedDataProvider>("mine");
  auto other = app.assets.Declare<CuratedDataProvider>("another player's");
  const Titles games = WalkThrough(*feed);
  EXPECT_EQ(WalkThrough(*other), games);

  auto orderOn = [](int day) {
    std::vector<Services::DocumentSnapshot> picks;
    // The snapshots carry no data, so the order can depend on nothing but the ids and the day.
    for (const char* id : {"a", "b", "c", "d", "e", "f"}) picks.push_back({StorePath{"public", id}, nullptr});
    std::string order;
    for (const auto& pick : CuratedDataProvider::InDailyOrder(picks, day)) order += pick.Id();
    return order;
  };
  EXPECT_EQ(orderOn(20'000), orderOn(20'000));
  EXPECT_NE(orderOn(20'000), orderOn(20'001));
  EXPECT_EQ(SubtractiveRandom(0).Next(), 1559595546) << "on every machine";
}

TEST_F(FeedTest, TheQueueIsShownInItsOrderAndStartsAgainWhenItChanges) {
  const auto queue = app.assets.Get<CurrentGameQueue>();
  auto feed = app.assets.Declare<GameQueueDataProvider>("Queue");
  app.assets.Link();
  host.SetOffline(true);
  EXPECT_THROW(Wait(feed->LoadInitialAsync()), Services::ServiceError);
  host.SetOffline(false);

  GameQueue stored;
  // The queue runs from the oldest game to the newest, the reverse of the collection's order, so a
  // feed that sorted by date would be noticed. The missing guid is skipped and doesn't shorten the
  // walk.
  stored.list.assign(guids.rbegin(), guids.rend());
  stored.list.insert(stored.list.begin() + 5, "missing");
  Wait(server->documents.Set({"app", "gameQueue"}, ToDocument(stored)));
  const Titles games = WalkThrough(*feed);
  EXPECT_EQ(games.front(), "34");
  EXPECT_EQ(games.back(), "0");

  // Moves the window to place 10, so that the return to 0 below is a real change.
  Wait(feed->LoadAfterAsync(feed->operator[](9)));
  // Removes the first game of the queue, so 33 leads after the reload. The feed has to count as
  // loading at once, before any frame has run.
  queue->RemoveGame(guids[34]);
  EXPECT_TRUE(feed->IsLoading());
  ASSERT_TRUE(RunUntil([&] { return !feed->IsLoading(); }));
  EXPECT_EQ(feed->StartIndex(), 0);
  EXPECT_EQ(Shown(*feed).front(), "33");
}

TEST_F(FeedTest, APlayersOwnQueueKeepsItsOrder) {
  const auto player = app.assets.Get<CurrentUser>();
  player->user.gameQueue = {guids[7], "missing", guids[2], guids[5]};
  const auto games = Wait(CollectedGameLoader::LoadGamesFromQueue(player, 3));
  ASSERT_EQ(games.size(), 3u);
  EXPECT_EQ(games[0]->title, "7");
  // A game that can't be found leaves an empty pointer in its place, so results still match the
  // places in the queue. Callers have to check each one.
  EXPECT_FALSE(games[1]);
  EXPECT_EQ(games[2]->title, "2");
  // The queue holds four entries, and asking for more than that fails instead of giving a shorter
  // list.
  EXPECT_TRUE(CollectedGameLoader::LoadGamesFromQueue(player, 5).HasFailed());
}

TEST_F(FeedTest, AFeedSurvivesFailuresAndMalformedGames) {
  auto feed = app.assets.Get<CollectionFeedDataProvider>();
  int loads = 0;
  feed->onDataLoaded.Add([&] { ++loads; });
  host.SetOffline(true);
  auto failing = feed->LoadInitialAsync();
  ASSERT_TRUE(RunUntil([&] { return failing.IsDone(); }));
  EXPECT_TRUE(failing.HasFailed());
  // After a failure the feed still counts as loading, which keeps it apart from a feed that loaded
  // and is empty.
  EXPECT_TRUE(feed->IsLoading());
  host.SetOffline(false);

  Engine::Value broken = ToDocument(NewGame());
  broken["title"] = 5;
  broken["isPublished"] = true;
  broken["publishedAt"] = Engine::DateTime::FromUnixSeconds(2000);
  Wait(server->documents.Set({"public", "broken"}, broken));
  // Its date is a text, so it has no proper place by time. It must not push itself in front of the
  // two games expected at the top.
  Engine::Value pinned = broken;
  pinned["publishedAt"] = "zzz";
  Wait(server->documents.Set({"public", "pinned"}, pinned));
  // A game without a name of its own stands for the end of the feed.
  Engine::Value nameless = ToDocument(NewGame());
  nameless["guid"] = nullptr;
  nameless["isPublished"] = true;
  nameless["publishedAt"] = Engine::DateTime::FromUnixSeconds(1999);
  Wait(server->documents.Set({"public", "nameless"}, nameless));
  // The second load begins before this one is done and takes its place. The data may be announced
  // only once, and the failed load above must not have announced any.
  auto superseded = feed->LoadInitialAsync();
  Wait(feed->LoadInitialAsync());
  EXPECT_EQ(loads, 1);
  EXPECT_EQ(feed->Count(), 10);
  EXPECT_EQ((*feed)[0].data->guid, "broken");
  EXPECT_EQ((*feed)[1].data->guid, "nameless");
}

TEST_F(FeedTest, AGameThatABadDiskHasSpoiltCostsOnlyItself) {
  const auto newest = app.assets.Get<CollectionFeedDataProvider>();
  const GamesQuery own;
  // The lists know it from better days.
  Wait(newest->LoadInitialAsync());
  Wait(own.GetGamesAfter(own.GetNextQuery(user, 5), {}));
  // Writes to the database file directly, past the services, so that two stored games can no
  // longer be read.
  Services::Sqlite((folder / "documents.db").string(), "")
      .Run("UPDATE documents SET data=x'c1' WHERE path=? OR path=?",
           {"public/" + guids[4], "public/" + guids[17]});
  const auto home = app.assets.Get<HomeFeedDataProvider>();
  app.assets.Link();
  for (FeedDataProviderBase* feed : std::initializer_list<FeedDataProviderBase*>{home.get(), newest.get()}) {
    std::set<std::string> shown;
    Wait(feed->LoadInitialAsync());
    const auto note = [&] {
      for (const std::string& title : Shown(*feed)) shown.insert(title);
    };
    // The walk ends at the first window that isn't full, so a spoilt game must not leave a gap in
    // one. Otherwise the later games would be missing from the count.
    for (note(); feed->Count() == feed->capacity; note())
      Wait(feed->LoadAfterAsync((*feed)[feed->Count() - 1]));
    EXPECT_EQ(shown.size(), size_t(gameCount) - 2);
  }
  std::set<std::string> listed;
  Services::DocumentSnapshot last;
  for (size_t count = 5; count == 5;) {
    // A page starts with the last game of the one before, so a later page brings at most four new
    // ones. The set absorbs the repeats.
    const auto page = Wait(own.GetGamesAfter(own.GetNextQuery(user, 5), last));
    for (const GameData& game : page.games) listed.insert(game.title);
    count = page.games.size();
    last = page.lastDocument;
  }
  EXPECT_EQ(listed.size(), size_t(gameCount) - 2);
}

TEST_F(FeedTest, QueriesPageThroughTheGamesOfOneUser) {
  // The newest game of all, but by somebody else: without the filter by user it would lead the
  // first page.
  GameData foreign = NewGame("foreign");
  foreign.userId = "somebody";
  foreign.isPublished = true;
  foreign.publishedAt = Engine::DateTime::FromUnixSeconds(3000);
  Add(foreign);
  Commit();
  auto titles = [](const PaginatedGames& page) {
    Titles result;
    for (const GameData& game : page.games) result.push_back(game.title);
    return result;
  };

  GamesQuery query;
  const auto next = [&] { return query.GetNextQuery(user, 5); };
  const auto first = Wait(query.GetGamesAfter(next(), {}));
  const auto second = Wait(query.GetGamesAfter(next(), first.lastDocument));
  EXPECT_EQ(titles(first).size(), 5u);
  EXPECT_EQ(titles(second)[0], titles(first)[4]) << "a page starts with its cursor";
  // Going back leaves the cursor out. The second page starts with the fifth game, so the four
  // before it are expected.
  const auto back = Wait(query.GetGamesBefore(query.GetPreviousQuery(user, 4), second.firstDocument));
  Titles expected = titles(first);
  expected.pop_back();
  EXPECT_EQ(titles(back), expected);
  query.isPublished = false;
  EXPECT_THAT(titles(Wait(query.GetGamesAfter(next(), {}))), ElementsAre("hidden"));
  query.collection = "drafts";
  EXPECT_THAT(titles(Wait(query.GetGamesAfter(next(), {}))), IsEmpty());

  PlaytestQuery playtest;
  // Here the guids decide and not the user, so the foreign game is found. The order is by time and
  // not as listed: 3000, then 999 for game 3 and 990 for game 30.
  playtest.guids = {foreign.guid, guids[30], guids[3], "missing"};
  EXPECT_THAT(titles(Wait(playtest.GetGamesAfter(playtest.GetNextQuery(user, 5), {}))),
              ElementsAre("foreign", "3", "30"));
  const auto last = Wait(playtest.GetGamesAfter(playtest.GetNextQuery(user, 5), {})).lastDocument;
  EXPECT_THAT(titles(Wait(playtest.GetGamesBefore(playtest.GetPreviousQuery(user, 5), last))),
              ElementsAre("foreign", "3"));
}

}  // namespace
}  // namespace Kelbo
