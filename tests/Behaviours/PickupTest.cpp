#include "Behaviours/InstanceSkin.h"
#include "Behaviours/PickupProperties.h"
#include "Behaviours/PropProperties.h"
#include "Behaviours/TurretProperty.h"
#include "Content/InstancePropSlot.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Scene/Template.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class InstanceSwordSkin final : public InstanceSkin {
  std::string SkinPrefabAddress() const override { return "model/sword"; }
};
class SwordSkinProperty final : public PropertyFor<InstanceSwordSkin, SkinProperty, SkinSettings> {
 public:
  SwordSkinProperty() : PropertyFor("a2000000-0000-4000-8000-000000000009", "") {}
};

class PickupTest : public OutcomeGame {
 protected:
  PickupTest() {
    app.assets.Declare<SwordSkinProperty>("SwordSkin");
    app.assets.Declare<PropertyTurret>("Turret");
    RegisterPropProperties(app.assets);
    RegisterPickupProperties(app.assets);
    KnowKinds();
    for (const char* address : {"model/sword", "model/axe"})
      app.assets.Declare<Engine::Template>(address, [&](Engine::Template& model) {
        model.name = address;
        model.builder = [](Engine::SceneObject&) {};
      });
    behaviours.onStart["Hero"] = [](Instance& instance, Game&) {
      for (const auto type : {PropSlotType::WeaponMelee, PropSlotType::WeaponMelee, PropSlotType::DebugProp1})
        instance.Object().AddChild("Hand").AddComponent<InstancePropSlot>().type = type;
      instance.ReloadInstance();
    };
  }
  // The names of the models in the hero's hands.
  std::vector<std::string> Carried() {
    std::vector<std::string> names;
    for (const auto* slot : Find("hero").Object().AllInChildren<InstancePropSlot>())
      names.push_back(slot->Prop() ? slot->Prop()->name : "");
    return names;
  }
};

TEST_F(PickupTest, CoinsGiveOnlyThePlayerPoints) {
  Give<PropertyCollectable>(*coin, {{"score", Of(7)}});
  Start();
  RunSeconds(0.1f);
  Touch("gate in", "coin 2");
  EXPECT_TRUE(IsThere("coin 2"));
  Find("coin 2").SetPosition(Find("coin 1").GetTransform().Position());
  Touch("hero", "coin 1");
  EXPECT_EQ(Controller().GetGame().score, 14);
  EXPECT_EQ(app.assets.Get<Inventory>()->GetCount("Coin"), 2);
  EXPECT_FALSE(IsThere("coin 1") || IsThere("coin 2"));
}

TEST_F(PickupTest, CoinsInARowSoundAsATune) {
  const auto ding = std::make_shared<Engine::AudioClip>("Ding", std::vector<float>(441000));
  Give<PropertyCollectable>(*coin, {{"sound", RuleValue::Create(ding)}});
  Start();
  // Each begins a voice of its own.
  Engine::Audio& audio = Engine::Audio::Current();
  const uint32_t first =
      audio.Start({.clip = std::make_shared<Engine::AudioClip>("Dong", std::vector<float>(441000))}) + 1;
  Touch("hero", "coin 1");
  RunSeconds(0.3f);
  Touch("hero", "coin 2");
  ASSERT_TRUE(audio.Find(first) && audio.Find(first + 1));
  EXPECT_EQ(audio.Find(first)->pitch, 1);
  EXPECT_EQ(audio.Find(first + 1)->pitch, 1.125f);
}

// Its rules hear of the end, but count no touch twice.
TEST_F(PickupTest, WhoIsDestroyedAfterItsTurnGetsALastOne) {
  library.AddCustomRuntime(collisions);
  AddRule(*gate, "if this property:" + collisions->guid +
                     " has_touched_anything\n report 'touched'\n end\n"
                     "if this was_destroyed\n report 'gone'\n end");
  Start();
  RunSeconds(0.1f);
  runner.reported.clear();
  behaviours.onUpdate["Coin"] = [this](Instance&, Game&) {
    if (IsThere("gate in") && Touched("gate in").HasCollided()) GetStage().Destroy(Find("gate in"));
  };
  Touch("hero", "gate in");
  EXPECT_EQ(runner.reported, "touched gone ");
}

TEST_F(PickupTest, WhoeverFindsASwordCarriesIt) {
  Give<PropsProperty>(*hero);
  Give<SwordSkinProperty>(*gate);
  Give<PropertyWeaponMelee>(*gate, {{"weaponDamage", Of(4)}});
  Start();
  RunSeconds(0.1f);
  Touch("hero", "gate in");
  const Weapon& weapon = app.assets.Get<Inventory>()->GetWeapon();
  EXPECT_EQ(weapon.weaponType, WeaponType::Melee);
  EXPECT_EQ(weapon.damage, 4);
  EXPECT_FALSE(IsThere("gate in"));
  EXPECT_THAT(Carried(), ElementsAre("model/sword", "model/sword", ""));
}

TEST_F(PickupTest, WhatIsCarriedBelongsToTheInstance) {
  Give<PropsProperty>(*hero);
  Start();
  auto& hands = *Find("hero").GetProperty<InstanceProps>();
  hands.LoadProp(PropSlotType::DebugProp1, "model/axe");
  hands.LoadProp(PropSlotType::WeaponMelee, "model/sword");
  hands.ClearSlot(PropSlotType::DebugProp1);
  EXPECT_THAT(Carried(), ElementsAre("model/sword", "model/sword", ""));
  Controller().checkpoint->Store(Controller().GetGame());
  hands.ClearAll();
  Controller().SetEndOfFrameAction(EndOfFrameAction::LoadCheckpoint);
  Frame();
  Frame();
  EXPECT_THAT(Carried(), ElementsAre("model/sword", "model/sword", ""));
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(PickupTest, CannonsShootAtTheirRateAndShotsGrow) {
  Give<PropertyTurret>(*gate, {{"projectile", Of(coin)}, {"rate", Of(1)}, {"projectileSize", Of(2)}});
  Start();
  Find("gate in").SetRotation({0, 90, 0});
  RunSeconds(0.2f);
  ASSERT_EQ(GetStage().GetInstanceCount(*coin), 3) << "the first shot comes at once";
  const Instance& shot = *GetStage().GetInstances(*coin).back();
  EXPECT_EQ(shot.GetTransform().LocalScale().x, 2) << "as it is stored";
  const auto& part = shot.Object().Children().at(0)->transform;
  EXPECT_LT(part.WorldScale().x, 1);
  EXPECT_NEAR(shot.GetTransform().Position().x, 2.8f, 1e-4f);
  EXPECT_NEAR(shot.GetTransform().Euler().y, 90, 1e-3f);
  RunSeconds(0.7f);
  EXPECT_NEAR(part.WorldScale().x, 2, 1e-4f);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 3);
  RunSeconds(0.2f);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 4);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(PickupTest, AHiddenCannonShootsAtItsRateToo) {
  Give<PropertyTurret>(*gate, {{"projectile", Of(coin)}, {"rate", Of(1)}, {"projectileSize", Of(2)}});
  Start();
  Find("gate in").Object().SetActive(false);
  RunSeconds(2.5f);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 5);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(PickupTest, ATrailLastsFromStartToStop) {
  Give<PropertyTrailRenderer>(*coin, {{"startWidth", Of(1)}});
  Start();
  Instance& instance = Find("coin 1");
  const auto trail = [&] { return instance.Object().GetInChildren<Engine::TrailRenderer>(); };
  ASSERT_NE(trail(), nullptr);
  auto& property = *instance.GetProperty<InstancePropertyTrailRenderer>();
  for (const auto& [guid, value] : property.GetParameters())
    if (value->Name() == "Width at the start") property.SetParameter(guid, Of(2));
  EXPECT_EQ(trail()->startWidth, 2);
  instance.StopInstance();
  Frame();
  EXPECT_EQ(trail(), nullptr);
}

}  // namespace
}  // namespace Kelbo
