/*
 * Builds components by hand in a running game, sets their fields as scene data would, and watches
 * what they do to state, camera, player and pictures. Others are found already standing in the
 * world: building slots, the cheat menu, the game summary. Input goes through a walker that taps
 * and walks in the same game, so buttons and zones are tried by real touches. The cheat flag is
 * shared by all tests, and a change of world replaces the objects of the scene, so references into
 * it must be fetched again afterwards.
 */
#include <gmock/gmock.h>

#include <set>

#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/GameSummary.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/SuckHandler.h"
#include "Catch/Cheats/CheatMenu.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Interface/Build.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "tests/Catch/Walker.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using Engine::Vector2;
using testing::ElementsAre;

// What a designer can put into a world or on a screen, placed in the running game.
struct PlacedPiecesTest : testing::Test, WorldGame {
  // Holds on to the game it is given; WorldGame is a base and therefore complete before this
  // member is made.
  Walker walker{*this};

  // The flag is static and outlives the fixture; left on, it would show cheats to the tests that
  // follow.
  ~PlacedPiecesTest() override { CheatMenu::cheatsEnabled = false; }
  SceneObject& Create(const char* name) { return app.scenes.Active().Create(name); }
  // A trigger, so the player can walk into it instead of being stopped at its edge. The caller
  // adds what the zone is to do.
  SceneObject& CreateZone(const Vector2& place) {
    SceneObject& zone = Create("Zone");
    zone.transform.SetPosition(Engine::Vector3(place));
    zone.AddComponent<Engine::CircleCollider2D>().SetTrigger(true);
    return zone;
  }
  // Compared in the plane, with room for a camera that has not quite settled.
  static bool IsLookingAt(const Engine::Vector3& place) {
    return Vector2::Distance(Engine::Camera::Main()->GetTransform().Position().XY(), place.XY()) < 2.5f;
  }
  // Matches by the building asset, which stays the same across worlds while the slot that carries
  // it is made anew.
  CatchBuildingSlot& SlotOf(const std::shared_ptr<Building>& building) {
    for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>(true))
      if (slot->building == building) return *slot;
    throw Engine::Error("It stands nowhere.");
  }
};

TEST_F(PlacedPiecesTest, AButtonLeadsToAStateOfWhichAHandlerTellsWhileItIsEnabled) {
  const Engine::Ui screen = Engine::Ui::Screen(app.scenes.Active(), "Screen", 200);
  auto& changer = screen.Get<CatchStateChanger>();
  changer.state = CatchState::Settings;
  screen.AddButton("There", [&] { changer.ChangeState(); });
  std::string told;
  auto& handler = screen.Get<CatchStateHandler>();
  handler.state = CatchState::Settings;
  handler.onChangeState.Add([&] { told += '+'; });
  handler.onExitState.Add([&] { told += '-'; });
  app.RunFrames(2);

  walker.Tap("There");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Settings);
  CatchFSM::ChangeState(CatchState::Hub);
  CatchFSM::ChangeState(CatchState::PlayerSkills);
  CatchFSM::ChangeState(CatchState::Hub);
  // One plus for entering Settings and one minus for leaving it; the trip to PlayerSkills and back
  // leaves no trace.
  EXPECT_EQ(told, "+-");

  // Disabled on entering, so there is no plus, and enabling it inside the state does not make up
  // for it. The exit is heard again, which gives the second minus.
  handler.SetEnabled(false);
  walker.Tap("There");
  handler.SetEnabled(true);
  EXPECT_EQ(told, "+-");
  CatchFSM::ChangeState(CatchState::Hub);
  EXPECT_EQ(told, "+--");
}

// In both worlds, through all that a player would do in two hours.
TEST_F(PlacedPiecesTest, WhoeverHasCheatsDoesAllQuestsAtOnce) {
  // Returns false if the button is missing, otherwise whether no quest is left after 100 frames in
  // Hub. The button may lie outside the view, hence the scrolling before the tap.
  const auto through = [&] {
    CatchFSM::ChangeState(CatchState::Settings);
    app.RunFrames(2);
    if (!Find("Do all quests")) return false;
    ScrollTo("Do all quests");
    walker.Tap("Do all quests");
    CatchFSM::ChangeState(CatchState::Hub);
    app.RunFrames(100);
    return CatchQuestManager::Instance()->currentQuest() == nullptr;
  };
  EXPECT_FALSE(through()) << "players have none";
  CheatMenu::cheatsEnabled = true;
  // World 1 has to count as reached before the loop travels there.
  SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = 1;
  for (const int world : {1, 0}) {
    app.scenes.FindFirst<CatchWorldLoader>()->ChangeWorld(world);
    app.RunFrames(5);
    EXPECT_TRUE(through()) << world;
  }
}

TEST_F(PlacedPiecesTest, AZoneShowsAPlaceWhileThePlayerStandsInIt) {
  SceneObject &far = Create("Far"), &sign = Create("Sign");
  far.transform.SetPosition({9, 0, 0});
  sign.SetActive(false);
  const Vector2 inside(0, -1.5f), outside;
  auto& zone = CreateZone(inside).AddComponent<CameraZone>();
  zone.targetTransform = &far;
  zone.setActiveOnEnter = {&sign};
  // Walks to the place, lets the camera settle for 1.5 seconds and returns state and view
  // together, so that each step below checks both.
  const auto go = [&](const Vector2& place) {
    walker.WalkTo(place, 0.3f);
    Pass(1.5f);
    // Who can walk on meanwhile stays in the picture, too.
    const bool isShown = Engine::Camera::Main()->GetTransform().Position().x > 3;
    return std::pair(CatchFSM::currentState(), isShown);
  };
  EXPECT_EQ(go(outside), std::pair(CatchState::Hub, false));
  EXPECT_FALSE(sign.IsActive());
  EXPECT_EQ(go(inside), std::pair(CatchState::Hub, true));
  EXPECT_TRUE(sign.IsActive());
  zone.exitState = CatchState::Settings;
  EXPECT_EQ(go(outside), std::pair(CatchState::Settings, false));
  CatchFSM::ChangeState(CatchState::Hub);
  app.RunFrames(2);

  // Without the way out, leaving the zone neither frees the view nor leads to exitState, which is
  // still Settings.
  zone.canExit = false;
  go(inside);
  EXPECT_EQ(go(outside), std::pair(CatchState::Hub, true));

  zone.targetState = CatchState::PlayerSkills;
  zone.dialogue = std::make_shared<DialogueData>();
  zone.dialogue->entries = {{"", "", "Look!"}};
  // While the dialogue runs, the state is CameraMove; targetState comes only after the words have
  // been tapped away.
  EXPECT_EQ(go(inside), std::pair(CatchState::CameraMove, true));
  walker.Tap("Look!");
  Pass(1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::PlayerSkills);
}

TEST_F(PlacedPiecesTest, AThornHurtsOnlyThePlayerAndOnlyOnce) {
  Pass(7);  // nothing hurts who has just come
  const float health = Player().currHP();
  // A Ref and not a plain reference, since the thorn destroys itself when it strikes and the test
  // has to ask whether it still exists.
  const Engine::Ref<SceneObject> thorn = &CreateZone({0, -2});
  thorn->AddComponent<CatchDamager>().damage = 3;
  SceneObject& stone = Create("Stone");
  stone.transform.SetPosition({0, -2, 0});
  // A body of its own, so that the stone really touches the trigger; the thorn must survive this
  // and be there for the player.
  stone.AddComponent<Engine::RigidBody2D>();
  stone.AddComponent<Engine::CircleCollider2D>();
  app.RunFrames(5);
  stone.Destroy();
  ASSERT_TRUE(thorn);
  // Stops pushing as soon as the thorn is gone.
  walker.Push([&] { return thorn ? Vector2(0, -1) : Vector2(); }, 3);
  EXPECT_FALSE(thorn);
  EXPECT_NEAR(Player().currHP(), health - 3, 0.5f);
}

TEST_F(PlacedPiecesTest, PicturesFlowStayUprightAndKnowTheirTiles) {
  // Kept here as the shared original: the scrolling must move a copy of its own, or all that is
  // drawn with this water would flow along. Half a unit per second gives 0.5 after one second.
  const auto water = std::make_shared<Engine::Material>();
  SceneObject &wheel = Create("Wheel"), &picture = wheel.AddChild("Picture");
  auto& renderer = picture.AddComponent<Engine::SpriteRenderer>();
  renderer.material = water;
  picture.AddComponent<HorzSpriteScroll>().speed = 0.5f;
  picture.AddComponent<Billboard>().fixedZRot = 10;
  picture.AddComponentWith<SuckAnim>([](SuckAnim& made) { made.texCount = {4, 2}; });
  wheel.transform.SetEuler({20, 30, 70});
  Pass(1);
  EXPECT_NEAR(renderer.material->textureOffset.x, 0.5f, 0.02f);
  EXPECT_EQ(water->textureOffset.x, 0) << "others share it";
  // Only the turn about z is held at 10, in the world and not relative to the wheel; 20 and 30
  // still come from the parent.
  EXPECT_LT(Engine::Vector3::Distance(picture.transform.Euler(), {20, 30, 10}), 0.01f);
  EXPECT_THAT(renderer.overrides.Find("_TexCount"), testing::Pointee(Engine::Vector4(4, 2, 0, 0)));
}

TEST_F(PlacedPiecesTest, AnimationsStartAnywhereAndKeepTheirOwnPace) {
  const auto controller = std::make_shared<Engine::AnimationController>();
  controller->Add(
      Engine::AnimationController::State{"Sway", std::make_shared<Engine::Clip>(1.0f, true), 1, ""});
  // Sets the fields while the component is being added, so the start time is already in place when
  // it is first used.
  const auto plant = [&](const std::function<void(AnimatorControl&)>& set) -> Engine::StateMachine& {
    auto& machine = Create("Plant").AddComponent<Engine::StateMachine>(controller);
    machine.Object().AddComponentWith<AnimatorControl>(set);
    return machine;
  };
  // A set drops equal values, so five entries mean five different starts, all between 0.4 and 0.6.
  std::set<float> starts;
  for (int i = 0; i < 5; ++i)
    starts.insert(
        plant([](auto& made) { made.minStartTime = 0.4f, made.maxStartTime = 0.6f; }).NormalizedTime());
  EXPECT_EQ(starts.size(), 5u);
  EXPECT_THAT(starts, testing::Each(testing::FloatNear(0.5f, 0.1f)));

  // The clip lasts one second. Unset, the speed is taken once, and the later 0 is ignored: 0.5 * 1
  // s = 0.5. Set, the 0 takes hold after half a second: 0.5 * 0.5 s = 0.25. Switching the object
  // off then resets the time unless isPersistent is on.
  for (const bool isSet : {false, true}) {
    Engine::StateMachine& machine = plant([&](auto& made) {
      made.randomiseTime = false;
      made.animationSpeed = 0.5f;
      made.doUpdate = made.isPersistent = isSet;
    });
    Pass(0.5f);
    machine.Object().Require<AnimatorControl>().animationSpeed = 0;
    Pass(0.5f);
    EXPECT_NEAR(machine.NormalizedTime(), isSet ? 0.25f : 0.5f, 0.02f);
    machine.Object().SetActive(false);
    EXPECT_EQ(machine.NormalizedTime() > 0, isSet);
  }
}

TEST_F(PlacedPiecesTest, ThePreviewShowsTheBridgeThatIsMarkedForTheLastArea) {
  const auto woods = app.assets.Get<AreaData>("woods");
  const auto unlocks = StateOf<AreaUnlocks>();
  EXPECT_FALSE(unlocks->lastUnlocked);
  ReachTheWoods();
  app.RunFrames(5);
  walker.ReturnToHub();
  EXPECT_EQ(unlocks->lastUnlocked, woods);
  unlocks->suppressUnlock = true;
  Pass(1);
  EXPECT_FALSE(unlocks->suppressUnlock);

  // Collects over all frames whether the view came near the bridge, since it is there only for a
  // while. The preview must end in Hub by itself within 300 frames, with the view back on the
  // player.
  const auto isShown = [&](const std::shared_ptr<Bridge>& bridge) {
    bool wasSeen = false;
    CatchFSM::ChangeState(CatchState::AreaUnlockPreview);
    for (int i = 0; i < 300 && CatchFSM::currentState() != CatchState::Hub; ++i) {
      app.RunFrame();
      wasSeen |= IsLookingAt(SlotOf(bridge).GetTransform().Position());
    }
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
    EXPECT_TRUE(IsLookingAt(Player().transform().Position()));
    return wasSeen;
  };
  const auto bridge = app.assets.Get<Bridge>("woods"), other = app.assets.Get<Bridge>("shore");
  EXPECT_FALSE(isShown(bridge));
  // Marked, but not the bridge of the area unlocked last, so the preview still passes it by. The
  // woods qualify on both counts once they are marked.
  other->showCameraPreview = true;
  EXPECT_FALSE(isShown(other));
  bridge->showCameraPreview = true;
  EXPECT_TRUE(isShown(bridge));

  unlocks->Reload();
  EXPECT_FALSE(unlocks->lastUnlocked);
}

TEST_F(PlacedPiecesTest, ASkippedLevelOfAMachineCountsAsWonAndCostsNothing) {
  // A change of worlds brings a new one.
  const auto open = [this]() -> CatchBuildingSlot& {
    CatchBuildingSlot& slot = SlotOf(app.assets.Get<Machine>("gardens"));
    slot.buildingSave()->Edit()->constructed = true;
    slot.buildingSave()->ForceConstruct();
    slot.Load();
    StateOf<CurrentBuilding>()->data = slot.building;
    StateOf<CurrentBuilding>()->slot = &slot;
    CatchFSM::ChangeState(CatchState::GameSummary);
    app.RunFrames(2);
    return slot;
  };
  open();
  EXPECT_FALSE(Find("Skip level")) << "for players there is no such thing";
  CatchFSM::ChangeState(CatchState::Hub);
  CheatMenu::cheatsEnabled = true;
  // Loads the world again with the cheats switched on, so that what is built with it sees the
  // flag. The slot from the first call is not used after this.
  app.scenes.FindFirst<CatchWorldLoader>()->ChangeWorld(0);
  app.RunFrames(5);
  const CatchBuildingSlot& slot = open();
  const IdleNum coins = bank->Get(bank->softCurrency), gems = bank->Get(bank->hardCurrency);
  auto& panel = *app.scenes.FindFirst<GameSummary>();
  ScrollTo("Skip level");
  app.RunFrames(30);
  walker.Tap("Skip level");
  app.RunFrames(2);
  EXPECT_EQ(app.scenes.Active().Path(), Scenes::Catch);
  // The node counts from 0 and the label from 1, so one level won is node 1 and shows as 2. Gems
  // are gained, coins stay as they were, and the scene was never left.
  EXPECT_EQ(slot.buildingSave()->node, 1);
  EXPECT_EQ(panel.selectedLevelText->Text(), "2");
  EXPECT_GT(bank->Get(bank->hardCurrency), gems);
  EXPECT_EQ(bank->Get(bank->softCurrency), coins);
}

TEST_F(PlacedPiecesTest, ABuffCanBeLengthened) {
  auto& buffs = *PlayerBuffHandler::Instance();
  // Without a running buff the time goes nowhere: it neither starts one nor is saved up for the
  // next.
  buffs.AddTime(100);
  EXPECT_FALSE(buffs.isBuffActive());
  buffs.ActivateBuff(app.assets.Get<BuffWheelConfig>()->buffs[0]);
  const double duration = buffs.timeRemaining();
  buffs.AddTime(30);
  EXPECT_NEAR(buffs.timeRemaining(), duration + 30, 0.01);
}

TEST_F(PlacedPiecesTest, ALevelBarFillsBeforeItsNumberGrows) {
  StateOf<LevelManager>()->ForceLevel(2);
  const Engine::Ui row = Engine::Ui::Screen(app.scenes.Active(), "Screen").AddRow();
  int ended = 0;
  // The fields are handed over before the component starts, which then sets the fill from 0.7 back
  // to 0.
  auto& bar = row.Object().AddComponentWith<LevelBarAnim>([&](auto& made) {
    made.xpFill = &row.AddProgress(0.7f);
    made.icon = &row.AddIcon("star").Object();
    made.xpCount = &row.AddText("");
    made.onAnimationCompleted.Add([&] { ++ended; });
  });
  EXPECT_EQ(bar.xpFill->fillAmount, 0);
  std::vector<std::string> numbers;
  float largest = 0;
  for (int i = 0; i < 150; ++i) {
    app.RunFrame();
    largest = std::max(largest, bar.icon->transform.LocalScale().x);
    const std::string& number = bar.xpCount->Text();
    // Keeps changes alone, so each number is noted once, in the frame in which it appears; the bar
    // must be full in that very frame.
    if (number.empty() || (!numbers.empty() && numbers.back() == number)) continue;
    numbers.push_back(number);
    EXPECT_EQ(bar.xpFill->fillAmount, 1);
  }
  EXPECT_THAT(numbers, ElementsAre("1", "2"));
  EXPECT_NEAR(largest, bar.iconScaleAmount, 0.02f);
  EXPECT_EQ(ended, 1);
  // Hiding clears the number, so a bar shown again does not begin with the old level.
  row.Hidden();
  EXPECT_EQ(bar.xpCount->Text(), "");

  auto& levels = row.Get<LevelToLevel>();
  levels.levelIcons = {&row.AddImage(nullptr, {20, 20}), &row.AddImage(nullptr, {20, 20})};
  levels.OverrideLevelIcons(bank->hardCurrency->icon);
  for (const auto& icon : levels.levelIcons) EXPECT_EQ(icon->sprite, bank->hardCurrency->icon);
}

}  // namespace
}  // namespace Kelbo
