/*
 * Plays the beginning of the game as a new player would, from an empty save folder through the
 * first fight and the landing to the first upgrade. The helpers wait for conditions, tap through
 * dialogues and chase creatures; the one long test strings them together and checks the screen
 * layout at each station. Each station relies on the state the one before has left, so the steps
 * cannot be reordered. Frame counts between them are tuned to the running sequences, and a change
 * in their timing can move a check to another moment.
 */
#include <gmock/gmock.h>

#include "Catch/Buildings/Generator.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Onboarding/InitialTutorialSequence.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/Ship/CatchBase.h"
#include "tests/Catch/Walker.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using testing::IsEmpty;

// Counts 60 frames to a second, so 20 seconds are at most 1200 frames. The condition is asked
// before each frame and once more at the end, so success in the last frame counts, and nothing
// runs if it already holds.
bool RunUntil(FullGame& game, int seconds, const std::function<bool()>& isReached) {
  for (int i = 0; i < seconds * 60 && !isReached(); ++i) game.app.RunFrame();
  return isReached();
}

// Reads the saved progress and not the screen: finished means that the guid named in InitialSave
// is in the list.
bool HasFinishedTutorial(const FullGame& game) {
  const auto& completed = SaveLoadController::Get<PlayerMetaData>()->completedTutorials;
  return testing::Value(completed,
                        testing::Contains(game.app.assets.Get<InitialSave>()->initialTutorialGuid));
}

// Waits up to 20 seconds for the words to begin, then taps them away. The assertion leaves this
// helper but not the calling test, which goes on after a failure.
void HearDialogue(Walker& walker) {
  const auto speaks = [] { return DialogueController::Instance()->isRunning(); };
  ASSERT_TRUE(RunUntil(walker.game, 20, speaks));
  for (int i = 0; i < 20 && speaks(); ++i) {
    walker.game.app.RunFrames(30);
    // Asked again, because the dialogue may have ended during the 30 frames, and then there is no
    // speech to tap.
    if (speaks()) walker.Tap("Speech");
  }
}

// Chases the nearest creature, chosen anew for each of up to 30 attempts, until something is in
// the cargo.
void CatchSomething(Walker& walker) {
  for (int attempt = 0; attempt < 30 && walker.Player().currentCargo().IsEmpty(); ++attempt) {
    Engine::Ref<EnemyController> prey;
    for (auto* creature : walker.game.app.scenes.FindAll<EnemyController>())
      if (!prey || walker.Player().GetDistance(*creature) < walker.Player().GetDistance(*prey))
        prey = creature;
    // The prey can vanish on the way, which empties the Ref; the walker's own place is then the
    // target, so the walk ends instead of following a dead object.
    walker.WalkTo([&] { return prey ? prey->transform().Position().XY() : walker.Place(); }, 1.2f, 3);
    walker.game.app.RunFrames(10);
  }
  EXPECT_FALSE(walker.Player().currentCargo().IsEmpty());
}

// From an empty folder to the hub, by touches alone.
TEST(OnboardingTest, ANewPlayerIsThrownIntoTheFirstWorldAndLearnsToPlay) {
  // Declared before the game and so destroyed after it, since a listener of the game writes to it
  // by reference.
  int hubExits = 0;
  Engine::TemporaryFolder folder;
  FullGame game(folder.path);
  Walker walker(game);
  game.app.scenes.Load(0);
  ASSERT_TRUE(RunUntil(game, 5, [&] { return game.app.scenes.Active().Path() == Scenes::CatchOnboarding; }));
  game.app.RunFrames(150);
  EXPECT_THAT(ScreenCheck(game.app, "onboarding-fight").InAllShapes(), IsEmpty());
  EXPECT_EQ(CountUncontrolledSounds(game), 0);
  walker.Push([] { return Vector2(1, 0.2f); }, 2);
  game.app.RunFrames(60);
  EXPECT_THAT(ScreenCheck(game.app, "onboarding-strike").InAllShapes(), IsEmpty());
  ASSERT_TRUE(RunUntil(game, 20, [] { return CatchFSM::currentState() == CatchState::InitialTutorial; }));
  // Counts departures from Hub that lead to InitialTutorial. It is tied to the bank, and has to go
  // on counting across the change to the main scene, where the total is checked.
  CatchFSM::onExitState().Add(*game.bank, [&](CatchState state) {
    hubExits += state == CatchState::Hub && CatchFSM::currentState() == CatchState::InitialTutorial;
  });
  // These pass soon.
  const auto lookAt = [&](const char* moment) {
    for (const Engine::Vector2Int& size : {Engine::Vector2Int(390, 844), {667, 375}, {1280, 720}})
      EXPECT_THAT(ScreenCheck(game.app, moment).In(size), IsEmpty());
  };
  // Counted from the start of the tutorial state: the first look is after 62 frames, the second
  // after 182 in all.
  game.app.RunFrames(62);
  lookAt("onboarding-thrown");
  game.app.RunFrames(120);
  lookAt("onboarding-farewell");
  ASSERT_TRUE(RunUntil(game, 20, [&] { return game.app.scenes.Active().Path() == Scenes::Catch; }));

  game.app.RunFrames(30);
  EXPECT_EQ(hubExits, 1) << "what belongs to the hub is told to hide";
  EXPECT_FALSE(walker.Player().character->IsActive());
  lookAt("landing-darkness");
  EXPECT_EQ(CountUncontrolledSounds(game), 0);
  // Belongs to the scene loaded just before, so it can be looked up no sooner.
  const auto& landing = *game.app.scenes.FindFirst<InitialTutorialSequence>();
  ASSERT_TRUE(RunUntil(game, 5, [&] { return landing.inWorldFireball->IsActive(); }));
  game.app.RunFrames(30);
  EXPECT_THAT(ScreenCheck(game.app, "landing-fire").In({390, 844}), IsEmpty());
  ASSERT_TRUE(RunUntil(game, 5, [&] { return landing.landingExplosion->IsActive(); }));
  game.app.RunFrames(8);
  EXPECT_THAT(ScreenCheck(game.app, "landing-burst").In({390, 844}), IsEmpty());
  HearDialogue(walker);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_TRUE(walker.Player().character->IsActive());
  game.app.RunFrames(10);
  EXPECT_THAT(ScreenCheck(game.app, "tutorial-walk").InAllShapes(), IsEmpty());
  EXPECT_TRUE(game.Find("Stick sign"));

  // The same pad is asked twice: hidden during the tutorial, and visible again once it is
  // finished.
  const auto& pad = *QuestPlaces::PadOf(QuestPlaces::FindSlot(*game.app.assets.Get<Generator>("sawmill")));
  EXPECT_FALSE(pad.IsActive()) << "nobody pays without knowing it";
  walker.Push([] { return Vector2(-1, -0.3f); }, 1);
  game.app.RunFrames(10);
  EXPECT_THAT(ScreenCheck(game.app, "tutorial-catch").InAllShapes(), IsEmpty());
  CatchSomething(walker);
  EXPECT_THAT(ScreenCheck(game.app, "tutorial-ship").InAllShapes(), IsEmpty());
  EXPECT_FALSE(HasFinishedTutorial(game));
  const Vector2 ship = game.app.scenes.FindFirst<CatchBase>()->respawnLocation().XY();
  walker.WalkTo(ship);
  walker.WalkTo(ship + Vector2(0, 2), 1.2f);
  game.app.RunFrames(20);
  EXPECT_THAT(ScreenCheck(game.app, "tutorial-paid").InAllShapes(), IsEmpty());
  // Tapped too early on purpose: while the captain's words stand, the button must do nothing.
  // After they are tapped away, the same button finishes the tutorial and opens PlayerSkills.
  walker.Tap("Get stronger");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub) << "first the words are read";
  walker.Tap("Captain right");
  game.app.RunFrames(20);
  EXPECT_THAT(ScreenCheck(game.app, "tutorial-upgrade").InAllShapes(), IsEmpty());
  EXPECT_FALSE(game.Find("Card")) << "one thing after the other";
  walker.Tap("Get stronger");
  EXPECT_TRUE(HasFinishedTutorial(game));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::PlayerSkills);
  game.app.RunFrames(3);
  EXPECT_TRUE(pad.IsActive());
  // The quest card is not expected over the skills, so the test returns to Hub before it looks for
  // it.
  CatchFSM::ChangeState(CatchState::Hub);
  game.app.RunFrames(3);
  EXPECT_TRUE(game.Find("Card")) << "the quests";
  EXPECT_FALSE(game.Find("Captain right"));
}

}  // namespace
}  // namespace Kelbo
