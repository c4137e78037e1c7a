#include "tests/Behaviours/BodiesGame.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

class TravelTest : public BodiesGame {
 protected:
  float HeroPlace() { return Find("hero").GetTransform().Position().x; }
  void RunSeconds(float seconds) {
    for (float time = 0; time < seconds; time += app.clock.physicsStep) Frame();
  }
};

class TeleportTest : public TravelTest {
 protected:
  TeleportTest() {
    coin->AddProperty(app.assets.Get<PropertyEffects>());
    PropertyState& state = coin->AddProperty(app.assets.Get<PropertyTeleport>());
    const auto& types = app.assets.Get<PropertyTeleport>()->ParameterTypes();
    who = state.GetParameter(*types[0]);
    target = state.GetParameter(*types[1]);
    who->SetValue(RuleValue::Create(Engine::Ref<Entity>(hero.get())));
    target->SetValue(RuleValue::Create(Engine::Ref<Entity>(coin.get())));
  }
  void Begin() {
    Start();
    Move(Find("coin 1"), 30);
    Move(Find("coin 2"), 40);
    RunSeconds(0.1f);
  }
  IParameter* who;
  IParameter* target;
};

TEST_F(TeleportTest, WhoArrivesIsNotSentBackAtOnce) {
  Begin();
  for (const bool isDecided : {false, true}) {
    if (isDecided) Controller().WinGame();
    Move(Find("hero"), 50);
    RunSeconds(0.6f);
    Move(Find("hero"), 30);
    RunSeconds(0.1f);
    EXPECT_EQ(HeroPlace(), 40) << isDecided;
    RunSeconds(0.6f);
    EXPECT_EQ(HeroPlace(), 40);
    Move(Find("hero"), 50);
    Frame();
    Move(Find("hero"), 40);
    RunSeconds(0.1f);
    EXPECT_EQ(HeroPlace(), 30);
  }
}

TEST_F(TeleportTest, NobodyGoesWhereNothingIsLeft) {
  Begin();
  GetStage().Destroy(Find("coin 2"));
  Move(Find("hero"), 30);
  RunSeconds(0.1f);
  EXPECT_EQ(HeroPlace(), 30);
}

TEST_F(TeleportTest, OneThatLeadsToTheTravellerSaysSo) {
  target->SetValue(who->Value());
  Begin();
  EXPECT_THAT(TakeLog(), ElementsAre("Trying to teleport to itself", "Trying to teleport to itself"));
  Move(Find("hero"), 30);
  RunSeconds(0.1f);
  EXPECT_EQ(HeroPlace(), 30);
}

TEST_F(TravelTest, APortalTakesThePlayerToItsOtherEndAndBack) {
  gate->AddProperty(app.assets.Get<PropertyAudio>());
  gate->AddProperty(app.assets.Get<PropertyPortal>());
  Start();
  // Only the player opens it.
  Move(Find("hero"), 10);
  Move(Find("coin 1"), 2);
  RunSeconds(1.2f);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "meadow");

  Move(Find("hero"), 2);
  RunSeconds(0.2f);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "cave");
  EXPECT_EQ(HeroPlace(), 20);

  Move(Find("hero"), 30);
  RunSeconds(1);
  Move(Find("hero"), 20);
  RunSeconds(0.2f);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "meadow");
  EXPECT_EQ(HeroPlace(), 2);
  EXPECT_THAT(TakeLog(), testing::IsEmpty());
}

}  // namespace
}  // namespace Kelbo
