/*
 * Checks how stored documents turn into records and back. Most tests parse JSON text into a Value,
 * read a record from it and compare its fields or the document it writes again. Others fill
 * records by hand to check their text, their copying and their links. The last one reads a list of
 * levels through a converter provider, where a document that cannot be read must not stop the
 * rest.
 */
#include <gmock/gmock.h>

#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Storage/BehaviourTypeConverter.h"
#include "Storage/GameData.h"
#include "Storage/KitData.h"
#include "Storage/LevelData.h"
#include "Storage/RuleData.h"
#include "Storage/UserData.h"
#include "Storage/WorldData.h"

namespace Kelbo {
namespace {

using Engine::Json;
using Engine::Value;

// The record starts with its defaults and FromValue fills in what the document has, so reading
// "{}" shows the plain defaults.
template <class T>
T Read(std::string_view json) {
  T record;
  Engine::FromValue(record, Json::Parse(json));
  return record;
}

// Each instance has the same plain signature whatever T is, so that the table of cases below can
// hold them as function pointers.
template <class T>
std::string ReadAndWrite(std::string_view json) {
  return Json::Write(Engine::ToValue(Read<T>(json)));
}

// No field has its default, so a renamed, missing or mistyped one shows.
TEST(Documents, KeepTheirStoredForm) {
  // A new stored field belongs in its case here with a value other than its default. The same goes
  // for nested records, such as the overrides inside the instances of a world. The counts of
  // 5000000000 and 6000000000 in the first case do not fit into 32 bits, so a narrower field would
  // show.
  const struct {
    std::string (*readAndWrite)(std::string_view json);
    const char* json;
  } cases[] = {
      {ReadAndWrite<GameData>,
       R"({"version":14,"guid":"g","originGuid":"o","userId":"u","title":"t","description":"d","teaser":"e",
       "createdAt":{"$time":"2020-01-01T00:00:00Z"},"publishedAt":{"$time":"2021-01-01T00:00:00Z"},
       "isPublished":true,"isBanned":true,"isShared":true,"isEditorPick":true,"commentsCount":1,"replayCount":2,
       "shareCount":5000000000,"playCount":6000000000,"blocks":["b"],"sprites":["s"],"menuButtons":["m"],
       "color":"#FF8000","isMended":true})"},
      {ReadAndWrite<EntityData>,
       R"({"version":2,"baseGuid":"b","guid":"g","name":"n","properties":[{"version":3,"guid":"p","parameters":
       [{"version":4,"guid":"a","value":{"any":[1,2.5,null]}}]}]})"},
      {ReadAndWrite<ParameterTypeData>,
       R"({"version":2,"displayName":"d","prototypeGuid":"p","guid":"g","isHidden":true,"value":3,
       "isOverridenByDefault":true})"},
      {ReadAndWrite<WorldData>,
       R"({"version":5,"guid":"g","entityGuid":"e","cameraGuid":"c","position":{"x":-1,"y":2},"music":"m",
       "ambientSound":"s","ambientVolume":0.5,"instances":[{"version":2,"guid":"i","entityGuid":"e","name":"n",
       "position":{"x":1.0,"y":2.0,"z":3.0},"rotation":{"x":4.0,"y":5.0,"z":6.0},
       "scale":{"x":7.0,"y":8.0,"z":9.0},"height":4.0,"isVisible":true,"overrides":[{"version":2,
       "propertyGuid":"p","parameter":{"version":1,"guid":"a","value":true}}]}],
       "visualEffects":[{"Version":0,"filter":"f"}],"levelGuid":"l"})"},
      {ReadAndWrite<CameraData>,
       R"({"version":2,"type":3,"followsCharacter":true,"perspective":true,"height":1.0,"zoom":2.0,"fov":3.0,
       "pitch":4.0,"yaw":5.0,"roll":6.0,"damping":7.0,"offset":{"x":1.0,"y":2.0,"z":3.0}})"},
      {ReadAndWrite<PortalLinkData>,
       R"({"guid":"g","entryRoomGuid":"a","entryPortalGuid":"b","exitRoomGuid":"c","exitPortalGuid":"d",
       "twoWay":true})"},
      {ReadAndWrite<RuleData>,
       R"({"version":2,"name":"n","guid":"g","category":"c","parameterTypes":["p"],"statements":[{"version":2,
       "when":[{"version":2,"tokens":[{"version":2,"guid":"t","value":"v"}],"id":""}],"actions":[]}],"functions":
       [{"version":2,"id":"i","guid":"f","name":"n","returnType":"r","expressions":[{"version":1,"tokens":[],"id":"l"}]}]})"},
      {ReadAndWrite<EdificeLevelData>,
       R"({"version":2,"guid":"g","typeGuid":"t","seed":7,"wallsEnabled":true,"size":{"x":3,"y":4},
       "horizon":{"version":2,"guid":"h","height":1.5},"blocks":{"version":2,"voxels":
       [{"position":{"x":1,"y":2,"z":3},"type":4}]}})"},
      {ReadAndWrite<TopDownLevelData>,
       R"({"version":2,"guid":"g","typeGuid":"t","wallsEnabled":true,"theme":"forest","horizon":{"version":1,
       "guid":"h","height":0.0},"tiles":{"version":2,"tiles":[{"position":{"x":1,"y":2},"type":4}]}})"},
      {ReadAndWrite<UserData>,
       R"({"version":2,"username":"n","guid":"g","notificationToken":"t","isBanned":true,"isAdmin":true,
       "playCount":3,"gameQueue":["q"],"registeredAt":{"$time":"2020-01-01T00:00:00Z"}})"},
      {ReadAndWrite<AppData>, R"({"version":9,"isBlocked":true,"iosLink":"i","androidLink":"a"})"},
      {ReadAndWrite<CommentData>,
       R"({"guid":"g","publishedAt":{"$time":"2020-01-01T00:00:00Z"},"userId":"u","text":"t",
       "hasScreenshot":true,"isBanned":true})"},
      {ReadAndWrite<InviteData>,
       R"({"gameGuid":"g","userName":"u","expires":{"$time":"2020-01-01T00:00:00Z"},"accountAddresses":["a"]})"},
      {ReadAndWrite<GameQueue>, R"({"version":2,"index":3,"list":["g"],"releaseTimeUTC":"r"})"},
      {ReadAndWrite<KitData>,
       R"({"version":2,"guid":"g","userId":"u","publishedAt":{"$time":"2020-01-01T00:00:00Z"},"name":"n",
       "description":"d","category":"c","isPublic":true,"isUI":true,"numUses":4,"icon":"i","appVersion":15,
       "blocks":["b"],"sprites":["s"]})"},
      {ReadAndWrite<QuestData>,
       R"({"version":2,"guid":"g","name":"n","icon":"i","target":2.5,"flavour":"f","difficulty":2,
       "isCumulative":true,"isFlash":true,"suffix":"s","prefix":"p","condition":1})"},
      {ReadAndWrite<PlayedGameData>,
       R"({"version":2,"guid":"g","tier":"t","collectedOn":{"$time":"2020-01-01T00:00:00Z"},"progress":
       [{"version":2,"guid":"q","progress":1.5,"completed":true}]})"},
      {ReadAndWrite<ModelData>,
       R"({"version":2,"guid":"g","publishedAt":{"$time":"2020-01-01T00:00:00Z"},"userId":"u","description":"d",
       "isBanned":true,"shapes":[{"version":2,"guid":"s","shape":"cube","color":"c",
       "position":{"x":1.0,"y":0.0,"z":0.0},"size":{"x":2.0,"y":0.0,"z":0.0},"scale":{"x":3.0,"y":0.0,"z":0.0},
       "rotation":{"x":4.0,"y":0.0,"z":0.0}}]})"},
      {ReadAndWrite<CustomBlockData>,
       R"({"version":2,"guid":"g","author":"a","title":"t","category":"c","subcategory":"s",
       "paintedAt":{"$time":"2020-01-01T00:00:00Z"}})"},
      {ReadAndWrite<CustomSpriteData>,
       R"({"version":2,"guid":"g","author":"a","title":"t","category":"c","frameCount":3,"anims":[{"version":2,
       "guid":"g","name":"n","shouldLoop":true,"fps":12,"frames":[2,0,1]}],
       "paintedAt":{"$time":"2020-01-01T00:00:00Z"}})"},
  };
  // The expected text goes through the same parser and writer, so line breaks and spaces in the
  // cases do not matter. A field that the record does not know is missing on the left, and one
  // that it adds on its own is missing on the right.
  for (const auto& c : cases) EXPECT_EQ(c.readAndWrite(c.json), Json::Write(Json::Parse(c.json)));
}

TEST(Documents, HaveDefaultsForWhatIsNotStored) {
  EXPECT_EQ(Read<WorldData>("{}").version, 7);
  EXPECT_EQ(Read<WorldData>("{}").ambientVolume, 1);
  EXPECT_EQ(Read<GameData>("{}").version, 15);
  // Not every record starts with a current version: without a stored one, this one stays at 0.
  EXPECT_EQ(Read<AppData>("{}").version, 0);
  EXPECT_EQ(Read<ViewData>("{}").version, 1);
  EXPECT_EQ(Read<VoxelLevelData>("{}").horizon.version, 1);
  // 1e300 is a valid double but far beyond the largest float, about 3.4e38. Reading has to report
  // this instead of storing infinity.
  EXPECT_THROW(Read<WorldData>(R"({"ambientVolume":1e300})"), Engine::FieldError);
}

TEST(Documents, OlderFormsAreStillRead) {
  using BehaviourTypeConverter::FromDocument;
  // The old name is accepted when reading, but writing gives the new one, so a document changes
  // its form when it is next saved.
  EXPECT_EQ(BehaviourTypeConverter::ToDocument(FromDocument("BehaviourWalk")),
            Engine::Value("BehaviourMove"));
  // Names without a newer form pass through unchanged.
  EXPECT_EQ(FromDocument("BehaviourJump"), "BehaviourJump");
  EXPECT_THAT([] { FromDocument(true); },
              testing::ThrowsMessage<Engine::ArgumentError>(testing::StartsWith("Unexpected data: ")));
  EXPECT_THAT([] { FromDocument({}); },
              testing::ThrowsMessage<Engine::ArgumentError>(testing::HasSubstr("\"value\"")));

  // The old form of a rule must come back equal to what was stored, with its version still 1.
  const Engine::Value stored = Engine::Json::Parse(R"({"version": 1, "guid": "g", "data": "when"})");
  RuleDataOld rule;
  Engine::FromValue(rule, stored);
  EXPECT_EQ(Engine::ToValue(rule), stored);
}

TEST(Documents, ACameraSaysHowItStands) {
  CameraData camera;
  camera.type = CameraType::TopDown;
  camera.perspective = true;
  camera.height = 1.5f;
  camera.zoom = 8;
  camera.fov = 60;
  // Whole numbers appear without decimals (8, not 8.0), truth values with a capital letter, and
  // the type by its name.
  EXPECT_EQ(camera.ToText(), "type TopDown, follow False, perspective True, height 1.5, zoom 8, fov 60");
}

TEST(GameData, TakesOverThePresentationOfAnother) {
  GameData draft, published;
  draft.guid = "draft";
  draft.title = "New";
  draft.sprites = {"a", "b"};
  draft.playCount = 1;
  published.guid = "published";
  published.blocks = {"old"};
  published.playCount = 100;
  // Takes the title and the lists from the draft but keeps what belongs to the published game: its
  // guid and its play count. The draft has no blocks, and this empty list must replace the old one
  // too.
  published.ReadFrom(draft);
  EXPECT_EQ(published.guid, "published");
  EXPECT_EQ(published.playCount, 100);
  EXPECT_EQ(published.title, "New");
  EXPECT_EQ(published.sprites, draft.sprites);
  EXPECT_TRUE(published.blocks.empty());
}

TEST(PortalLinkData, LeadsBackOnlyIfTwoWay) {
  PortalLinkData link{"guid", "A", "in", "B", "out", false};
  // The link leads from room A by portal "in" to room B by portal "out". The way back, and "out"
  // as an entry, exist only when twoWay is set.
  for (bool twoWay : {false, true}) {
    link.twoWay = twoWay;
    EXPECT_TRUE(link.IsLinking("A", "B"));
    EXPECT_EQ(link.IsLinking("B", "A"), twoWay);
    EXPECT_TRUE(link.HasEntryPortal("in"));
    EXPECT_EQ(link.HasEntryPortal("out"), twoWay);
    // With a single room the direction does not matter: either end counts, even for a link that
    // leads one way.
    EXPECT_TRUE(link.IsLinking("A") && link.IsLinking("B"));
    EXPECT_FALSE(link.IsLinking("C") || link.IsLinking("A", "A"));
  }
}

// Knows two kinds of level. For any other kind it returns a null converter, which ConvertLevel
// must cope with.
class Converters : public ILevelDocumentConverterProvider {
 public:
  LevelDocumentConverter GetConverter(std::string_view typeGuid) const override {
    if (typeGuid == "voxels") return ConvertLevel<VoxelLevelData>;
    return typeGuid == "side" ? ConvertLevel<SideScrollingLevelData> : nullptr;
  }
};

// Documents 1 and 6 are good. The others lack a kind, have an unknown one, hold a number in place
// of the voxels, or have a number as their kind. Each of these four must give a null level and
// throw nothing.
TEST(Levels, AreReadByTheirKindAndNoBadOneStopsTheOthers) {
  std::vector<Value> documents;
  for (const char* json :
       {R"({"guid":"1","typeGuid":"voxels","wallsEnabled":true})", R"({"guid":"2"})",
        R"({"guid":"3","typeGuid":"moon"})", R"({"guid":"4","typeGuid":"voxels","voxels":5})",
        R"({"guid":"5","typeGuid":7})", R"({"guid":"6","typeGuid":"side","theme":"x"})"})
    documents.push_back(Json::Parse(json));
  int logged = 0;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine&) { ++logged; });
  std::vector<std::unique_ptr<LevelData>> levels;
  for (const Value& document : documents)
    if (auto level = ConvertLevel(document, Converters())) levels.push_back(std::move(level));
  // An ASSERT, because the checks below use both levels and would read past the end of a shorter
  // list.
  ASSERT_EQ(levels.size(), 2u);
  EXPECT_TRUE(dynamic_cast<VoxelLevelData&>(*levels[0]).wallsEnabled);
  EXPECT_EQ(levels[1]->guid, "6");
  // This kind of level has no theme, so the stored one is dropped when it is written again, while
  // "tiles" is written although the document had none.
  EXPECT_EQ(levels[1]->ToDocument().Find("theme"), nullptr);
  EXPECT_NE(levels[1]->ToDocument().Find("tiles"), nullptr);
  // Four documents fail, but just one log entry may come of it.
  EXPECT_EQ(logged, 1);
}

}  // namespace
}  // namespace Kelbo
