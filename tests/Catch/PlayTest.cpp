/*
 * Plays one long run through the real screens: catching four kinds of creature, paying them in at
 * the ship, repairing it twice, crossing the bridge and winning at the machine. The helpers drive
 * a Walker, which walks, taps and pushes, and read the outcome from the bank, the collection and
 * CatchFSM. Two games follow one another on the same temporary folder, so what the second one
 * knows must have been saved by the first. The steps build on each other and cannot be reordered:
 * the machine, for instance, is reached over a bridge that is built during the run.
 */
#include <gmock/gmock.h>

#include "App/GamePlayUI.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Interface/Label.h"
#include "Engine/Rendering/Camera.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Stage.h"
#include "tests/Catch/Walker.h"

namespace Kelbo {
namespace {

using Engine::Vector2;

// Pays for the next repair of each part. Gathering that much takes longer than a test.
void UpgradeShip(Walker& walker) {
  FullGame& game = walker.game;
  const auto ship = game.app.assets.Get<CurrentCatchWorld>()->current()->ship;
  const int tier = ship->tier();
  // By hand the first part; the others are like it.
  for (const auto& part : ship->components) {
    // A part's tier doubles as the index of the tier to be paid for next: at tier 0 that is
    // tiers[0]. No part may have reached its last tier here, or the index would lie past the end.
    const ShipComponentTier& next = part->tiers[size_t(part->tier())];
    game.bank->Add(next.unlockCosts);
    // The first part stays unpaid, so that the taps on "Repair" below have something to do.
    if (part == ship->components[0]) continue;
    for (int i = 0; i < int(next.unlockCosts.size()); ++i) next.MarkCostPaid(i);
    part->CheckTier();
  }
  walker.ReturnToHub();
  walker.Tap("Your ship");
  walker.Picture("catch-ship-panel-" + std::to_string(tier));
  // The state leaves ShipUpgrade once the last cost is paid, which ends the taps. The limit of ten
  // keeps a repair that gets stuck from looping forever; the check below then reports it.
  for (int i = 0; i < 10 && CatchFSM::currentState() == CatchState::ShipUpgrade; ++i) walker.Tap("Repair");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::ShipTransform);
  walker.ReturnToHub();
  EXPECT_EQ(ship->tier(), tier + 1);
}

// Takes the game and not the walker, and reads the collection rather than the cargo, so it can
// also be asked after a restart.
int CountCaught(const FullGame& game, const char* kind) {
  const auto collection = game.app.assets.Get<CreatureCollectionConfig>();
  return collection->GetData(*game.app.assets.Get<EnemyData>(kind))->totalCount;
}

// Gives null if no active creature of that kind is in the scenes. Of two that are equally far, the
// one found first stays.
EnemyController* Nearest(Walker& walker, const char* kind) {
  EnemyController* nearest = nullptr;
  for (auto* creature : walker.game.app.scenes.FindAll<EnemyController>())
    if (creature->data->name == kind && creature->state() == ObjectState::Active &&
        (!nearest || walker.Player().GetDistance(*creature) < walker.Player().GetDistance(*nearest)))
      nearest = creature;
  return nearest;
}

void Catch(Walker& walker, const char* kind) {
  const int before = CountCaught(walker.game, kind);
  for (int attempt = 0; attempt < 40 && CountCaught(walker.game, kind) == before; ++attempt) {
    // Whoever is knocked out has to be back on his feet before he can chase anything.
    if (CatchFSM::currentState() == CatchState::Dead) walker.Tap("Back to the ship");
    // The prey may vanish during the walk. The target is therefore asked for again through the
    // Ref, and falls back to the walker's own place once it is empty.
    const Engine::Ref<EnemyController> prey = Nearest(walker, kind);
    if (prey)
      walker.WalkTo([&] { return prey ? prey->transform().Position().XY() : walker.Place(); }, 1.2f, 3);
    // Time has to pass also when no prey was found; otherwise the forty attempts could be used up
    // within one moment.
    walker.game.app.RunFrames(10);
  }
  EXPECT_EQ(CountCaught(walker.game, kind), before + 1) << kind;
}

// The cargo is handed over two units above the respawn location. Walking back afterwards gives the
// next catch the same starting point.
void PayIn(Walker& walker) {
  const Vector2 ship = walker.game.app.scenes.FindFirst<CatchBase>()->respawnLocation().XY();
  walker.WalkTo(ship);
  walker.WalkTo(ship + Vector2(0, 2), 1.2f);
  EXPECT_TRUE(walker.Player().currentCargo().IsEmpty());
  walker.WalkTo(ship);
}

// Shared by the end of the way over the bridge and by the second game, which steps off this place
// and onto it again.
constexpr Vector2 machinePad{-3.4f, 19.5f};

void CrossTheBridge(Walker& walker) {
  // The order matters, as each point is walked to from the one before. A second try is made only
  // if the first one fails.
  for (const Vector2 place : {Vector2(2.6f, -0.4f),
                              {3.5f, 2},
                              {3.5f, 5},
                              {0, 7.6f},
                              {0, 10},
                              {0, 15.4f},
                              {0.2f, 17.4f},
                              {-1.6f, 18.6f},
                              machinePad})
    // The game may show something on the way.
    EXPECT_TRUE(walker.WalkTo(place) || walker.WalkTo(place)) << place.x << " " << place.y;
}

// Plays what the machine holds, as anybody would: to the nearest apple.
void WinApples(Walker& walker) {
  FullGame& game = walker.game;
  game.app.RunFrames(60);
  GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  // If this fails, it leaves just this function; the test itself goes on with its own checks.
  ASSERT_TRUE(controller.IsRunning());
  walker.Picture("catch-machine-game");
  walker.Push(
      [&] {
        // A zero vector means that no apple was found yet. With apples at offsets (3, 0, 4) and
        // (0, 0, 6) the first wins, 5 against 6, and the push is (3, 4), since the ground lies in
        // x and z.
        const Engine::Vector3 place = controller.stage->player->GetTransform().Position();
        Engine::Vector3 way;
        for (const auto& instance : controller.stage->Instances())
          if (instance && instance->Object().IsLive() && instance->GetEntity().entityName == "Apple")
            if (const auto there = instance->GetTransform().Position() - place;
                way == Engine::Vector3() || there.Length() < way.Length())
              way = there;
        // Once the game is decided the push is zero, so nobody runs on into the result.
        return controller.GetResult() == Result::InProgress ? Vector2(way.x, way.z) : Vector2();
      },
      60);
  EXPECT_EQ(controller.GetResult(), Result::Win);
  game.app.RunFrames(120);
}

TEST(PlayTest, ARunCatchesEachKindPaysInUpgradesAndGoesOnAfterTheEndOfTheProgram) {
  Engine::TemporaryFolder folder;
  // Both outlive the first game, to be compared with what the second one loads.
  IdleNum coins;
  Vector2 place;
  {
    // The block ends this game before another one opens the same folder.
    FullGame game(folder.path);
    game.Start();
    Walker walker(game);
    walker.Picture("catch-start");
    for (const char* kind : {"slime", "bee", "bird", "ghost"}) {
      const IdleNum before = game.bank->Get(game.bank->softCurrency);
      // Whoever is knocked out on the way loses the catch.
      for (int i = 0; i < 4 && !(game.bank->Get(game.bank->softCurrency) > before); ++i) {
        Catch(walker, kind);
        if (i == 0) walker.Picture(std::string("catch-") + kind);
        PayIn(walker);
      }
      EXPECT_GT(game.bank->Get(game.bank->softCurrency), before) << kind;
    }
    const float health = walker.Player().maxHP();
    UpgradeShip(walker);
    EXPECT_GT(walker.Player().maxHP(), health);
    walker.Picture("catch-ship");
    UpgradeShip(walker);
    walker.Picture("catch-ship-whole");

    // A new level builds the bridge.
    game.ReachTheWoods();
    game.app.RunFrames(60);
    walker.Picture("catch-bridge-building");
    walker.ReturnToHub();
    CrossTheBridge(walker);
    // Read on arrival, before the frames in which the machine takes its 30 coins.
    coins = game.bank->Get(game.bank->softCurrency);
    game.app.RunFrames(30);
    walker.Picture("catch-paying");
    game.app.RunFrames(90);
    EXPECT_EQ(CatchFSM::currentState(), CatchState::GameSummary);
    walker.Picture("catch-machine");
    coins -= 30;
    EXPECT_EQ(game.bank->Get(game.bank->softCurrency), coins);
    game.app.RunFrames(6 * 60);
    // Taken last, so it is where the player stands when the game ends, and where the next one has
    // to put him.
    place = walker.Place();
  }
  FullGame game(folder.path);
  game.Start();
  Walker walker(game);
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), coins);
  EXPECT_GE(CountCaught(game, "ghost"), 1);
  EXPECT_LT(Vector2::Distance(walker.Place(), place), 0.1f);

  // The machine is there, but who stands before it has to come anew.
  game.app.RunFrames(60);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  walker.WalkTo(machinePad + Vector2(2, -1));
  walker.WalkTo(machinePad, 0.3f);
  game.app.RunFrames(40);
  walker.Tap("Play");
  walker.Tap("Close ad");
  // Noted after the ad and before the win, so the difference is the reward alone.
  const IdleNum gems = game.bank->Get(game.bank->hardCurrency);
  WinApples(walker);
  walker.Picture("catch-machine-won");
  EXPECT_EQ(game.bank->Get(game.bank->hardCurrency), gems + 3);
  EXPECT_EQ(game.app.scenes.FindFirst<Pause>()->rewardCount->Text(), "3");
  EXPECT_FALSE(game.Find("Leave")) << "there is only the reward to take";
  walker.Tap("Take it");
  game.ReachHub();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_LT(Vector2::Distance(walker.Place(), machinePad), 0.5f);
  walker.Picture("catch-back");
  // Nothing but the player is shown, though there are bridges of this level.
  const Engine::Vector3 seen = Engine::Camera::Main()->GetTransform().Position();
  // Depth is left out, as only the place on the map is compared.
  EXPECT_LT(Vector2::Distance(seen.XY(), walker.Place()), 2);
}

}  // namespace
}  // namespace Kelbo
