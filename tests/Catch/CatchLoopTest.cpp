/*
 * Plays the catching loop in a small world: hooks choose targets, wear them down and fill the
 * hold, the ship pays for it, and death sends the player back. Most tests put a Thing near the
 * origin, let time pass and read the counters that the hooks have changed on it. Others steer the
 * player by scripted keys or touches, or change the state of CatchFSM directly and look at the
 * screen. Where things stand relative to the player matters throughout, since OnSpawn is used to
 * move him about.
 */
#include <gmock/gmock.h>

#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Player/CatchGun.h"
#include "Catch/Player/CatchHook.h"
#include "Catch/Player/DeadPanel.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Foundation/Events/Events.h"
#include "tests/Catch/WorldGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// A catchable thing that stands still.
struct Thing : Engine::Component, ISuckable, ISuckFeedback {
  std::string guid = "thing";
  CatchPriority rank = CatchPriority::Enemy;
  float hp = 100, heavy = 1;
  bool free = true;
  std::shared_ptr<Skill> skill;
  // held is a balance of begins and ends, so 1 means that one hook has hold of it and 0 that it
  // was let go. The other two only grow.
  int held = 0, caught = 0, warned = 0;
  std::function<void()> onCaught;

  Engine::Transform& transform() const override { return GetTransform(); }
  void ApplyDamageExternal(float damage) override { hp -= damage; }
  void ApplyStatusEffect(StatusEffect, float, float) override {}
  bool HasStatusEffect(StatusEffect) const override { return false; }
  float Heal(float) override { return 0; }
  std::string dataGuid() const override { return guid; }
  Engine::SceneObject& go() const override { return Object(); }
  // Counts as destroyed from the first catch on, whatever its hp.
  ObjectState state() const override { return caught ? ObjectState::Destroyed : ObjectState::Active; }
  CatchPriority priority() const override { return rank; }
  std::shared_ptr<Skill> skillRequired() const override { return skill; }
  int skillRequiredLevel() const override { return 1; }
  // A Thing is its own handler, so that warnings and damage end in the same counters. The cast is
  // needed because the interface asks a const object for a mutable one.
  ISuckFeedback& suckHandler() const override { return const_cast<Thing&>(*this); }
  float currHP() const override { return hp; }
  // Fixed at 100, so a test that sets hp also sets how worn the thing is: 20 means a fifth is
  // left.
  float maxHP() const override { return 100; }
  float weight() const override { return heavy; }
  bool isSuckedIntoGun() const override { return true; }
  bool autoProcess() const override { return false; }
  int amount() const override { return 1; }
  bool canSuck() const override { return free; }
  void OnCatchBegin() override { ++held; }
  void OnCatchEnd() override { --held; }
  void OnCaught() override {
    ++caught;
    if (onCaught) onCaught();
  }
  // The overload with two arguments takes from hp; the one below with a single argument changes
  // nothing.
  void ApplyDamage(float damage, float) override { hp -= damage; }
  void ApplyDamage(float) override {}
  void OnDeath() override {}
  void ShowLocked() override { ++warned; }
};

struct CatchLoopTest : testing::Test, WorldGame {
  // Puts a Thing on the x axis, at the given distance from the origin. setUp runs before any
  // further frame, so the hooks do not meet it half configured. The reference holds until the
  // thing is brought in and destroyed; a test that goes beyond that needs an Engine::Ref.
  Thing& Add(float distance, const std::function<void(Thing&)>& setUp = {}) {
    Engine::SceneObject& object = app.scenes.Active().Create("thing");
    object.transform.SetPosition({distance, 0, 0});
    object.SetLayer(16);
    object.AddComponent<Engine::CircleCollider2D>().SetTrigger(true);
    Thing& thing = object.AddComponent<Thing>();
    if (setUp) setUp(thing);
    return thing;
  }
};

TEST_F(CatchLoopTest, WhatMattersMostIsHookedFirst) {
  Thing& creature = Add(1);
  Pass(0.1f);
  EXPECT_EQ(creature.held, 1);
  // Loot takes the place of a creature, a creature that of a node; the same kind only
  // if it is more worn.
  Thing& loot = Add(1.5f, [](Thing& thing) { thing.rank = CatchPriority::Loot; });
  Pass(0.1f);
  EXPECT_EQ(loot.held, 1);
  EXPECT_EQ(creature.held, 0);
  // Barred loot is dropped even though it ranks highest. Of the two creatures left, the one at 20
  // of 100 hp wins over the one at 99.9, although that is nearer, at 0.5 against 1.
  loot.free = false;
  Thing& fresh = Add(0.5f, [](Thing& thing) { thing.hp = 99.9f; });
  creature.hp = 20;
  Pass(0.1f);
  EXPECT_EQ(loot.held, 0);
  EXPECT_EQ(creature.held, 1);
  EXPECT_EQ(fresh.held, 0);
}

TEST_F(CatchLoopTest, WhatLeavesTheCircleIsLetGo) {
  Thing& thing = Add(0);
  // The circles have to touch, so the thing's own radius extends the range of the player.
  const float edge = Player().data()->range + thing.Object().Require<Engine::CircleCollider2D>().radius;
  // In, out and in again: the third step shows that a thing once let go can be hooked anew.
  for (const float beyond : {-0.1f, 0.1f, -0.1f}) {
    thing.GetTransform().SetPosition({edge + beyond, 0, 0});
    Pass(0.1f);
    EXPECT_EQ(thing.held, beyond < 0);
  }
}

TEST_F(CatchLoopTest, EachTugOfAHookIsHeard) {
  Thing& thing = Add(1);
  Pass(0.5f);
  int tugs = 0;
  for (int i = 0; i < 60; ++i) {
    const float hp = thing.hp;
    const int sounds = Engine::Audio::Current().PlayingCount();
    app.RunFrame();
    tugs += thing.hp < hp;
    // Compares both ways: damage without a new sound fails, and so does a new sound without
    // damage.
    EXPECT_EQ(Engine::Audio::Current().PlayingCount() > sounds, thing.hp < hp);
  }
  EXPECT_GT(tugs, 2);
}

TEST_F(CatchLoopTest, AWhitePointerShowsTheShipFromAfar) {
  const Engine::SceneObject* object = Player().Object().FindChild("Ship pointer");
  ASSERT_TRUE(object);
  const auto& pointer = object->Require<Engine::SpriteRenderer>();
  const Vector3 ship = app.scenes.FindFirst<CatchBase>()->GetTransform().Position();
  // Near the ship the pointer is hidden by its alpha and stays enabled: nothing at 3 units, half
  // at 5.5, full at 7.5. The player stands straight below the ship, so the pointer has to lie
  // straight above him, which is why y must be almost 1.
  for (const auto& [distance, alpha] : {std::pair(3.0f, 0.0f), {5.5f, 0.5f}, {7.5f, 1.0f}}) {
    Player().OnSpawn({ship.x, ship.y - distance, 0});
    Pass(0.1f);
    EXPECT_TRUE(pointer.IsEnabled());
    EXPECT_EQ(pointer.color.WithAlpha(1), Engine::Color::White);
    EXPECT_NEAR(pointer.color.a, alpha, 0.1f) << distance;
    const Vector3 aside = object->transform.Position() - Player().transform().Position();
    EXPECT_GT(aside.XY().Normalized().y, 0.99f);
  }
  Pass(1);
  ScreenCheck(app, "catch-ship-pointer").InAllShapes();
  // The arrow leads there, too.
  Player().Heal(-0.8f * Player().maxHP());
  Pass(1.1f);
  ScreenCheck(app, "catch-both-pointers").InAllShapes();
  // In the shop the renderer itself is switched off, unlike near the ship, where just the alpha
  // drops.
  CatchFSM::ChangeState(CatchState::Shop);
  Pass(0.1f);
  EXPECT_FALSE(pointer.IsEnabled());
}

TEST_F(CatchLoopTest, TheHoldHasItsLimit) {
  const float room = Player().capacity();
  // One more than the empty hold can take. Below, a weight of exactly the capacity is accepted, so
  // the limit itself still fits.
  Thing& heavy = Add(1, [&](Thing& thing) { thing.heavy = room + 1; });
  Pass(0.1f);
  EXPECT_EQ(heavy.held, 0);
  EXPECT_TRUE(Player().showNotEnoughCapacity() && Player().showNotEnoughSpace());
  heavy.heavy = room;
  Pass(0.1f);
  EXPECT_EQ(heavy.held, 1);
  EXPECT_FALSE(Player().showNotEnoughCapacity() || Player().showNotEnoughSpace());

  // What is in it counts, too.
  const auto slime = app.assets.Get<EnemyData>("slime");
  Player().InjectCargo({{slime->guid, 2}});
  EXPECT_EQ(Player().totalCargo(), 2 * slime->stats->weight);
  // Twenty units away the hook lets go, and then the player returns. With two slimes aboard, a
  // thing as heavy as the whole hold no longer fits. held is set to zero by hand so that the last
  // check sees just what happens after the return.
  Player().OnSpawn({20, 0, 0});
  Pass(0.1f);
  Player().OnSpawn({});
  heavy.held = 0;
  Pass(0.1f);
  EXPECT_EQ(heavy.held, 0);
}

TEST_F(CatchLoopTest, AHookThatCannotBiteWarnsOnce) {
  const auto skill = app.assets.Declare<Skill>("later", [](Skill& later) { later.guid = "later"; });
  Thing& locked = Add(1, [&](Thing& thing) { thing.skill = skill; });
  Pass(0.1f);
  // The hook does fly out to a locked thing. It comes back without damage and is not thrown again
  // within the two seconds, or warned would be more than 1.
  EXPECT_EQ(Player().gun->activeHooks().size(), 1u);
  Pass(2);
  EXPECT_EQ(locked.warned, 1);
  EXPECT_EQ(locked.hp, 100);
  EXPECT_TRUE(Player().gun->activeHooks().empty());
  // One step brings the skill to level 1, which is what Thing asks for, and the same thing can be
  // held at once.
  Player().data()->Edit()->IncrementSkill(*skill);
  Pass(0.1f);
  EXPECT_EQ(locked.held, 1);
}

TEST_F(CatchLoopTest, HooksWearDownAndBringIn) {
  // The thing is destroyed once it is brought in, so a plain reference would dangle; the Ref turns
  // false instead.
  Engine::Ref<Thing> thing = &Add(1.5f);
  const float perSecond = Player().data()->damagePerSecond;
  Pass(4);
  // Damage comes in tugs, not evenly, so the sum may be off by what 0.4 seconds of it amount to.
  EXPECT_NEAR(thing->hp, 100 - 4 * perSecond, perSecond * 0.4f);
  GameEffectManager::Instance()->AddEffect(GameEffect::DamageBoost, "test", 100, 0);
  // The boost finishes it within half a second. At that moment it is caught but still exists; a
  // second later the object is gone and its guid is counted in the hold.
  Pass(0.5f);
  EXPECT_EQ(thing->caught, 1);
  Pass(1);
  EXPECT_FALSE(thing);
  EXPECT_EQ(Player().currentCargo().At("thing"), 1);
  EXPECT_TRUE(Player().gun->activeHooks().empty());
}

TEST_F(CatchLoopTest, DeathLosesTheHoldAndEndsAtTheShip) {
  Thing& thing = Add(1);
  Player().InjectCargo({{"thing", 3}});
  Pass(0.5f);
  // The thing is let go and the state changed before another frame runs, so Kill has to do both
  // itself. Clearing the hooks and the hold and stopping the clock may take until the next check.
  Player().Kill();
  EXPECT_EQ(thing.held, 0);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
  Pass(0.1f);
  EXPECT_TRUE(Player().gun->activeHooks().empty());
  EXPECT_TRUE(Player().currentCargo().IsEmpty());
  EXPECT_EQ(app.clock.timeScale, 0);
  // Leaving the panel starts the clock again, heals the player fully and puts him at the respawn
  // place of the ship.
  DeadPanel::Exit();
  Pass(0.1f);
  EXPECT_EQ(app.clock.timeScale, 1);
  EXPECT_EQ(Player().currHP(), Player().maxHP());
  const Vector3 ship = app.scenes.FindFirst<CatchBase>()->respawnLocation();
  EXPECT_LT(Vector3::Distance(Player().transform().Position(), ship), 0.1f);
}

TEST_F(CatchLoopTest, WhatIsCaughtAboardIsPaidIn) {
  int arrivals = 0;
  // Counts how often the ship is reached. Cargo that is added while he is already aboard is paid
  // for without a second arrival.
  app.assets.Get<VoidEvent>(CatchChannels::ReachShip)->AddListener(Player(), [&] { ++arrivals; });
  Player().OnSpawn(app.scenes.FindFirst<CatchBase>()->GetTransform().Position());
  Pass(0.5f);
  Player().AddToCargo("creature-slime", 1);
  Pass(0.1f);
  EXPECT_TRUE(Player().currentCargo().IsEmpty());
  // A new game begins with 50 coins, so anything above that came from the slime.
  EXPECT_GT(bank->Get(bank->softCurrency), 50);
  EXPECT_EQ(arrivals, 1);
}

TEST_F(CatchLoopTest, WhatIsCaughtMayEndThePlayer) {
  Thing &poison = Add(1), &other = Add(1.2f);
  // Two targets at once, so that the other is still held when the first one ends the player.
  Player().data()->Edit()->numTargets = 2;
  int caught = 0;  // it is gone by then
  // Kills the player from inside the catch, while the hooks are still being dealt with. Whatever
  // handles a catch must therefore bear that the targets are cleared under it. The count is kept
  // in a local because the thing may be destroyed before it is read.
  poison.onCaught = [&] {
    ++caught;
    Player().Kill();
  };
  Pass(4);
  poison.hp = 0;
  Pass(0.1f);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
  EXPECT_EQ(caught, 1);
  EXPECT_EQ(other.held, 0);
  EXPECT_TRUE(Player().currentTargets().empty());
}

TEST_F(CatchLoopTest, WhatTellsOfEventsFitsInEachShape) {
  CatchFSM::ChangeState(CatchState::ShipTransform);
  Pass(4);
  EXPECT_THAT(ScreenCheck(app, "catch-ship-level").InAllShapes(), testing::IsEmpty());
  Add(1.9f);
  // Set before the AreaUnlock state is entered in the loop below, so that there is a feature to
  // tell of.
  app.assets.Get<AreaUnlocks>()->pendingUnlock = FeatureController::Instance()->GetFeature(Feature::Shop);
  for (const auto& [state, name] :
       {std::pair(CatchState::Dead, "catch-dead"), {CatchState::AreaUnlock, "catch-area"}}) {
    CatchFSM::ChangeState(state);
    Pass(3);
    EXPECT_THAT(ScreenCheck(app, name).InAllShapes(), testing::IsEmpty());
  }
}

TEST_F(CatchLoopTest, WhateverIsTallLetsThePlayerBeSeen) {
  const auto* ship = app.scenes.FindFirst<CatchBase>();
  const auto* picture =
      ship->tiersRoot->GetInChildren<ClearsPlayer>()->Object().GetInChildren<Engine::SpriteRenderer>();
  const Vector3 place = ship->GetTransform().Position();
  // At 0.9 above the ship's place the player is behind her and the picture fades below half; at
  // 1.2 below it he stands in front and it stays opaque.
  for (const auto& [above, isFaded] : {std::pair(0.9f, true), {-1.2f, false}}) {
    Player().OnSpawn(place + Vector3(0.3f, above, 0));
    Pass(1);
    EXPECT_EQ(picture->color.a < 0.5f, isFaded) << above;
    ScreenCheck(app, isFaded ? "catch-behind-ship" : "catch-before-ship").InAllShapes();
  }
  for (const auto& part : app.assets.Get<CurrentCatchWorld>()->current()->ship->components)
    part->save->Edit()->tier = 1;
  Pass(1);
  // Her sail is hardly wider than his face.
  const Engine::SceneObject& parts = *ship->Object().FindChild("Parts");
  Player().OnSpawn(place + Vector3(1.42f, 0.9f, 0));
  Pass(1);
  // At 1.42 to the side he is covered by little but the sail, so this part has to fade for itself.
  EXPECT_LT(parts.FindChild("Sail")->GetComponent<Engine::SpriteRenderer>()->color.a, 0.5f);
  // Whoever was knocked out comes to himself before her.
  Player().OnSpawn(ship->respawnLocation() + Vector3(0.8f, 1.6f, 0));
  Pass(1);
  // His depth is his own z plus what DepthByHeight adds for his y. Parts with a greater z lie
  // farther back, so each must exceed this value for him to be seen in front.
  const float depth =
      Player().transform().Position().z + DepthByHeight::At(Player().transform().Position().y);
  for (const Engine::SceneObject* part : parts.Children())
    EXPECT_GT(part->transform.Position().z, depth) << part->name;
  ScreenCheck(app, "catch-at-ship").InAllShapes();
}

TEST_F(CatchLoopTest, NothingStandsInTheWayBesideABridge) {
  ReachTheWoods();
  Pass(12);
  CatchFSM::ChangeState(CatchState::Hub);
  Engine::ScriptedInput keys(app.System<Engine::Input>());
  Player().OnSpawn({2, 16, 0});
  // From x = 2 he has to pass x = 0 within a second and a half; an obstacle beside the bridge
  // would stop him short.
  keys.Press(Engine::Key::A, 1.5f).Finish();
  EXPECT_LT(Player().transform().Position().x, 0) << "along the shore";
  // Half beside it, onto it.
  Player().OnSpawn({1.3f, 16, 0});
  // He starts partly off the bridge and presses straight down, so he gets below 13.5 only if its
  // edge lets him slide onto it.
  keys.Press(Engine::Key::S, 3).Finish();
  EXPECT_LT(Player().transform().Position().y, 13.5f);
}

TEST_F(CatchLoopTest, KeysWalkAsWellAndTheCoastStops) {
  Engine::ScriptedInput keys(app.System<Engine::Input>());
  keys.Press(Engine::Key::D, 1).Finish();
  // One second of walking from the origin covers just the player's speed in units; the tolerance
  // leaves room for starting and stopping.
  EXPECT_NEAR(Player().transform().Position().x, Player().data()->speed, 0.2f);
  // Held for far longer than the way to the water takes, so where he ends is set by the coast and
  // not by the time. It also shows that the arrows work like the letters.
  keys.Press(Engine::Key::Left, 20).Finish();
  const float coast = Player().transform().Position().x;
  EXPECT_TRUE(coast > -14.5f && coast < -4) << coast;
}

TEST_F(CatchLoopTest, TheStickComesToTheFingerEvenOnAPad) {
  const auto* stick = app.scenes.FindFirst<Engine::Joystick>();
  // Read afresh at each call, since the stick moves about during the test.
  const auto place = [&] { return Engine::RectTransform::Of(stick->Object())->ScreenCenter(); };
  const Engine::Vector2 home = place();
  const IdleNum coins = bank->Get(bank->softCurrency);
  // Beside the pad of the sawmill, which would take coins for a tap.
  for (const Vector3& touched : {Vector3(-3.9f, -1, 0), Vector3(-7.1f, 1.4f, 0)}) {
    Player().OnSpawn({-5, 0, 0});
    // Gives the camera time to settle, because the touch is computed from where it stands.
    Pass(1);
    const Engine::Vector2 from = Engine::Camera::Main()->WorldToScreen(touched).XY();
    Engine::ScriptedInput finger(app.System<Engine::Input>());
    finger.Down(1, from).Wait(0.1f).Move(1, from + Engine::Vector2(20, 0)).Wait(0.1f);
    finger.Move(1, from + Engine::Vector2(60, 0)).Wait(0.5f).Finish();
    // The stick has to sit where the finger first went down, not at the 60 pixels it was dragged
    // to afterwards. The drag to the right has meanwhile led the player from -5 past -4.
    EXPECT_LT(Engine::Vector2::Distance(place(), from), 1);
    EXPECT_GT(Player().transform().Position().x, -4);
    finger.Up(1).Finish();
    app.RunFrame();
    EXPECT_LT(Engine::Vector2::Distance(place(), home), 0.1f);
  }
  // The second place touched is the very point on the pad that the next test taps to pay, so a
  // drag from there must not count as a tap.
  EXPECT_EQ(bank->Get(bank->softCurrency), coins);
}

// The stick comes under the finger as soon as that moves, and the pad goes by below it.
TEST_F(CatchLoopTest, AThumbThatTremblesTapsAPadAndOneThatWalksAwayDoesNot) {
  // Tells whether a touch on the pad that moves up to 12 pixels and then lasts for the given time
  // costs coins.
  const auto takesCoins = [&](float seconds) {
    // Topped up in each call, so that an empty purse cannot be the reason why nothing is taken.
    bank->Add(Cost{bank->softCurrency, 500});
    Player().OnSpawn({-5, 0, 0});
    Pass(1);
    const IdleNum coins = bank->Get(bank->softCurrency);
    const Engine::Vector2 pad = Engine::Camera::Main()->WorldToScreen({-7.1f, 1.4f, 0}).XY();
    Engine::ScriptedInput finger(app.System<Engine::Input>());
    finger.Down(1, pad);
    for (const float moved : {4, 9, 12}) finger.Move(1, pad + Engine::Vector2(moved, 0));
    finger.Wait(seconds).Up(1).Finish();
    Pass(2);
    return bank->Get(bank->softCurrency) < coins;
  };
  // Over four seconds those 12 pixels steer the player away, and nothing is paid on release. After
  // 0.05 seconds the same movement is taken for a trembling tap.
  EXPECT_FALSE(takesCoins(4));
  EXPECT_TRUE(takesCoins(0.05f));
}

TEST_F(CatchLoopTest, ACameraShowsAPlaceOnlyOnce) {
  Engine::SceneObject& far = app.scenes.Active().Create("far");
  far.transform.SetPosition({8, 5, 0});
  // Makes a new trigger where the player stands and returns the state together with whether the
  // camera has gone past x = 7, towards the object at x = 8. Since each call makes its own object,
  // the guid is what the two triggers have in common.
  const auto enter = [&] {
    Engine::SceneObject& object = app.scenes.Active().Create("trigger");
    object.AddComponent<Engine::CircleCollider2D>().SetTrigger(true);
    object.AddComponentWith<CameraTrigger>([&](CameraTrigger& trigger) {
      trigger.guid = "view";
      trigger.targetTransform = &far;
    });
    Pass(1.5f);
    const auto* camera = app.scenes.FindFirst<Engine::CameraBrain>();
    return std::pair(CatchFSM::currentState(), camera->GetTransform().Position().x > 7);
  };
  EXPECT_EQ(enter(), std::pair(CatchState::CameraMove, true));
  // The camera comes back and the state returns to Hub without any input.
  Pass(3);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  // The same guid has been shown before, so neither the state nor the camera changes.
  EXPECT_EQ(enter(), std::pair(CatchState::Hub, false));
}

}  // namespace
}  // namespace Kelbo
