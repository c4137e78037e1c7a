#include "Behaviours/MovableProperties.h"
#include "Behaviours/PerAxisProperties.h"
#include "Behaviours/PushableProperty.h"
#include "Engine/Scene/Template.h"
#include "tests/Behaviours/MovementGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

class MovingThingsTest : public MovementGame {
 protected:
  // Exactly one physics step.
  void Step() { app.RunFrame(app.clock.physicsStep); }
  template <class... Kinds>
  Instance& Place(Vector3 position) {
    thing->AddProperty(shape);
    Give<CollisionsProperty, Kinds...>(*thing);
    Start();
    Instance& made = Spawn(thing, position);
    Step();
    return made;
  }
  std::shared_ptr<Entity> thing = AddEntity<>("Thing");
};

TEST_F(MovingThingsTest, AMovableGoesForOneStep) {
  Instance& made = Place<PropertyMovable>({0, 5, 0});
  auto& movable = *made.GetProperty<InstancePropertyMovable>();
  movable.Move({0, 0, 2});
  movable.Rotate({0, 90, 0});
  for (int i = 0; i < 3; ++i) Step();
  EXPECT_NEAR(PlaceOf(made).z, 2 * 0.02f, 1e-5f);
  EXPECT_NEAR(made.GetTransform().Euler().y, 90, 0.01f);
}

TEST_F(MovingThingsTest, TheyAreAsFastAtAnyFrameRate) {
  Instance& made = Place<PropertyMovable, PropertyMoveForward>({0, 5, 0});
  for (const int rate : {120, 60, 30, 15}) {
    const float start = PlaceOf(made).z;
    for (int i = 0; i < 2 * rate; ++i) app.RunFrame(1.0f / float(rate));
    EXPECT_NEAR(PlaceOf(made).z - start, 6, 0.3f) << rate;
  }
}

TEST_F(MovingThingsTest, WhatSpinsOnATurnedThingTurnsEvenly) {
  Give<PropertyRotate>(*thing);
  const auto solid = AddEntity<>("Solid");
  Give<PropertyMovable, PropertyRotate>(*solid);
  Start();
  Instance& carrier = Spawn(AddEntity<>("Carrier"), {});
  carrier.SetRotation({0, 90, 0});
  for (const auto& entity : {thing, solid}) {
    Instance& made = Spawn(entity, {});
    made.SetParent(&carrier);
    Play(0.1f);
    const float start = made.GetTransform().Euler().y;
    Play(0.5f);
    EXPECT_NEAR(Engine::Repeat(made.GetTransform().Euler().y - start, 360), 45, 4) << entity->entityName;
  }
}

TEST_F(MovingThingsTest, ALooseThingStaysWhereItIsSwitchedOff) {
  Instance& made = Place<PropertyPushable>({0, 60, 0});
  made.SetInstanceEnabled(false);
  const float height = PlaceOf(made).y;
  Play(1);
  EXPECT_NEAR(PlaceOf(made).y, height, 0.01f);
  made.SetInstanceEnabled(true);
  Play(1);
  EXPECT_LT(PlaceOf(made).y, height - 2);
}

TEST_F(MovingThingsTest, OthersKeepGoingAndSpinning) {
  Instance& made = Place<PropertyMovable, PropertyMoveForward, PropertyRotate>({0, 5, 0});
  Play(1);
  EXPECT_NEAR(made.GetTransform().Euler().y, 90, 4);
  // A quarter of a circle.
  const float radius = 3 / (Engine::Pi / 2);
  EXPECT_NEAR(PlaceOf(made).x, radius, 0.15f);
  EXPECT_NEAR(PlaceOf(made).z, radius, 0.15f);
}

TEST_F(MovingThingsTest, PushesMoveALooseThingWhereItMayGo) {
  Give<PropertyPushable>(*thing);
  Set<PropertyPushable>(*thing, "Moves", PushDirection::SideToSide);
  Set<PropertyPushable>(*thing, "Falls down", false);
  Instance& made = Place({0, 5, 0});
  auto& pushable = *made.GetProperty<InstancePropertyPushable>();
  pushable.AddForce({1, 0, 1});
  Play(1);
  EXPECT_NEAR(PlaceOf(made).x, 1, 0.1f);
  EXPECT_EQ(PlaceOf(made).z, 0);

  pushable.SetVelocity({});
  pushable.AddConstantForce({0, 4, 0});
  pushable.AddConstantForce({0, 6, 0});
  Step();
  EXPECT_NEAR(pushable.Velocity().y, 10 * 0.02f, 1e-4f);
  Step();
  EXPECT_NEAR(pushable.Velocity().y, 10 * 0.02f, 1e-4f) << "nobody adds to it any more";
}

TEST_F(MovingThingsTest, OnlyBallsTurn) {
  Give<PropertyPushable>(*thing);
  Set<PropertyPushable>(*thing, "Falls down", false);
  Place({0, 60, 0});
  for (const auto& [moves, turns] : {std::pair(PushDirection::Free, false), {PushDirection::Ball, true}}) {
    Set<PropertyPushable>(*thing, "Moves", moves);
    Instance& made = Spawn(thing, {0, 5, 0});
    made.GetProperty<InstancePropertyPushable>()->AddTorque({0, 2, 0});
    Play(0.5f);
    EXPECT_EQ(made.GetTransform().Euler().y > 20, turns);
    GetStage().Destroy(made);
  }
}

// ---- How it looks

class InstanceToy final : public InstanceSkin {
 public:
  std::string SkinPrefabAddress() const override { return "toy"; }
};
class PropertyToy final : public PropertyFor<InstanceToy, SkinProperty, SkinSettings> {
 public:
  PropertyToy() : PropertyFor("a2000000-0000-4000-8000-000000000003", "") {}
};

TEST_F(MovingThingsTest, ASkinIsShiftedTurnedAndStretched) {
  app.assets.Declare<Engine::Template>("toy", [](Engine::Template& made) {
    made.builder = [](Engine::SceneObject& object) { object.transform.SetLocalScale({0.5f, 0.5f, 0.5f}); };
  });
  app.assets.Declare<PropertyToy>("Toy");
  Give<PropertyToy, PropertyPerAxisOffset, PropertyPerAxisRotation, PropertyPerAxisScale>(*thing);
  Set<PropertyPerAxisOffset>(*thing, "Up and down", Number(2));
  Set<PropertyPerAxisRotation>(*thing, "Up and down", Number(40));
  Set<PropertyPerAxisScale>(*thing, "Left and right", Number(2));
  Start();
  Instance& made = Spawn(thing, {});
  Step();
  const Engine::Transform& skin = made.GetProperty<InstanceSkin>()->CurrentSkinInstance()->transform;
  EXPECT_EQ(skin.LocalPosition(), Vector3(0, 2, 0));
  EXPECT_EQ(skin.LocalScale(), Vector3(1, 0.5f, 0.5f));
  EXPECT_NEAR(skin.LocalEuler().y, 40, 0.01f);
  for (auto* each : made.GetProperties<InstancePropertyPerAxis>()) made.DestroyPropertyImmediate(*each);
  EXPECT_EQ(skin.LocalPosition(), Vector3());
  EXPECT_EQ(skin.LocalScale(), Vector3(0.5f, 0.5f, 0.5f));
  EXPECT_NEAR(skin.LocalEuler().y, 0, 0.01f);
}

}  // namespace
}  // namespace Kelbo
