#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "Behaviours/EntitySettings.h"
#include "Builders/Voxel/BlockPalette.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/WalkableGround.h"
#include "Editor/RegisterEditor.h"
#include "Editor/WorldGrid.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Paths.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Text/Strings.h"
#include "Foundation/ScriptableReference.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/World.h"
#include "Runtime/WorldTemplate.h"
#include "tests/Games/Bot.h"

namespace Kelbo {
namespace {

using Engine::Vector2Int;
using Engine::Vector3;

struct PackedPlace {
  std::string library, guid;
};
void PrintTo(const PackedPlace& game, std::ostream* out) { *out << game.library << " " << game.guid; }

std::vector<PackedPlace> FindPackedGames() {
  std::vector<PackedPlace> found;
  for (const char* library : {"GameLibrary", "TemplateLibrary"}) {
    const std::string order = Engine::Paths::DataFolder() + "/" + library + "/Order.txt";
    for (const std::string& guid : Engine::Split(Engine::Files::ReadText(order), "\n"))
      if (!guid.empty()) found.push_back({library, guid});
  }
  return found;
}

// Goes from the world in which the game begins to those that a maker has put beside it.
class JoinedWorldsTest : public testing::TestWithParam<PackedPlace> {
 protected:
  JoinedWorldsTest() {
    RegisterEditor(bot.app.assets);
    VoxelLevelEditor::BlockPalette().Update();
    grid.roomManager = game.roomManager;
    grid.stage = game.stage;
    grid.portalPrototype = bot.app.assets.Get<Entity>("Portal");
  }

  Vector2Int Here() const { return game.roomManager->CurrentWorld()->Position(); }

  Vector3 PortalTo(Vector2Int cell) {
    const std::string here = grid.GetWorld(Here())->Guid();
    const auto link = grid.GetLink(here, grid.GetWorld(cell)->Guid());
    const bool isEntry = link->entryRoomGuid == here;
    return Bot::PlaceOf(
        *game.stage->GetInstanceByGuid(isEntry ? link->entryPortalGuid : link->exitPortalGuid));
  }

  // With the stick and the jump button, unless it takes too long.
  bool GoTo(Vector3 goal, const std::function<bool()>& isThere) {
    constexpr float seconds = 12, thought = 0.14f;
    for (float time = 0; time < seconds && !isThere(); time += thought) {
      bot.Heal();
      bot.IsSeenFromSide() ? RunTo(goal) : bot.WalkTo(goal, {"Portal", "Cave portal", "Garden portal"});
      bot.Wait(thought);
    }
    bot.Walk({});
    return isThere();
  }

  // Over steps, gaps and other portals.
  void RunTo(Vector3 goal) {
    const Vector3 way(goal.x > bot.Place().x ? 1 : -1, 0, 0), next = bot.Place() + way * 0.8f;
    bool isFree = !bot.PieceAt(next + Vector3::Up * 0.5f) && bot.PieceAt(next - Vector3::Up * 0.5f);
    for (const auto& each : game.stage->Instances()) {
      if (!each || !each->GetEntity().HasProperty<PropertyTagPortal>()) continue;
      const Vector3 there = Bot::PlaceOf(*each) - bot.Place();
      isFree &= Bot::PlaceOf(*each) == goal || there.x * way.x < 0 || there.Length() > 2;
    }
    if (!isFree && !bot.All("Jump").empty()) bot.Jump();
    bot.Walk(way);
  }

  // Some steps away from a portal, so that he who can't go both ways is found out.
  Vector3 FindPlaceAside(Vector3 portal) {
    if (bot.IsSeenFromSide()) return portal + Vector3(portal.x > 0 ? -2.5f : 2.5f, 0, 0);
    std::vector<Vector3> places;
    for (const Vector3 way : {Vector3(2.4f, 0, 2.4f), {-2.4f, 0, 2.4f}, {2.4f, 0, -2.4f}, {-2.4f, 0, -2.4f}})
      if (bot.GroundAt(portal + way) == int(std::lround(portal.y)))
        places.push_back(bot.MiddleOfCell(portal + way));
    const auto nearest = std::ranges::min_element(
        places, {}, [&](Vector3 place) { return Vector3::Distance(place, bot.Place()); });
    if (nearest != places.end()) return *nearest;
    ADD_FAILURE() << "There is no room beside the portal.";
    return portal;
  }

  // Whoever comes out of a portal stays there, on the ground.
  void ExpectArrival(Vector2Int from, Vector2Int cell) {
    bot.Wait(1.3f);
    EXPECT_EQ(Here(), cell) << "sent back";
    if (Here() != cell) return;
    EXPECT_GT(bot.Place().y, PortalTo(from).y - 1.1f) << "not on the ground";
  }

  void GoThereAndBack(Vector2Int cell) {
    const Vector2Int home = Here();
    const Vector3 portal = PortalTo(cell);
    bot.Wait(1);  // portals open a second after the start
    // The long ways of side views are played in tests of their own.
    if (const float side = bot.Place().x >= portal.x ? 3 : -3; bot.IsSeenFromSide()) {
      const WalkableGround ground(*game.roomManager->CurrentWorld()->Level());
      bot.Put(ground.FindNear({portal.x + side, portal.y, bot.Place().z}));
    }
    const float line = bot.Place().z;
    ASSERT_TRUE(GoTo(portal, [&] { return Here() == cell; }))
        << "on the way to " << portal.x << ", " << portal.y << " at " << bot.Place().x << ", "
        << bot.Place().y;
    ExpectArrival(home, cell);
    ASSERT_EQ(Here(), cell);

    const Vector3 back = PortalTo(home), aside = FindPlaceAside(back);
    const auto isAside = [&] {
      const Vector3 way = aside - bot.Place();
      return std::hypot(way.x, way.z) < 0.9f;
    };
    EXPECT_TRUE(GoTo(aside, isAside)) << "nowhere to go";
    ASSERT_TRUE(GoTo(back, [&] { return Here() == home; })) << "on the way back";
    ExpectArrival(cell, home);
    if (!bot.IsSeenFromSide()) return;
    EXPECT_NEAR(bot.Place().z, line, 0.2f) << "off the line";
  }

  void ExpectFreeStarts();

  Bot bot{GetParam().guid, "joined-" + GetParam().guid, GetParam().library.c_str()};
  GameController& game = *bot.app.assets.Get<GameControllerReference>()->Reference();
  WorldGrid& grid = bot.app.scenes.Active().Create("Map of worlds").AddComponent<WorldGrid>();
};

// Whoever looks round and runs off, where a world begins, has not asked for another one.
void JoinedWorldsTest::ExpectFreeStarts() {
  const auto hero = game.library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  const auto& kind = *bot.app.assets.Get<WorldTemplateCollection>()->templates.front();
  const std::vector<std::vector<Vector2Int>> sides = {{{-1, 0}}, {{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};
  const auto worlds = game.roomManager->GetWorlds();
  for (const auto& world : worlds) {
    if (!world->HasInstance(hero->guid) || !WorldGrid::IsSeenFromSide(*world)) continue;
    const Vector3 place = world->GetFirstInstance(*hero)->info.position;
    for (const auto& some : sides) {
      SCOPED_TRACE("at " + std::to_string(place.x) + " among " + std::to_string(some.size()));
      game.Stop();
      std::vector<Vector2Int> added;
      for (const Vector2Int side : some)
        if (grid.AddWorld(world->Position() + side, kind)) added.push_back(world->Position() + side);
      game.Play();
      bot.Wait(0.3f);
      game.SetWorld(world->Guid(), place);
      bot.Wait(2);
      bot.Play(0.5f, [&] { bot.Walk(Vector3::Right); });
      EXPECT_EQ(Here(), world->Position());
      bot.Walk({});
      bot.StartAgain();
      game.Stop();
      for (const Vector2Int cell : added) grid.RemoveWorld(cell);
    }
  }
  game.Play();
  bot.Wait(0.3f);
}

TEST_P(JoinedWorldsTest, AreWalkedThereAndBack) {
  const Vector2Int home = Here();
  ExpectFreeStarts();
  bot.StartAgain();
  const std::vector<Vector2Int> sides[] = {{{1, 0}, {-1, 0}}, {{0, 1}, {0, -1}}};
  for (const auto& kind : bot.app.assets.Get<WorldTemplateCollection>()->templates)
    for (const auto& opposite : sides) {
      bot.StartAgain();
      game.Stop();
      std::vector<Vector2Int> added;
      for (const Vector2Int side : opposite)
        if (grid.AddWorld(home + side, *kind)) added.push_back(home + side);
      game.Play();
      bot.Wait(0.3f);
      for (const Vector2Int cell : added) {
        SCOPED_TRACE(kind->title + " at " + std::to_string(cell.x) + ", " + std::to_string(cell.y));
        bot.StartAgain();
        GoThereAndBack(cell);
      }
      bot.StartAgain();
      game.Stop();
      for (const Vector2Int cell : added) grid.RemoveWorld(cell);
    }
}

const PackedPlace Meadow{"TemplateLibrary", "c2b1a0de-3f64-4d0e-8a41-5b7f10c4e107"};

// A door that waits for all coins may stand before the new worlds.
class OwnGoalTest : public JoinedWorldsTest {
 protected:
  void PutCoin(Vector3 place) {
    game.roomManager->CurrentWorld()->RemoveInstances(*_coin);
    Put(*_coin, place);
  }
  void PutDoor(Vector3 place) {
    const auto door = SaveManager::CloneEntity(*bot.app.assets.Get<Entity>("Door"), *game.library);
    const auto waits = EntitySettings::FindKind("SetActiveAfter");
    EntitySettings::Apply({{"SetActiveAfter.reachTarget", ""}}, *door);
    const auto all = std::make_shared<EntityList>(std::vector<Engine::Ref<Entity>>{_coin.get()});
    door->GetPropertyState(*waits)
        ->GetParameter(*EntitySettings::FindType("SetActiveAfter.collectTargets"))
        ->SetValue(RuleValue(all));
    _door = Put(*door, place);
  }
  bool IsClosed() const {
    const Instance* door = game.stage->GetInstanceByGuid(_door);
    return door && door->Object().IsActive();
  }
  const Vector3 start = bot.Place();

 private:
  std::string Put(const Entity& entity, Vector3 place) {
    InstanceDescriptor made =
        game.stage->instanceFactory->CreateInstanceDescriptor(entity, place, *game.stage->instanceRoot);
    made.info.rotation = {0, 90, 0};
    game.roomManager->CurrentWorld()->AddOrUpdateInstance(made);
    return made.Guid();
  }

  std::shared_ptr<Entity> _coin =
      game.library->entities.GetByPrototype(*bot.app.assets.Get<Entity>("Coin")).front();
  std::string _door;
};

TEST_P(OwnGoalTest, DoesNotWaitForWhatNewWorldsBring) {
  game.Stop();
  PutCoin(start + Vector3(2, 0, 0));
  PutDoor(start + Vector3(-2, 0, 0));
  const auto& kinds = bot.app.assets.Get<WorldTemplateCollection>()->templates;
  for (int x = 1; x <= int(kinds.size()); ++x)
    ASSERT_TRUE(grid.AddWorld(Here() + Vector2Int(x, 0), *kinds[size_t(x - 1)]));
  EXPECT_FALSE(game.library->entities.GetByPrototype(*bot.app.assets.Get<Entity>("Slime")).empty())
      << "what nobody waits for still comes";

  game.Play();
  bot.Wait(1);
  ASSERT_TRUE(IsClosed());
  bot.Put(start + Vector3(2, 0, 0));
  bot.Wait(0.5f);
  EXPECT_FALSE(IsClosed());
}

// Which brings its coins along. Behind the door nobody would ever get to them.
TEST_P(OwnGoalTest, CanBeMetInACopiedWorld) {
  const Vector2Int home = Here(), cell = home + Vector2Int(1, 0);
  game.Stop();
  const Vector3 coin = start + Vector3(0, 0, 2), door = start + Vector3(4, 0, 0);
  PutCoin(coin);
  PutDoor(door);
  VoxelGrid& blocks = dynamic_cast<VoxelLevel&>(*grid.GetWorld(home)->Level()).voxels;
  const int x = Engine::FloorToInt(door.x), middle = Engine::FloorToInt(door.z);
  for (int z = middle - 40; z < middle + 40; ++z)
    for (int y = 0; y < 4; ++y)
      if (z != middle && blocks.Get({x, -1, z})) blocks.Set({x, y, z}, blocks.Get({x, -1, z}));
  grid.CloneWorld(cell, *grid.GetWorld(home));

  game.Play();
  bot.Wait(1.2f);
  bot.Put(coin);
  bot.Wait(0.5f);
  EXPECT_TRUE(IsClosed());
  bot.TakePicture("door");
  ASSERT_TRUE(GoTo(PortalTo(cell), [&] { return Here() == cell; })) << bot.Place().x;
  bot.Wait(1.2f);
  bot.Put(coin);
  bot.Wait(0.5f);
  bot.Put(PortalTo(home));
  bot.Wait(0.5f);
  ASSERT_EQ(Here(), home);
  EXPECT_FALSE(IsClosed());
}
INSTANTIATE_TEST_SUITE_P(, OwnGoalTest, testing::Values(Meadow));

// With all who live there.
class NewPlaceTest : public JoinedWorldsTest {
 protected:
  // Comes to each side of each kind of world; `furnish` is told where one arrives.
  void ArriveEverywhere(const std::function<void(World&, Vector3)>& furnish,
                        const std::function<void(Vector3 way)>& look) {
    const Vector2Int home = Here();
    const Vector2Int sides[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    const auto wayOf = [&](Vector2Int side) {
      return WorldGrid::IsSeenFromSide(*grid.GetWorld(home + side))
                 ? Vector3(float(side.x + side.y), 0, 0)
                 : Vector3(float(side.x), 0, float(side.y));
    };
    for (const auto& kind : bot.app.assets.Get<WorldTemplateCollection>()->templates) {
      game.Stop();
      for (const Vector2Int side : sides) {
        ASSERT_TRUE(grid.AddWorld(home + side, *kind));
        World& world = *grid.GetWorld(home + side);
        const auto link = grid.GetLink(grid.GetWorld(home)->Guid(), world.Guid());
        const auto portal = world.TryGetInstance(link->exitPortalGuid);
        furnish(world, portal->info.position + wayOf(side) * PortalLinks::stepBeside);
      }
      game.Play();
      for (const Vector2Int side : sides) {
        SCOPED_TRACE(kind->title + " at " + std::to_string(side.x) + ", " + std::to_string(side.y));
        bot.StartAgain();
        bot.Wait(1.2f);
        bot.Put(PortalTo(home + side));
        for (int i = 0; i < 20 && Here() == home; ++i) bot.Wait(0.1f);
        ASSERT_EQ(Here(), home + side);
        bot.Wait(0.3f);
        look(wayOf(side));
        EXPECT_EQ(Here(), home + side) << "sent back";
      }
      bot.StartAgain();
      game.Stop();
      for (const Vector2Int side : sides) grid.RemoveWorld(home + side);
    }
  }
};

TEST_P(NewPlaceTest, LetsWhoeverArrivesLookRound) {
  const auto health = [this] { return game.stage->player->GetProperty<IHealth>()->Health(); };
  const auto lookRound = [&](Vector3) {
    const Vector3 arrival = bot.Place();
    const float before = health();
    bot.Wait(8);
    EXPECT_LT(Vector3::Distance(bot.Place(), arrival), 0.5f) << "pushed about";
    EXPECT_EQ(health(), before);
  };
  ArriveEverywhere([](World&, Vector3) {}, lookRound);
}

// Beside a portal on a line there are only two sides, and one of them leads back.
TEST_P(NewPlaceTest, LetsWhoeverMeetsSomebodyGoOn) {
  const auto somebody = SaveManager::CloneEntity(*bot.app.assets.Get<Entity>("Friend"), *game.library);
  const auto meet = [&](World& world, Vector3 arrival) {
    world.AddOrUpdateInstance(
        game.stage->instanceFactory->CreateInstanceDescriptor(*somebody, arrival, *game.stage->instanceRoot));
  };
  const auto goOn = [this](Vector3 way) {
    bot.Wait(1);  // portals open
    bot.Play(0.8f, [&] { bot.Walk(way); });
    bot.Walk({});
  };
  ArriveEverywhere(meet, goOn);
}
INSTANTIATE_TEST_SUITE_P(, NewPlaceTest, testing::Values(Meadow));

// Such as that of a ship that only goes left and right.
class OwnLineTest : public JoinedWorldsTest {};

TEST_P(OwnLineTest, StaysWhenAWorldIsJoinedThatIsSeenFromTheSide) {
  const auto hero = game.library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  EntitySettings::Apply({{"Controllable.constrainZ", true}}, *hero);
  game.Stop();
  const auto& kinds = bot.app.assets.Get<WorldTemplateCollection>()->templates;
  ASSERT_TRUE(
      grid.AddWorld(Here() + Vector2Int(1, 0), **std::ranges::find(kinds, "Road", &WorldTemplate::title)));
  const PropertyState& walking = *hero->GetPropertyState(*EntitySettings::FindKind("Controllable"));
  EXPECT_TRUE(walking.GetParameter(*EntitySettings::FindType("Controllable.constrainZ"))->Get<bool>());
}
INSTANTIATE_TEST_SUITE_P(, OwnLineTest, testing::Values(Meadow));

// A level of many corners comes over several frames, its edges last.
class LargeWorldTest : public JoinedWorldsTest {};

TEST_P(LargeWorldTest, LetsNobodyArriveInItsPortal) {
  const Vector2Int home = Here(), beside = home + Vector2Int(0, 1), cell = home + Vector2Int(-1, 0);
  game.Stop();
  const auto& kinds = bot.app.assets.Get<WorldTemplateCollection>()->templates;
  ASSERT_TRUE(grid.AddWorld(beside, **std::ranges::find(kinds, "Plain", &WorldTemplate::title)));
  VoxelGrid& blocks = dynamic_cast<VoxelLevel&>(*grid.GetWorld(beside)->Level()).voxels;
  const int ground = blocks.Get({0, -1, 0});
  for (int x = 10; x < 70; ++x)
    for (int z = -10; z < 10; ++z) blocks.Set({x, -1, z}, ground);
  for (int x = -10; x < 10; ++x)
    for (int y = 8; y < 50; ++y)
      for (int z = -10 + (x + y) % 2; z < 10; z += 2) blocks.Set({x, y, z}, ground);
  ASSERT_TRUE(grid.MoveWorld(beside, cell, false));  // its portal now stands at the far end

  game.Play();
  bot.Wait(1.5f);
  bot.Put(PortalTo(cell));
  for (int i = 0; i < 20 && Here() != cell; ++i) bot.Wait(0.1f);
  ASSERT_EQ(Here(), cell);
  bot.Wait(2.5f);
  EXPECT_EQ(Here(), cell) << "sent back";
  const Vector3 portal = PortalTo(home);
  EXPECT_GT(portal.x, 60);
  EXPECT_NEAR(Vector3::Distance(bot.Place(), portal), 1.5f, 0.3f);
}

INSTANTIATE_TEST_SUITE_P(, LargeWorldTest, testing::Values(Meadow));

INSTANTIATE_TEST_SUITE_P(, JoinedWorldsTest, testing::ValuesIn(FindPackedGames()));

}  // namespace
}  // namespace Kelbo
