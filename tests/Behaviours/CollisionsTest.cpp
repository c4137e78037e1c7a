/*
 * Checks which contacts InstanceCollisions reports while bodies are moved and frames run. The
 * phases are read from inside the hero's update: Ask puts a question into look, runs one frame in
 * which the hero answers it, and takes it out again. Each question therefore costs a frame and
 * moves the contacts one phase on, so the order of Ask, Move and Frame calls matters. SetUp moves
 * the coins away first, so that tests begin without contacts.
 */
#include "Content/InstancePropSlot.h"
#include "Runtime/LayerData.h"
#include "tests/Behaviours/BodiesGame.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Phase = InstanceCollisions::Phase;

class CollisionsTest : public BodiesGame {
 protected:
  void SetUp() override {
    // The handler calls whatever look holds at that moment, so a test changes the question by
    // assigning look and leaves the handler alone.
    behaviours.onUpdate["Hero"] = [this](Instance& instance, Game&) { look(instance); };
    Start();
    // All touch nothing.
    Move(Find("coin 1"), 30);
    Move(Find("coin 2"), 40);
    Frame();
    Frame();
  }
  // What the hero answers while the next frame runs.
  template <class Question>
  auto Ask(Question question) {
    // Value-initialised, so a frame in which the hero does not update gives an empty or false
    // answer.
    decltype(question(Touched("hero"))) answer{};
    look = [&](Instance& instance) { answer = question(*instance.GetProperty<InstanceCollisions>()); };
    Frame();
    // The question holds references to locals of this call, so it has to go before they do.
    look = [](Instance&) {};
    return answer;
  }
  // The text reads begun/lasting/ended: "coin 2 /coin 1 //" means that coin 2 has just arrived,
  // coin 1 is still there and nothing has left.
  std::string Contacts() {
    return Ask([](InstanceCollisions& own) {
      std::string all;
      for (Phase phase : {Phase::Enter, Phase::Stay, Phase::Exit}) {
        for (const Instance* other : own.GetCollided(phase)) all += other->Guid() + " ";
        all += "/";
      }
      return all;
    });
  }
  // SetUp runs frames before there is a question, and calling an empty std::function would throw.
  std::function<void(Instance&)> look = [](Instance&) {};
};

TEST_F(CollisionsTest, ContactsBeginLastAndEndInTheirFrames) {
  EXPECT_EQ(Contacts(), "///");
  Move(Find("coin 1"), 1.5f);
  EXPECT_EQ(Contacts(), "coin 1 ///");
  EXPECT_EQ(Contacts(), "/coin 1 //");
  Move(Find("coin 2"), 0.5f);
  EXPECT_EQ(Contacts(), "coin 2 /coin 1 //");
  Move(Find("coin 1"), 30);
  EXPECT_EQ(Contacts(), "/coin 2 /coin 1 /");
  GetStage().Destroy(Find("coin 2"));
  // This frame passes unasked, so the check is that a frame later no phase names the destroyed
  // coin.
  app.RunFrame();
  EXPECT_EQ(Contacts(), "///");
}

TEST_F(CollisionsTest, QuestionsAboutWhatItTouched) {
  coin->GetPropertyState<PropertyTags>()->ParametersValues().front()->SetValue(
      RuleValue::Create(Tags::Parse("gold,round")));
  Instance& gold = GetStage().CreateInstance(coin, {1.5f, 0, 0});
  gold.StartInstance(Controller().GetGame());
  Move(Find("gate in"), 0.5f);
  Ask([&](InstanceCollisions& own) {
    EXPECT_TRUE(own.HasCollided());
    EXPECT_TRUE(own.HasCollidedWithSolid());
    EXPECT_FALSE(own.HasCollidedWithTerrain());
    EXPECT_FALSE(own.CollidesWithPlayer());
    EXPECT_EQ(own.GetCollided(*coin), &gold);
    EXPECT_EQ(own.GetCollided(*hero), nullptr);
    EXPECT_EQ(own.GetCollided(*Tags::Parse("gold")), &gold);
    EXPECT_EQ(own.GetCollided(*Tags::Parse("gold"), Phase::Stay), nullptr);
    // Whoever has no tags is meant by what only excludes.
    EXPECT_EQ(own.GetCollided(*Tags::Parse("&!gold")), &Find("gate in"));
    EXPECT_THAT(own.GetCollided({coin.get()}), ElementsAre(&gold));
    EXPECT_THAT(own.GetCollidedInstanceByProperty<PropertyTagPortal>(), ElementsAre(&Find("gate in")));
    // Ask keeps the answer in a variable, so even a question made of checks has to return
    // something.
    return 0;
  });
  // The hero's centre is at x = 1 and its surface lies 0.45 away, so 1.4 is inside and 1.6
  // outside.
  EXPECT_TRUE(Find("hero").GetProperty<InstanceCollisions>()->IsOverlappingPoint({1.4f, 0, 0}));
  EXPECT_FALSE(Find("hero").GetProperty<InstanceCollisions>()->IsOverlappingPoint({1.6f, 0, 0}));
}

TEST_F(CollisionsTest, TheGroundIsNoInstance) {
  Engine::SceneObject& ground = app.scenes.Active().Create("Ground");
  ground.transform.SetPosition({1, -0.5f, 0});
  ground.AddComponent<Engine::BoxCollider>();
  auto touchesGround = [](InstanceCollisions& own) {
    EXPECT_THAT(own.GetCollided(), IsEmpty());
    // These two equalities hold with and without the ground: terrain counts as a contact and as
    // solid, but adds no instance to the list.
    EXPECT_EQ(own.HasCollided(), own.HasCollidedWithTerrain());
    EXPECT_EQ(own.HasCollidedWithSolid(), own.HasCollidedWithTerrain());
    return own.HasCollidedWithTerrain();
  };
  // Something of the scene that is not the level.
  EXPECT_FALSE(Ask(touchesGround));
  // Switched off for a frame so that the old contact ends. Switching it on again as terrain then
  // begins a new one, which is what the question reports.
  ground.SetActive(false);
  Frame();
  ground.SetLayer(LayerData::Terrain);
  ground.SetActive(true);
  EXPECT_TRUE(Ask(touchesGround));
  EXPECT_FALSE(Ask(touchesGround));
}

TEST_F(CollisionsTest, AParentLeavesItsChildrenTheirContacts) {
  Instance& rider = Find("gate in");
  rider.SetParent(&Find("hero"));
  Move(rider, 10);
  // Reloading makes the hero gather its colliders again, now with the rider below it. The rider's
  // collider must not become the hero's.
  Find("hero").ReloadInstance();
  Move(Find("coin 1"), 10.5f);
  std::vector<Instance*> touchedByRider;
  behaviours.onUpdate["Gate"] = [&](Instance& instance, Game&) {
    touchedByRider = instance.GetProperty<InstanceCollisions>()->GetCollided();
  };
  EXPECT_EQ(Contacts(), "///");
  EXPECT_THAT(touchedByRider, ElementsAre(&Find("coin 1")));
}

TEST_F(CollisionsTest, SettingsReachAllCollidersAlsoNewOnes) {
  InstanceCollisions& own = Touched("hero");
  auto& first = *Find("hero").Object().GetInChildren<Engine::Collider>();
  own.SetTrigger(true);
  EXPECT_TRUE(first.IsTrigger());
  own.SetTrigger(false);

  own.SetBouncinessFriction(1.5f, 2);
  Find("hero").SetInstanceEnabled(false);
  auto& second = Find("hero").Object().AddChild("New").AddComponent<Engine::SphereCollider>();
  // With the first collider gone, the contact at the end can come only from the new one.
  own.DestroyCollider(&first);
  Find("hero").ReloadInstance();
  EXPECT_FALSE(second.IsEnabled());
  // Bounciness is capped at 1, so 1.5 arrives as 1, while a friction of 2 is kept.
  EXPECT_EQ(second.Bounciness(), 1);
  EXPECT_EQ(second.Friction(), 2);
  Find("hero").SetInstanceEnabled(true);
  EXPECT_TRUE(second.IsEnabled());
  Move(Find("coin 1"), 1.5f);
  EXPECT_EQ(Contacts(), "coin 1 ///");
}

TEST_F(CollisionsTest, WhatIsCarriedNeverTouchesAnything) {
  auto& hand = Find("hero").Object().AddChild("Hand");
  hand.AddComponent<InstancePropSlot>();
  auto& wand = hand.AddChild("Wand").AddComponent<Engine::SphereCollider>();
  wand.SetEnabled(false);
  Find("hero").ReloadInstance();
  // Switching the hero on enables its own colliders. The wand's stays off because it hangs below a
  // prop slot.
  for (const bool isOn : {false, true}) Find("hero").SetInstanceEnabled(isOn);
  EXPECT_FALSE(wand.IsEnabled());
}

TEST_F(CollisionsTest, WhatVanishesWhenTouchedWasTouchedForAll) {
  Move(Find("coin 1"), 1.5f);
  bool isSeen = false;
  // Heroes run first.
  look = [&](Instance& hero) {
    if (hero.GetProperty<InstanceCollisions>()->HasCollided()) hero.SetInstanceEnabled(false);
  };
  behaviours.onUpdate["Coin"] = [&](Instance&, Game&) { isSeen |= Touched("hero").HasCollided(); };
  Frame();
  EXPECT_TRUE(isSeen);
  isSeen = false;
  Frame();
  EXPECT_FALSE(isSeen);
}

}  // namespace
}  // namespace Kelbo
