#include <gmock/gmock.h>

#include "Builders/Voxel/VoxelLevel.h"
#include "Runtime/LevelBuilderBase.h"
#include "Storage/GameValues.h"
#include "tests/Editor/AbilityPlay.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Games whose rules have much to do, or whose levels are large. They say what they did in game values.
class LargeRulesTest : public testing::Test {
 protected:
  // A new kind of thing, so many of it in rows of thirty, and a rule for it.
  EntityPtr Add(const char* thing, int count, float z, const std::string& page) {
    const EntityPtr entity = play.Take(thing);
    for (int i = 0; i < count; ++i)
      play.editor.SpawnInstance(entity, {float(i % 30) - 14.5f, 0, z + float(i / 30)});
    if (!page.empty()) AddRule(*entity, page);
    return entity;
  }
  void AddRule(Entity& entity, const std::string& page) {
    const auto rule = rules.NewRule(page);
    // The rule editor knows what a variable holds.
    for (const auto& token : rule->GetAllTokens())
      if (auto* variable = dynamic_cast<GetVariableToken*>(token.get());
          variable && variable->Name() == "board")
        variable->type = RuleType::ListType<TextList, std::string>();
    play.editor.library->AddCustomRuntime(rule);
    entity.AddProperty(rule);
  }
  void LayGround(int reach) {
    for (int x = -reach; x <= reach; ++x)
      for (int z = -reach; z <= reach; ++z) Level().SetPiece({float(x), -1, float(z)}, 1);
    play.Wait(0.1f);
  }
  // The blocks that this gives for each cell of a square, from the ground up.
  void LayLand(int size, int height, const std::function<int(int, int, int)>& blockAt) {
    for (int x = 0; x < size; ++x)
      for (int z = 0; z < size; ++z)
        for (int y = 0; y < height; ++y)
          if (const int block = blockAt(x, y, z))
            Level().SetPiece({float(x + 20), float(y - 1), float(z)}, block);
    play.Wait(0.3f);
  }
  It SendFriend(Vector3 from, const std::string& to) {
    const EntityPtr walker = play.Take("Friend");
    for (const char* ability : {"Controllable", "Navigation"}) play.Teach(walker, ability);
    play.editor.SpawnInstance(walker, from);
    AddRule(*walker,
            "if this has_started \n this property:" + play.game.app.assets.Get<Property>("Navigation")->guid +
                " go_to vector:" + to + " \n send_event event:go \n end");
    play.Begin();
    return play.Run().GetStage()->FindFirst(*walker);
  }
  LevelBuilderBase& Level() { return *play.game.Rooms().CurrentBuilder(); }
  static std::string Count(const std::string& name) {
    return "\n game set_game_value '" + name + "' ( ( game game_value '" + name + "' ) + 1 ) \n";
  }
  static float Value(const char* name) { return Number(StateOf<GameValues>()->GetValue(name)).value; }
  static std::set<std::string> Errors() {
    std::set<std::string> errors;
    for (const auto& item : StateOf<RuleSystemLog>()->Items()) errors.insert(item->Details());
    return errors;
  }

  static std::set<std::string> Told() {
    std::set<std::string> texts;
    for (const auto& item : StateOf<RuleSystemLog>()->Items()) texts.insert(item->Text());
    return texts;
  }

  Play play{grounds[0]};
  RuleWriter rules{play.game.app.assets};
  // Each frame and each event is counted.
  const std::string listener = "if this has_started" + Count("started") + "end \n if on_event event:go" +
                               Count("heard") + "end" + Count("turns");
};

TEST_F(LargeRulesTest, EveryPageRunsWhileTheWaysOfALargeLevelAreFound) {
  LayGround(40);
  const auto ways = play.game.app.assets.Get<Property>("Navigation");
  const EntityPtr friends = play.Take("Friend");
  for (const char* ability : {"Controllable", "Navigation"}) play.Teach(friends, ability);
  for (int i = 0; i < 10; ++i) play.editor.SpawnInstance(friends, {float(2 * i - 10), 0, -12});
  AddRule(*friends, "if this has_started \n this property:" + ways->guid +
                        " go_to ( ( this position ) - vector:0,0,8 ) \n send_event event:go \n end");
  Add("Coin", 20, 8, listener);
  AddRule(*play.Hero(), Count("frames"));
  play.Begin();
  play.Wait(2);
  for (const auto& each : play.Run().GetStage()->GetInstances(*friends))
    EXPECT_LT(each->GetTransform().Position().z, -14);
  EXPECT_EQ(Value("started"), 20);
  EXPECT_EQ(Value("heard"), 20);
  EXPECT_EQ(Value("turns"), 20 * Value("frames"));
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(LargeRulesTest, EndlessPagesEndOnlyThemselves) {
  Add("Crate", 30, -8, "if this has_started \n send_event event:go \n while true \n end \n end");
  Add("Coin", 20, 8, listener);
  AddRule(*play.Hero(), Count("frames"));
  play.Begin();
  EXPECT_EQ(Value("started"), 20);
  EXPECT_EQ(Value("heard"), 20);
  EXPECT_EQ(Value("turns"), 20 * Value("frames"));
  EXPECT_THAT(Errors(), ElementsAre("The page runs too long."));
}

TEST_F(LargeRulesTest, LongListsAreFilledAndReadInOneFrame) {
  const EntityPtr coins = Add("Coin", 1200, 3, "");
  AddRule(*play.Hero(), R"(
    if this has_started
      set board new_text_list
      while ( board size ) < 10000
        board add_text 'empty'
      end
      set i 0
      while i < ( board size )
        board set_text i ( to_text i )
        set i i + 1
      end
      set i 0
      while i < ( board size )
        if ( board item i ) = ( to_text i )
          game set_game_value 'read' ( i + 1 )
        end
        set i i + 1
      end
      set coins game all object:)" +
                            coins->guid +
                            R"(
      set i 0
      while i < ( coins count )
        coins instance i
        set i i + 1
      end
      game set_game_value 'coins' i
    end)");
  play.Begin();
  EXPECT_EQ(Value("read"), 10000);
  EXPECT_EQ(Value("coins"), 1200);
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(LargeRulesTest, ListsThatRulesHoldHaveABound) {
  const EntityPtr coins = Add("Coin", 1200, 3, "");
  std::string page = "wait ( game random_number 0 1 ) \n";
  for (int i = 0; i < 12; ++i)
    page += "set list" + std::to_string(i) + " game all object:" + coins->guid + "\n";
  AddRule(*coins, page + "wait 100");
  play.Begin();
  play.Wait(0.6f);
  EXPECT_THAT(Errors(), ElementsAre("The rules hold too many lists."));
}

TEST_F(LargeRulesTest, BlocksOfARuleOutlastACheckpointAndAnotherWorld) {
  const auto level = MakeLevel("TopDown");
  level->guid = "other";
  level->typeGuid = play.game.app.assets.Get<LevelType>("TopDown")->guid;
  play.editor.library->AddCustomRuntime(play.game.Rooms().CreateLevel(*level, *play.editor.library));
  const std::string home = play.game.Rooms().CurrentWorld()->Guid();
  const std::string other = play.CopyWorld({5, 5}, level->guid)->Guid();
  // The step that the test asks for lays a floor at that height.
  AddRule(*play.Hero(), R"(
    set y game game_value 'step'
    if y > 0
      game set_game_value 'step' 0
      set x 0
      while x < 30
        set z 0
        while z < 30
          game set_block_at ( math make_vector x y z ) 1
          set z z + 1
        end
        set x x + 1
      end
      if y = 10
        game save_checkpoint
      else
        game go_to_world_at vector:5,5,0 vector:0,0,0
      end
    end)");
  const auto lay = [&](float y) {
    StateOf<GameValues>()->SetValue("step", y);
    play.Wait(0.3f);
  };
  const auto blocksAt = [&](float y) {
    int count = 0;
    for (int i = 0; i < 900; ++i) count += Level().GetPiece({float(i % 30), y, float(i / 30)});
    return count;
  };
  play.Begin();
  lay(10);
  play.controller.LoseGameOrLoadCheckpoint();
  play.Wait(0.3f);
  EXPECT_EQ(blocksAt(10), 900);

  lay(12);
  ASSERT_EQ(play.game.Rooms().CurrentWorld()->Guid(), other);
  play.controller.SetNextWorld(home, play.middle);
  play.Wait(0.3f);
  EXPECT_EQ(blocksAt(12), 900);
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(LargeRulesTest, TheMakerIsToldOfTooManyBlocks) {
  AddRule(*play.Hero(), R"(
    if this has_started
      set x 0
      while x < 150
        set z 0
        while z < 150
          game set_block_at ( math make_vector x 10 z ) 1
          set z z + 1
        end
        set x x + 1
      end
      game set_game_value 'rows' x
    end)");
  play.Begin();
  EXPECT_THAT(Told(), ElementsAre("There are too many blocks in the world. No more are added."));
  EXPECT_FALSE(Level().GetPiece({149, 10, 149}));
  EXPECT_EQ(Value("rows"), 150) << "the page goes on";
}

TEST_F(LargeRulesTest, TheGameWaitsForGroundThatComesOverSeveralFrames) {
  LayLand(130, 1, [](int x, int, int z) { return 1 + (x + z) % 2; });
  Add("Coin", 1, 8, listener);
  AddRule(*play.Hero(), "if game has_loaded_checkpoint" + Count("loaded") + "end");
  const It walker = SendFriend({145, 0, 120}, "145,0,126");
  play.Wait(2);
  EXPECT_GT(walker->GetTransform().Position().z, 124);
  EXPECT_EQ(Value("heard"), 1);

  play.PutHero({148, 0, 128});
  play.controller.SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  play.Wait(0.1f);
  play.controller.LoseGameOrLoadCheckpoint();
  play.game.app.RunFrame();
  ASSERT_TRUE(Level().IsComing());
  for (int frame = 0; frame < 8; ++frame) {
    play.game.app.RunFrame(0.3f);
    ASSERT_NEAR(play.Player().GetTransform().Position().y, 0, 0.1f) << frame;
  }
  EXPECT_EQ(Value("loaded"), 1);
  EXPECT_EQ(play.game.app.clock.timeScale, 1);
  EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(LargeRulesTest, AMazeBesideHillsIsBuiltWholeAndHasWays) {
  LayLand(200, 8, [](int x, int y, int z) -> int {
    if (z > 100) return y < 4 + 2 * (std::sin(x * 0.3) + std::sin(z * 0.25)) || y == 0;
    const bool isWall = x % 3 == 0 ? (z / 3 * 7 + x) % 5 > 1 : z % 3 == 0 && (x / 3 * 5 + z) % 7 > 3;
    return y == 0 ? 1 : y < 3 && isWall ? 2 : 0;
  });
  const Vector3 start(202, 0, 92);
  const It walker = SendFriend(start, "190,0,80");
  play.Wait(2);
  EXPECT_GT(Vector3::Distance(walker->GetTransform().Position(), start), 2);
  EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(LargeRulesTest, TheMakerIsToldOfALevelWithTooManyCorners) {
  auto& level = dynamic_cast<VoxelLevel&>(*play.game.Rooms().CurrentWorld()->Level());
  for (const Engine::Vector3Int cell : Vector3IntUtils::Range({20, 0, 0}, {67, 35, 47}))
    if ((cell.x + cell.y + cell.z) % 2) level.voxels.Set(cell, 1);
  SendFriend({2, 0, 2}, "2,0,-2");
  EXPECT_THAT(Told(), ElementsAre("This level has too many corners. Nobody finds a way in it.",
                                  "This level has too many corners. Parts of it are left out."));
  play.game.TakePicture("too-many-corners");
}

}  // namespace
}  // namespace Kelbo
