#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/MovableProperties.h"
#include "Behaviours/NavigationProperties.h"
#include "Runtime/CameraManager.h"
#include "tests/Behaviours/MovementGame.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;

// Smallest and largest value of something that is looked at in every frame.
struct Extremes {
  float min = 1e9f, max = -1e9f;
  void Add(float value) {
    min = std::min(min, value);
    max = std::max(max, value);
  }
};

class CharacterTest : public MovementGame {
 protected:
  // As wide as the run is long, in columns of one block.
  void AddFloor(int from, int to) {
    for (int x = from; x < to; ++x) AddBlocks({float(x), -1, -8}, {float(x + 1), 0, 8});
  }
  float JumpTop() {
    Jump();
    Extremes height;
    Play(1.5f, [&] { height.Add(Place().y); });
    return height.max;
  }
};

TEST_F(CharacterTest, ItRunsOverTheSeamsOfALevelAsOverAPlain) {
  AddFloor(-5, 60);
  Begin({0, 0, 0});
  stick.position = {1, 0};
  Play(0.2f);
  EXPECT_NEAR(BodyVelocity().x, 7 * 0.8f, 0.01f) << "it starts at once";
  Extremes height, way;
  float last = Place().x;
  Play(5, [&] {
    EXPECT_TRUE(IsGrounded());
    height.Add(Place().y);
    way.Add(Place().x - last);
    last = Place().x;
  });
  EXPECT_LT(height.max - height.min, 0.005f);
  EXPECT_LT(way.max - way.min, 0.001f);
  stick.position = {};
  Play(0.2f);
  EXPECT_NEAR(BodyVelocity().Length(), 0, 0.01f) << "it stops at once";
}

// Levels cover their ground with one box for each piece of it.
TEST_F(CharacterTest, ItLandsWherePiecesOfTheGroundMeet) {
  for (const float x : {-16.0f, 0.0f})
    for (const float z : {-16.0f, 0.0f}) AddBlocks({x, -1, z}, {x + 16, 0, z + 16});
  Begin({5, 0, 5});
  for (const Vector3 place : {Vector3(0, 0, 0), {0, 0, 5}, {0.01f, 0, 0}, {0.1f, 0, 0.1f}, {5, 0, 5}})
    for (const float height : {0.5f, 1.0f, 2.5f, 4.0f, 9.0f}) {
      player->SetPosition(place + Vector3::Up * height);
      player->Object().Require<Engine::RigidBody>().SetVelocity({});
      Play(2);
      EXPECT_LT((Place() - place).Length(), 0.05f) << place.x << ", " << place.z << " from " << height;
    }
}

TEST_F(CharacterTest, ItSlidesAlongWallsAndJumpsBesideThem) {
  AddFloor(-10, 3);
  for (int y = -1; y < 6; ++y)
    for (int z = -8; z < 8; ++z) AddBlocks({3, float(y), float(z)}, {4, float(y + 1), float(z + 1)});
  Begin({0, 0, -7});
  const float free = JumpTop();
  EXPECT_NEAR(free, 2, 0.1f);
  stick.position = Vector2(1, 1).Normalized();
  Play(1);
  Extremes speed;
  Play(1, [&] { speed.Add(BodyVelocity().z); });
  EXPECT_GT(speed.min, 3.9f);
  stick.position = {1, 0};
  Play(0.2f);
  EXPECT_NEAR(JumpTop(), free, 0.01f);
}

TEST_F(CharacterTest, ItStandsStillOnSlopesAndEdges) {
  AddBlocks({-20, -1, -8}, {0, 0, 8});
  AddBlocks({-20, -6, -8}, {20, -5, 8});
  auto& ramp = app.scenes.Active().Create("Ramp");
  ramp.SetLayer(LayerData::Terrain);
  ramp.transform.SetPosition({-10, 0, 0});
  ramp.transform.SetLocalEuler({0, 0, 40});
  ramp.AddComponent<Engine::BoxCollider>().SetSize({8, 0.2f, 4});
  Begin({0.1f, 0.05f, 0});  // its middle stands over the drop
  for (const Vector3 place : {Place(), Vector3(-10, 0.6f, 0)}) {
    player->SetPosition(place);
    Play(0.5f);
    const Vector3 before = Place();
    Play(2);
    EXPECT_TRUE(IsGrounded());
    EXPECT_LT(Vector3::Distance(Place(), before), 0.01f);
  }
  ramp.transform.SetLocalEuler({0, 0, 60});
  ramp.transform.SetPosition({-10, 4, 0});
  player->SetPosition({-10, 4.6f, 0});
  Play(0.3f);
  EXPECT_FALSE(IsGrounded()) << "too steep";
}

TEST_F(CharacterTest, ItJumpsOnlyFromTheGroundToTheHeightThatItIsTold) {
  AddFloor(-5, 5);
  Begin({0, 0, 0});
  Jump();
  app.RunFrame(app.clock.physicsStep);
  EXPECT_NEAR(BodyVelocity().y, std::sqrt(2 * 9.81f * 2) - 9.81f * 0.02f, 0.01f);
  Play(0.2f);
  const float speed = BodyVelocity().y;
  Jump();
  Frame();
  EXPECT_LT(BodyVelocity().y, speed);
  Character().Jump(-1);
  Play(0.1f);
  EXPECT_LT(BodyVelocity().y, 0) << "no height is no jump";
  EXPECT_GT(BodyVelocity().y, -5);
}

TEST_F(CharacterTest, ALiftCarriesIt) {
  AddBlocks({-10, -7, -10}, {10, -6, 10});
  const auto lift = AddEntity<>("Lift");
  lift->AddProperty(shape);
  Give<CollisionsProperty, PropertyMovable, PropertyYoyo>(*lift);
  Start();
  InstanceShape::isBox = true;
  Instance& platform = Spawn(lift, {5, 0, 0});
  InstanceShape::isBox = false;
  Begin({5, 1.05f, 0});
  Extremes up, down, place;
  Play(8, [&] {
    const float gap = Place().y - PlaceOf(platform).y - 1;
    EXPECT_TRUE(IsGrounded());
    place.Add(PlaceOf(platform).y);
    (platform.Object().GetComponent<Engine::RigidBody>()->Velocity().y < 0 ? down : up).Add(gap);
  });
  EXPECT_NEAR(place.max, 2, 0.1f);
  EXPECT_NEAR(place.min, -2, 0.1f);
  EXPECT_GT(std::min(up.min, down.min), -0.01f) << "its feet stay above";
  EXPECT_LT(up.max, 0.01f);
  EXPECT_LT(down.max, 0.2f) << "at first it has to fall";
}

TEST_F(CharacterTest, ALiftNearTheGroundTurnsThere) {
  AddBlocks({-10, -2, -10}, {10, 0, 10});
  const auto lift = AddEntity<>("Lift");
  Give<CollisionsProperty, PropertyMovable, PropertyYoyo>(*lift);
  Set<PropertyYoyo>(*lift, "How far", Number(3));
  Start();
  const Instance& platform = Spawn(lift, {5, 1, 0});
  Extremes place;
  Play(8, [&] { place.Add(PlaceOf(platform).y); });
  EXPECT_NEAR(place.max, 4, 0.1f);
  EXPECT_NEAR(place.min, 0, 0.1f);
}

TEST_F(CharacterTest, LiftsKeepTheirPlaceAfterACheckpoint) {
  Give<CollisionsProperty, PropertyMovable, PropertyYoyo>(*gate);
  for (const auto& type : app.assets.Get<PropertyYoyo>()->ParameterTypes()) library.AddCustomRuntime(type);
  Start();
  Play(0.8f);
  ASSERT_GT(PlaceOf(Find("gate in")).y, 1);
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  Frame();
  Controller().SetEndOfFrameAction(EndOfFrameAction::LoadCheckpoint);
  Frame();
  Extremes place;
  Play(8, [&] { place.Add(PlaceOf(Find("gate in")).y); });
  // It turns two or three steps behind its end, as the frames happen to fall.
  EXPECT_NEAR(place.max, 2, 0.15f);
  EXPECT_NEAR(place.min, -2, 0.15f);
}

TEST_F(CharacterTest, WhatItShowsWalksAlong) {
  app.assets.Declare<AnimationProperty>("Animation");
  Give<AnimationProperty>(*hero);
  AddFloor(-5, 20);
  Start();
  auto& shown = Find("hero").Object().AddChild("Model").AddComponent<CharacterAnimation>();
  Find("hero").ReloadInstance();
  Begin({0, 0, 0});
  stick.position = {1, 0};
  Play(0.5f);
  EXPECT_EQ(shown.GetNextState(), CharacterAnimation::State::Run);
  Jump();
  Play(0.2f);
  EXPECT_EQ(shown.GetNextState(), CharacterAnimation::State::Fall);
}

// ---- The player's stick

struct StickCase {
  CameraType camera;
  float yaw;
  Vector2 stick;
  Vector3 movement;  // as a share of the speed
};
class StickTest : public CharacterTest, public testing::WithParamInterface<StickCase> {};

TEST_P(StickTest, ItMovesAsTheCameraSeesIt) {
  const StickCase& test = GetParam();
  AddFloor(-20, 20);
  Begin({0, 0, 0});
  play.cameras->SetCameraType(test.camera);
  play.cameras->SetCameraYaw(test.yaw);
  play.cameras->SetFollowTarget(&player->Object());
  play.cameras->UpdateFromSettings();
  Play(0.2f);
  stick.position = test.stick;
  Play(0.5f);
  const Vector3 expected = test.movement * (7 * 0.8f);
  EXPECT_LT(Vector3::Distance(Character().Velocity(), expected), 0.5f)
      << Character().Velocity().x << " " << Character().Velocity().z;
  EXPECT_LT(Vector3::Angle(Character().Forward(), expected), 1);
}

INSTANTIATE_TEST_SUITE_P(Cameras, StickTest,
                         testing::Values(StickCase{CameraType::ThirdPerson, 0, {0, 1}, {0, 0, 1}},
                                         StickCase{CameraType::ThirdPerson, 0, {0, -1}, {0, 0, -1}},
                                         StickCase{CameraType::ThirdPerson, 90, {0, 1}, {1, 0, 0}},
                                         StickCase{CameraType::TopDown, 0, {1, 0}, {1, 0, 0}},
                                         StickCase{
                                             CameraType::TwoHalfD, 45, {0, 0.5f}, {0.3536f, 0, 0.3536f}},
                                         StickCase{CameraType::FirstPerson, 0, {0, 1}, {0, 0, 1}},
                                         StickCase{CameraType::FirstPerson, 0, {1, 0}, {}},
                                         StickCase{CameraType::SideScrolling, 0, {-1, 1}, {-0.7071f, 0, 0}}));

TEST_F(CharacterTest, SticksAddUpAndTheEndOfTheGameStopsIt) {
  Give<PropertyNavigation>(*hero);  // leaves him to the player
  AddFloor(-20, 20);
  Begin({0, 0, 0});
  play.cameras->SetCameraType(CameraType::TopDown);
  TestStick second;
  player->GetProperty<InstancePropertyControl>()->AddJoystickInput(second);
  stick.position = second.position = {1, 0};
  Play(0.3f);
  EXPECT_NEAR(BodyVelocity().x, 5.6f, 0.01f);
  Controller().WinGame();
  Play(0.3f);
  EXPECT_NEAR(BodyVelocity().x, 0, 0.01f);
}

// Without a stick, rules steer it; it coasts when they stop.
TEST_F(CharacterTest, AWishFades) {
  AddFloor(-20, 20);
  Begin({0, 0, 0});
  player->ReloadInstance();
  Character().Move({4, 0});
  app.RunFrame(app.clock.physicsStep);
  EXPECT_NEAR(Character().Velocity().x, 4 - 20 * 0.02f, 1e-4f);
  Play(0.5f);
  EXPECT_EQ(Character().Velocity(), Vector3());
}

// Rules divide by zero and send it there.
TEST_F(CharacterTest, NonsenseDoesNotStopIt) {
  AddFloor(-5, 20);
  Begin({0, 0, 0});
  constexpr float infinite = std::numeric_limits<float>::infinity();
  for (const float number : {std::nanf(""), infinite, -infinite, 1e30f}) {
    Character().Move({number, 0});
    Character().SetForward({number, number});
    Character().Jump(number);
    Play(0.1f);
    player->SetPosition({0, 0, 0});
    Play(0.5f);
    stick.position = {1, 0};
    Play(0.5f);
    EXPECT_GT(Place().x, 1) << number;
    EXPECT_GT(Character().Forward().x, 0.9f) << number;
    stick.position = {};
  }
}

}  // namespace
}  // namespace Kelbo
