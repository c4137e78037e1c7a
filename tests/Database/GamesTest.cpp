/*
 * Saves games, levels and worlds to a cloud kept in a folder and reads them back, with good,
 * damaged and missing data. The fixture prepares one voxel level and a world that names it, and
 * SaveAll commits both together with the game and a view. Tests then read through the single game
 * query, the GameDataLoader, the GameDataCache or the lists, and some write odd documents past the
 * normal save functions first. Going offline is a switch on the shared host, so a test that uses
 * it has to switch back before its next write or read. The last two tests look at the traffic
 * counters and at number conversion.
 */
#include "Database/DatabaseInternal.h"
#include "Database/GameDataLoader.h"
#include "Engine/Assets/AssetStore.h"
#include "tests/Database/TestCloud.h"

namespace Kelbo {
namespace {

using namespace GameDataDbCommon;

class GamesTest : public CloudTest {
 protected:
  // The type guid "voxel" decides which class the level is read back as, and levelGuid ties the
  // world to the level. 2.5 has an exact float value, so it can be compared with EXPECT_EQ.
  GamesTest() {
    level.guid = "level";
    level.typeGuid = "voxel";
    level.horizon.height = 2.5f;
    world.guid = "world";
    world.levelGuid = "level";
  }
  // Puts all four parts into one batch. The level is copied into a new shared pointer, so later
  // changes to the member do not reach what was saved.
  void SaveAll(const GameData& game) {
    Commit([&](auto& batch) {
      SaveGameDataToDb(batch, game, "drafts");
      SaveLevel(batch, game.guid, std::make_shared<VoxelLevelData>(level), "drafts");
      SaveWorld(batch, game.guid, world, "drafts");
      SaveView(batch, game.guid, {}, "drafts");
    });
  }

  VoxelLevelData level;
  WorldData world;
};

TEST_F(GamesTest, AGameSavedByOneProgramIsReadByAnother) {
  const GameData game = NewGame("Castle");
  SaveAll(game);

  // A second app with services of its own on the same folder, under another device name. What it
  // reads must come from storage, as it shares no objects with the first app.
  Engine::App other;
  Services::ServiceHost::AddTo(other, {folder.string(), "phone", true});
  // Runs the frames of the second app, because its tasks go forward there and not in the fixture's
  // app.
  auto wait = [&](auto task) {
    while (!task.IsDone()) other.RunFrame();
    return task.Result();
  };
  const auto read = wait(GameDataLoader::RetrieveGameData(game.guid, "drafts"));
  ASSERT_TRUE(read);
  EXPECT_EQ(read->title, "Castle");
  EXPECT_EQ(read->userId, user);
  const auto content = wait(GameDataLoader::RetrieveData(game.guid, "drafts", types));
  ASSERT_EQ(content->levels.size(), 1u);
  // A cast to a reference throws if the level came back as another class, so this checks the type
  // along with the height.
  EXPECT_EQ(dynamic_cast<VoxelLevelData&>(*content->levels[0]).horizon.height, 2.5f);
  ASSERT_EQ(content->worlds.size(), 1u);
  EXPECT_EQ(content->worlds[0].levelGuid, "level");
  EXPECT_TRUE(content->view);
  // The same guid in another collection finds nothing: drafts and public games are kept apart.
  EXPECT_FALSE(wait(GetGameDataByGuid(game.guid, "public")));
}

TEST_F(GamesTest, AFailedReadIsNoAbsentGame) {
  const GameData game = NewGame();
  SaveAll(game);
  host.SetOffline(true);
  // Without a connection the read must fail with an error. An empty result would look the same as
  // a game that does not exist.
  EXPECT_EQ(FailureOf(GetGameDataByGuid(game.guid, "drafts")), Services::ServiceError::Kind::Unavailable);
  EXPECT_THROW(Wait(GameDataLoader::RetrieveData(game.guid, "drafts", types)), Services::ServiceError);
  host.SetOffline(false);

  Commit([&](auto& batch) {
    // The title becomes a number and the level's horizon a text, both of a kind the reader does
    // not expect.
    batch.Merge({"drafts", game.guid}, Services::Map({{"title", 5}}));
    batch.Merge({"drafts", game.guid, "levels", "level"}, Services::Map({{"horizon", "high"}}));
  });
  // One bad value is no failure either: the rest is there, and the bad record is kept.
  const auto read = Wait(GetGameDataByGuid(game.guid, "drafts"));
  ASSERT_TRUE(read);
  // The unreadable title falls back to an empty text, while the other fields of the game are still
  // read.
  EXPECT_EQ(read->title, "");
  EXPECT_EQ(read->userId, user);
  const auto content = Wait(GameDataLoader::RetrieveData(game.guid, "drafts", types));
  EXPECT_TRUE(content->levels.empty());
  // The level that could not be read is handed over as its raw document, so saving the content
  // again need not lose it.
  ASSERT_EQ(content->unread.size(), 1u);
  EXPECT_EQ(content->unread[0].guid, "level");
  EXPECT_EQ(*content->unread[0].document.Find("horizon"), Engine::Value("high"));
}

TEST_F(GamesTest, AnOddRecordKeepsNoGameFromBeingSaved) {
  const GameData game = NewGame();
  GameDataStore content;
  // The empty guid and the one with a slash cannot name a document, so "coin" is the one entity
  // that gets stored.
  for (const char* guid : {"", "a/b", "coin"}) content.entities.emplace_back().guid = guid;
  // Of these records "later" is written back. "coin" must give way to the entity of the same guid
  // above, and the third holds a number where a document belongs.
  content.unread = {{"entities", "later", Services::Map({{"guid", "later"}, {"name", 5}})},
                    {"entities", "coin", Services::Map({{"name", 5}})},
                    {"entities", "no document", 5}};
  // Wraps the number 5 into 150 lists, one inside the other. That is too deep to be stored, and
  // the record must be dropped without making the whole commit fail.
  Engine::Value deep = 5;
  for (int i = 0; i < 150; ++i) deep = Engine::Value::List{deep};
  content.unread.push_back({"entities", "deep", Services::Map({{"guid", "deep"}, {"name", deep}})});
  Commit([&](auto& batch) {
    SaveGameDataToDb(batch, game, "drafts");
    SaveContent(batch, game.guid, content, "drafts");
  });
  const auto stored = Wait(GameDataLoader::RetrieveData(game.guid, "drafts", types));
  ASSERT_EQ(stored->entities.size(), 1u);
  EXPECT_EQ(stored->entities[0].guid, "coin");
  ASSERT_EQ(stored->unread.size(), 1u);
  // It was stored but still has a number as its name, so it comes back as unread once more.
  EXPECT_EQ(stored->unread[0].guid, "later");
}

TEST_F(GamesTest, StrangeIdsAreRefusedBeforeAnythingIsRead) {
  // An id becomes part of a document path. Empty, "..", containing a slash or 300 characters long,
  // it must be refused by reading and saving alike.
  for (const std::string& id : std::vector<std::string>{"", "..", "a/b", "drafts/x", std::string(300, 'x')}) {
    EXPECT_THROW(Wait(GetGameDataByGuid(id, "drafts")), Engine::ArgumentError) << id;
    EXPECT_THROW(Wait(GetWorlds(id, "drafts")), Engine::ArgumentError) << id;
    GameData game = NewGame();
    game.guid = id;
    EXPECT_THROW(Save(game), Engine::ArgumentError) << id;
  }
}

TEST_F(GamesTest, TheCacheTellsCollectionsApartAndForgetsWhatIsSaved) {
  const GameData game = NewGame();
  SaveAll(game);
  const auto cache = app.assets.Get<GameDataCache>();
  cache->enabled = true;
  cache->levelTypeCollection = types;
  const auto first = cache->GetDataStore(game.guid, "drafts");
  const auto draft = Wait(first);
  // Compares pointers: the second request gets the very same store, not an equal one that was read
  // again.
  EXPECT_EQ(Wait(cache->GetDataStore(game.guid, "drafts")), draft);
  // For the other collection the answer is an empty store, not null and not the draft kept under
  // the same guid.
  EXPECT_TRUE(Wait(cache->GetDataStore(game.guid, "public"))->worlds.empty());

  world.music = "new";
  // Committing a world must drop the kept store of its game, or the next request would still show
  // the old music.
  Commit([&](auto& batch) { SaveWorld(batch, game.guid, world, "drafts"); });
  EXPECT_EQ(Wait(cache->GetDataStore(game.guid, "drafts"))->worlds.at(0).music, "new");

  // A failure is not remembered.
  cache->Forget("drafts", game.guid);
  // The entry was just forgotten, so the cache has to ask the service and meets the failure. Had
  // it kept the store, it could have answered without a connection.
  host.SetOffline(true);
  EXPECT_THROW(Wait(cache->GetDataStore(game.guid, "drafts")), Services::ServiceError);
  host.SetOffline(false);
  EXPECT_EQ(Wait(cache->GetDataStore(game.guid, "drafts"))->worlds.size(), 1u);
}

TEST_F(GamesTest, ListsShowOnlySupportedVersionsNewestFirst) {
  std::vector<std::string> guids;
  // 14 and 15 are the supported versions here. The time of publishing is the version in seconds,
  // so a higher version is also a newer game.
  for (int version : {13, 14, 15, 16}) {
    GameData game = NewGame(std::to_string(version));
    game.version = version;
    game.publishedAt = Engine::DateTime::FromUnixSeconds(version);
    guids.push_back(game.guid);
    Save(game, "public");
  }
  auto titles = [&](ListTask<GameData> task) {
    std::vector<std::string> found;
    for (const GameData& game : Wait(std::move(task))) found.push_back(game.title);
    return found;
  };
  using Titles = std::vector<std::string>;
  EXPECT_EQ(titles(GetMostRecentGames(10, "public")), (Titles{"15", "14"}));
  // Version 16 is newer than 15 yet does not use up the limit of one.
  EXPECT_EQ(titles(GetMostRecentGames(1, "public")), Titles{"15"});
  EXPECT_EQ(titles(GetUserGames(user, "public", -1)).size(), 2u);
  // Asking by guid keeps the order of the request, skips the missing one and still returns the old
  // version 13, which the lists leave out.
  EXPECT_EQ(titles(GetGamesData({guids[2], "missing", guids[0]}, "public")), (Titles{"15", "13"}));
  // Opening a single game that is too new throws an error of its own kind, so callers can tell it
  // from a missing one.
  EXPECT_THROW(Wait(GetGameDataByGuid(guids[3], "public")), NewerGameError);
  const auto damaged = std::make_exception_ptr(Engine::FormatError("damaged"));
  EXPECT_EQ(WhyNotOpened(damaged, "offline"), "This game could not be opened.");
  // More than one query takes.
  for (int i = 0; i < 20; ++i) guids.push_back(i == 5 ? guids[0] : "missing" + std::to_string(i));
  // The list now has 24 guids, one of them twice. Moving the first two to the end puts existing
  // games at both ends, so a search that stopped after its first query would miss some.
  std::rotate(guids.begin(), guids.begin() + 2, guids.end());
  EXPECT_EQ(titles(GetGamesByGuids(guids, "public")).size(), 4u);
  EXPECT_TRUE(titles(GetGamesByGuids({}, "public")).empty());
}

TEST_F(GamesTest, BrokenWorldsAndUnknownLevelsAreLeftOut) {
  const GameData game = NewGame();
  SaveAll(game);
  Commit([&](auto& batch) {
    // Worlds are stored under "rooms". This one has a text as its position; the two levels below
    // have an unknown type and no type at all. None of them may make the read fail.
    batch.Set({"drafts", game.guid, "rooms", "broken"}, Services::Map({{"position", "here"}}));
    batch.Set({"drafts", game.guid, "levels", "odd"}, Services::Map({{"typeGuid", "odd"}}));
    batch.Set({"drafts", game.guid, "levels", "none"}, Services::Map({{"guid", "none"}}));
  });
  const auto content = Wait(GameDataLoader::RetrieveData(game.guid, "drafts", types));
  EXPECT_EQ(content->worlds.size(), 1u);
  EXPECT_EQ(content->levels.size(), 1u);
}

TEST_F(GamesTest, SingleFieldsChangeWhereTheDocumentIs) {
  const GameData game = NewGame();
  Save(game);
  const StorePath path{"drafts", game.guid};
  // One and then four are added, which gives the 5 expected below.
  Wait(IncrementGameDataIntegerField(game.guid, "drafts", "shareCount"));
  Wait(DatabaseInternal::IncrementIntegerFieldBy(path, "shareCount", 4));
  // The second "a" is not added, so the list is a, b and after the removal just a.
  for (std::string value : {"a", "b", "a"}) Wait(DatabaseInternal::AddUniqueToList(path, "list", value));
  Wait(DatabaseInternal::RemoveFromList(path, "list", "b"));
  const auto document = Wait(host.documents.Get(path));
  EXPECT_EQ(document.Find("shareCount")->AsInt(), 5);
  EXPECT_EQ(*document.Find("list"), Engine::Value(Engine::Value::List{"a"}));

  // A callback that throws makes the update return false; the error does not reach the caller.
  auto fail = [](Engine::Value&, UpdateFiedlDBResult) -> bool { throw Engine::Error("No."); };
  EXPECT_FALSE(Wait(DatabaseInternal::UpdateDatabaseField(path, "title", fail)));
  // The comma expression stores 1 in the value and then returns true, so the callback itself
  // agrees to the change. The update must still fail, and it must not create the missing document.
  auto set = [](Engine::Value& value, UpdateFiedlDBResult) { return value = 1, true; };
  EXPECT_FALSE(Wait(DatabaseInternal::UpdateDatabaseField({"drafts", "missing"}, "title", set)));
  EXPECT_FALSE(Wait(host.documents.Get(StorePath{"drafts", "missing"})).Exists());
}

TEST_F(GamesTest, TrafficIsCountedWhileItIsTracked) {
  TrafficStats& stats = TrafficStats::Current();
  const GameData game = NewGame();
  Save(game);
  EXPECT_EQ(stats.documentsWritten, 0);
  stats.track = true;
  Commit([&](auto& batch) {
    batch.Set({"drafts", game.guid}, game);
    batch.Set({"drafts", game.guid, "views", "View"}, Services::Map({{"a", "xy"}, {"b", true}}));
    batch.Delete({"drafts", game.guid, "views", "View"});
    // Counted as soon as the batch takes a write, before the commit is done. The delete adds
    // nothing to the two sets.
    EXPECT_EQ(stats.documentsWritten, 2);
  });
  Wait(GetGameDataByGuid(game.guid, "drafts"));
  Wait(GetGameDataByGuid("missing", "drafts"));
  // Two reads were made, but the missing document does not count.
  EXPECT_EQ(stats.documentsRead, 1);
  // The writes above have already added bytes, so the size of one document is taken as a
  // difference.
  const int64_t before = stats.bytesWritten;
  TrafficStats::RecordDocumentWrite(Services::Map({{"a", "xy"}, {"flag", true}, {"n", 12}}), {"drafts", "x"});
  EXPECT_EQ(stats.bytesWritten - before, 3 + 3 + 6 + 3 + 3);
}

TEST_F(GamesTest, StoredNumbersAreReadWhateverTheirKind) {
  using Engine::Value;
  // Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4. Null reads as 0, true as 1, and
  // a text is parsed.
  const std::vector<std::pair<Value, int>> cases = {{2.5, 2},     {3.5, 4},  {int64_t(7), 7},
                                                    {Value(), 0}, {true, 1}, {"-12", -12}};
  for (const auto& [value, expected] : cases) EXPECT_EQ(DocumentValueUtils::ReadInt(value), expected);
  // 3e9 does not fit into an int; the others are no numbers. These throw and are not turned into
  // 0.
  for (const Value& bad : {Value(3e9), Value("ten"), Value(Value::List())})
    EXPECT_THROW(DocumentValueUtils::ReadInt(bad), Engine::Error);
  EXPECT_EQ(DocumentValueUtils::ReadFloat(int64_t(3)), 3.0f);
}

}  // namespace
}  // namespace Kelbo
