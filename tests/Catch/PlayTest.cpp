#include <gmock/gmock.h>

#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/WorldData/CatchWorldData.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/RectTransform.h"
#include "tests/Catch/FullGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector2;

// Plays with a thumb on the stick.
struct Walker {
  explicit Walker(FullGame& played) : game(played), touches(game.app.System<Engine::Input>()) {
    TimeUtility::SetDeviceClock([&clock = game.app.clock] {
      return Engine::DateTime::FromIso("2024-05-01T10:00:00Z") +
             Engine::TimeSpan::Seconds(clock.UnscaledTime());
    });
  }

  PlayerController& Player() { return *game.app.scenes.FindFirst<PlayerController>(); }
  Vector2 Place() { return Player().transform().Position().XY(); }

  void Tap(const char* name) {
    for (auto* element : game.app.scenes.FindAll<Engine::RectTransform>())
      if (element->Object().name == name) {
        touches.Tap(element->ScreenCenter()).Finish();
        return game.app.RunFrames(2);
      }
    FAIL() << name;
  }

  // Says whether it came so near. The target may move.
  bool WalkTo(const std::function<Vector2()>& target, float distance, int seconds = 30) {
    const auto* stick = game.app.scenes.FindFirst<Engine::Joystick>();
    const Vector2 center = Engine::RectTransform::Of(stick->Object())->ScreenCenter();
    touches.Down(1, center).Finish();
    bool hasArrived = false;
    for (int step = 0; step < seconds * 10 && !hasArrived; ++step) {
      const Vector2 way = target() - Place();
      touches.Move(1, center + way.Normalized() * 60).Wait(0.1f).Finish();
      hasArrived = way.Length() < distance;
    }
    touches.Up(1).Finish();
    return hasArrived;
  }
  bool WalkTo(const Vector2& place, float distance = 0.4f) {
    return WalkTo([&] { return place; }, distance);
  }

  // For looking at; the controls have tests of their own.
  void Picture(const std::string& name) { ScreenCheck(game.app, name).InAllShapes(); }

  FullGame& game;
  Engine::ScriptedInput touches;
};

// What the panels do: pays for the next repair of each part, and shows the new ship.
void UpgradeShip(FullGame& game) {
  const auto ship = game.app.assets.Get<CurrentCatchWorld>()->current()->ship;
  for (const auto& part : ship->components) {
    const ShipComponentTier& repair = part->tiers[size_t(part->tier())];
    for (size_t i = 0; i < repair.unlockCosts.size(); ++i) {
      game.bank->Add(repair.unlockCosts[i]);
      game.bank->Spend(repair.unlockCosts[i]);
      repair.MarkCostPaid(int(i));
    }
    part->CheckTier();
  }
  EXPECT_TRUE(ship->CheckTier());
  CatchFSM::ChangeState(CatchState::ShipTransform);
  game.app.RunFrames(150);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

int CountCaught(const FullGame& game, const char* kind) {
  const auto collection = game.app.assets.Get<CreatureCollectionConfig>();
  return collection->GetData(*game.app.assets.Get<EnemyData>(kind))->totalCount;
}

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
    if (CatchFSM::currentState() == CatchState::Dead) walker.Tap("Back to the ship");
    const Engine::Ref<EnemyController> prey = Nearest(walker, kind);
    if (prey)
      walker.WalkTo([&] { return prey ? prey->transform().Position().XY() : walker.Place(); }, 1.2f, 3);
    walker.game.app.RunFrames(10);
  }
  EXPECT_EQ(CountCaught(walker.game, kind), before + 1) << kind;
}

void PayIn(Walker& walker) {
  const Vector2 ship = walker.game.app.scenes.FindFirst<CatchBase>()->respawnLocation().XY();
  walker.WalkTo(ship);
  walker.WalkTo(ship + Vector2(0, 2), 1.2f);
  EXPECT_TRUE(walker.Player().currentCargo().IsEmpty());
  walker.WalkTo(ship);
}

TEST(PlayTest, ARunCatchesEachKindPaysInUpgradesAndGoesOnAfterTheEndOfTheProgram) {
  PlayerFolder folder;
  IdleNum coins;
  Vector2 place;
  {
    FullGame game(folder.path);
    game.Start();
    Walker walker(game);
    walker.Picture("catch-start");
    for (const char* kind : {"slime", "bee", "bird", "ghost"}) {
      Catch(walker, kind);
      walker.Picture(std::string("catch-") + kind);
      const IdleNum before = game.bank->Get(game.bank->softCurrency);
      PayIn(walker);
      EXPECT_GT(game.bank->Get(game.bank->softCurrency), before);
    }
    UpgradeShip(game);
    walker.Picture("catch-ship");
    UpgradeShip(game);
    walker.Picture("catch-ship-whole");
    coins = game.bank->Get(game.bank->softCurrency);
    walker.WalkTo(Vector2(-2, -1.4f));
    game.app.RunFrames(6 * 60);
    place = walker.Place();
  }
  FullGame game(folder.path);
  game.Start();
  Walker walker(game);
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), coins);
  EXPECT_EQ(CountCaught(game, "ghost"), 1);
  EXPECT_LT(Vector2::Distance(walker.Place(), place), 0.1f);
}

}  // namespace
}  // namespace Kelbo
