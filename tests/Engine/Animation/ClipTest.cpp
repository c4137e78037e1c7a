#include <gmock/gmock.h>

#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

using testing::ElementsAre;

struct Hook : Component {
  float fireTime = 0;
  std::string sprite;
  void SetTint(const Color& tint) { _tint = tint; }
  const Color& Tint() const { return _tint; }

 private:
  Color _tint;
};

class ClipTest : public testing::Test {
 protected:
  ClipTest() {
    object.AddChild("Arm").AddChild("Hand");
    object.AddChild("Leg");
  }
  float HeightOf(const char* child) const { return object.FindChild(child)->transform.LocalPosition().y; }
  // Long frames are cut short by the clock.
  void Run(float seconds) { app.RunFrames(int(seconds * 8), 0.125f); }

  // Holds all parts at a height.
  static std::shared_ptr<Clip> Pose(float height, float seconds = 1, bool loops = true) {
    auto clip = std::make_shared<Clip>(seconds, loops);
    for (const char* part : {"Arm", "Arm/Hand", "Leg"}) clip->Position(part, {{0, {0, height, 0}}});
    return clip;
  }

  App app;
  SceneObject& object = app.scenes.Active().Create("figure");
  Hook& hook = object.AddComponent<Hook>();
  std::vector<std::string> journal;
};

TEST_F(ClipTest, MovesFieldsAndCallsEventsInEachLoop) {
  auto clip = std::make_shared<Clip>(1.0f, true);
  clip->Field("", &Hook::fireTime, {{0, 0}, {1, 8}}, Ease::Linear)
      .Value("", &Hook::Tint, &Hook::SetTint, {{0, Color::Black}, {1, Color::White}}, Ease::Linear)
      .Steps("", &Hook::sprite, {{0, "left"}, {0.5f, "right"}})
      .Rotation("Arm", {{0, {0, 0, 0}}, {1, {0, 0, 720}}}, Ease::Linear)
      .At(0.5f, [this](SceneObject& on) { journal.push_back(on.name + " middle"); })
      .At(0, [this](SceneObject&) { journal.push_back("start"); });
  ClipPlayer& player = object.AddComponent<ClipPlayer>();
  player.Play(clip);
  Run(0.375f);
  EXPECT_FLOAT_EQ(hook.fireTime, 3);
  EXPECT_FLOAT_EQ(hook.Tint().g, 0.375f);
  EXPECT_EQ(hook.sprite, "left");
  EXPECT_NEAR(object.FindChild("Arm")->transform.LocalEuler().z, 270, 0.01f);
  EXPECT_THAT(journal, ElementsAre("start"));
  Run(0.125f);
  EXPECT_EQ(hook.sprite, "right");
  Run(1.125f);
  EXPECT_FLOAT_EQ(hook.fireTime, 5);
  EXPECT_THAT(journal, ElementsAre("start", "figure middle", "start", "figure middle"));
}

TEST_F(ClipTest, AMaskedLayerMovesOnlyItsPartAndFadesAway) {
  ClipPlayer& player = object.AddComponent<ClipPlayer>();
  player.Mixer().SetMask(1, std::make_shared<ClipMask>(std::vector<std::string>{"Arm"}));
  player.Play(Pose(1));
  auto shot = player.Play(Pose(5, 0.5f, false), 1, 0);
  shot->onEnd = [&] {
    journal.push_back("end");
    player.Mixer().FadeLayer(1, 0, 0.25f);
  };
  Run(0.375f);
  EXPECT_FLOAT_EQ(HeightOf("Arm/Hand"), 5);
  EXPECT_FLOAT_EQ(HeightOf("Leg"), 1);
  EXPECT_FALSE(shot->IsStopped());
  Run(0.125f);
  EXPECT_THAT(journal, ElementsAre("end"));
  EXPECT_TRUE(shot->IsStopped());
  EXPECT_FLOAT_EQ(HeightOf("Arm"), 5);
  Run(0.125f);
  EXPECT_FLOAT_EQ(HeightOf("Arm"), 3);
  Run(0.125f);
  EXPECT_FLOAT_EQ(HeightOf("Arm"), 1);

  // Played again, it is the same state at the time where it was.
  EXPECT_EQ(player.Play(shot->GetClip(), 1), shot);
  EXPECT_FLOAT_EQ(shot->NormalizedTime(), 1);
}

TEST_F(ClipTest, ClipsOfOneLayerFadeIntoEachOther) {
  ClipPlayer& player = object.AddComponent<ClipPlayer>();
  const auto low = Pose(1), high = Pose(3);
  player.Play(low);
  Run(0.125f);
  EXPECT_FLOAT_EQ(HeightOf("Leg"), 1);
  player.Play(high, 0, 0.5f);
  Run(0.25f);
  EXPECT_FLOAT_EQ(HeightOf("Leg"), 2);
  player.Play(low, 0, 0.5f);
  Run(0.125f);
  EXPECT_FLOAT_EQ(HeightOf("Leg"), 1.5f);
  // What nothing moves any more goes back.
  player.Mixer().StopLayer(0, 0);
  Run(0.125f);
  EXPECT_FLOAT_EQ(HeightOf("Leg"), 0);
}

TEST_F(ClipTest, AClipMayDestroyWhatItPlaysOn) {
  auto clip = std::make_shared<Clip>(1.0f);
  clip->At(0, [](SceneObject& on) { on.DestroyNow(); }).At(0, [this](SceneObject&) {
    journal.push_back("late");
  });
  object.AddComponent<ClipPlayer>().Play(clip);
  Run(0.5f);
  EXPECT_TRUE(journal.empty());
}

class StateMachineTest : public ClipTest {
 protected:
  StateMachineTest() {
    auto fire = std::make_shared<Clip>(1.0f);
    fire->Field("", &Hook::fireTime, {{0, 0}, {1, 1}}, Ease::Linear);
    auto back = std::make_shared<Clip>(0.5f);
    back->Field("", &Hook::fireTime, {{0, 1}, {0.5f, 0}}, Ease::Linear);
    controller->Add({.name = "Fire", .clip = fire, .speedParameter = "haste"})
        .Add({.name = "Back", .clip = back})
        .Add({.name = "Rest"})
        .Add({.from = "Fire", .to = "Back", .when = {AnimationCondition::Triggered("Break")}, .fade = 0})
        .Add({.from = "Back", .to = "Rest", .atEnd = true})
        .Add({.to = "Fire", .when = {AnimationCondition::Is("again")}, .fade = 0});
  }
  std::shared_ptr<AnimationController> controller = std::make_shared<AnimationController>();
};

TEST_F(StateMachineTest, ATriggerCountsOnceHoweverOftenItWasSet) {
  StateMachine& machine = object.AddComponent<StateMachine>(controller);
  machine.SetFloat("haste", 1);
  Run(0.5f);
  EXPECT_FLOAT_EQ(hook.fireTime, 0.5f);
  machine.SetTrigger("Break");
  machine.SetTrigger("Break");
  Run(0.125f);
  EXPECT_EQ(machine.CurrentState(), "Back");
  EXPECT_FLOAT_EQ(hook.fireTime, 0.75f);
  Run(0.5f);
  EXPECT_EQ(machine.CurrentState(), "Rest");
  machine.SetBool("again", true);
  Run(0.5f);
  // Neither does the trigger act twice, nor does the lasting bool restart the state.
  EXPECT_EQ(machine.CurrentState(), "Fire");
  EXPECT_FLOAT_EQ(hook.fireTime, 0.5f);
}

TEST_F(StateMachineTest, KeepsItsStateWhileDisabledOnlyIfAsked) {
  for (bool keeps : {false, true}) {
    StateMachine& machine = object.AddComponent<StateMachine>(controller);
    machine.keepsStateWhenDisabled = keeps;
    machine.SetFloat("haste", 1);
    Run(0.5f);
    object.SetActive(false);
    Run(0.5f);
    EXPECT_FLOAT_EQ(hook.fireTime, keeps ? 0.5f : 0);
    object.SetActive(true);
    Run(0.125f);
    EXPECT_FLOAT_EQ(hook.fireTime, keeps ? 0.625f : 0.125f);
    machine.DestroyNow();
  }
}

TEST_F(StateMachineTest, AnotherControllerStartsAnew) {
  StateMachine& machine = object.AddComponent<StateMachine>(controller);
  machine.SetFloat("haste", 1);
  machine.SetTrigger("Break");
  Run(0.125f);
  machine.SetController(controller);
  EXPECT_EQ(machine.CurrentState(), "Back");
  auto other = std::make_shared<AnimationController>();
  other->Add({.name = "Idle", .clip = Pose(2)});
  machine.SetController(other);
  EXPECT_EQ(machine.CurrentState(), "Idle");
  EXPECT_EQ(machine.GetFloat("haste"), 0);
  Run(0.125f);
  EXPECT_EQ(hook.fireTime, 0);
  EXPECT_FLOAT_EQ(HeightOf("Leg"), 2);
  machine.Restart(0.5f);
  EXPECT_FLOAT_EQ(machine.NormalizedTime(), 0.5f);
  EXPECT_THROW(machine.Play("Back"), MissingKeyError);
}

}  // namespace
}  // namespace Engine
