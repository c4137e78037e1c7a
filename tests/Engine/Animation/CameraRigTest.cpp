#include <gtest/gtest.h>

#include "Engine/Animation/CameraRig.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

class CameraRigTest : public testing::Test {
 protected:
  SceneObject& Make(const char* name) { return app.scenes.Active().Create(name); }
  // Long frames are cut short by the clock.
  void Run(float seconds) { app.RunFrames(int(seconds * 8), 0.125f); }
  void ExpectCameraAt(const Vector3& place) {
    const Vector3 position = camera.GetTransform().Position();
    EXPECT_LT(Vector3::Distance(position, place), 1e-3f)
        << position.x << " " << position.y << " " << position.z;
  }

  App app;
  Camera& camera = Make("camera").AddComponent<Camera>();
  CameraBrain& brain = camera.Object().AddComponent<CameraBrain>();
  SceneObject& target = Make("target");
};

TEST_F(CameraRigTest, BlendsToTheRigThatIsSwitchedOnAndBack) {
  CameraRig& player = Make("player rig").AddComponent<CameraRig>();
  CameraRig& highlight = Make("highlight rig").AddComponent<CameraRig>();
  highlight.GetTransform().SetPosition({10, 0, 0});
  highlight.fieldOfView = 30;
  highlight.SetEnabled(false);
  Run(0.125f);
  ExpectCameraAt({0, 0, 0});
  EXPECT_FALSE(brain.IsBlending());

  highlight.SetEnabled(true);
  app.clock.timeScale = 0;
  Run(0.5f);
  ExpectCameraAt({5, 0, 0});
  EXPECT_FLOAT_EQ(camera.fieldOfView, 45);
  EXPECT_TRUE(brain.IsShown(player) && brain.IsShown(highlight) && brain.IsBlending());
  Run(0.5f);
  ExpectCameraAt({10, 0, 0});
  EXPECT_TRUE(!brain.IsShown(player) && brain.IsShown(highlight) && !brain.IsBlending());

  highlight.SetEnabled(false);
  Run(0.5f);
  // Turning round half-way, it goes on from where it is.
  highlight.SetEnabled(true);
  Run(0.125f);
  EXPECT_GT(camera.GetTransform().Position().x, 5);
  EXPECT_LT(camera.GetTransform().Position().x, 5.5f);
}

// The editor's rig goes with its camera, so that both are switched off together.
TEST_F(CameraRigTest, MayBePartOfItsCamera) {
  CameraRig& rig = camera.Object().AddChild("rig").AddComponent<CameraRig>();
  rig.follow = &target;
  rig.framing = CameraRig::Framing{.distance = 10};
  rig.panTilt.emplace().yaw.value = 30;
  for (float pitch = -80; pitch <= 80; ++pitch) {
    SCOPED_TRACE(pitch);
    rig.panTilt->pitch.value = pitch;
    for (int i = 0; i < 60; ++i) {
      target.transform.SetPosition({float(i), 0, 0});
      Run(0.125f);
    }
    const Vector3 back = Quaternion::Euler(pitch, 30, 0) * Vector3::Forward * -10;
    ExpectCameraAt(target.transform.Position() + back);
  }
}

TEST_F(CameraRigTest, FramesItsTargetAndLagsBehind) {
  CameraRig& rig = Make("rig").AddComponent<CameraRig>();
  rig.follow = &target;
  rig.framing = CameraRig::Framing{.distance = 10, .damping = {0.5f, 0, 0}};
  rig.SetAngles({90, 0, 0});
  rig.offset = Vector3(0, 0, 1);
  Run(0.125f);
  // Straight above, without a way from where the rig was made.
  ExpectCameraAt({0, 9, 0});
  target.transform.SetPosition({4, 0, 4});
  Run(0.125f);
  const Vector3 lagging = camera.GetTransform().Position();
  EXPECT_GT(lagging.x, 0.5f);
  EXPECT_LT(lagging.x, 2);
  EXPECT_NEAR(lagging.z, 4, 1e-3f);
  Run(10);
  ExpectCameraAt({4, 9, 4});
}

TEST_F(CameraRigTest, ThePlayerTurnsItWithinLimits) {
  CameraRig& rig = Make("rig").AddComponent<CameraRig>();
  rig.follow = &target;
  rig.framing = CameraRig::Framing{.distance = 10};
  rig.panTilt = CameraRig::PanTilt{};
  rig.panTilt->yaw.value = 170;
  rig.panTilt->yaw.input = 10;
  rig.panTilt->yaw.speed = 2;
  rig.panTilt->pitch.input = 500;
  Run(0.5f);
  EXPECT_FLOAT_EQ(rig.panTilt->yaw.value, -170);
  EXPECT_FLOAT_EQ(rig.panTilt->pitch.value, 89);
  EXPECT_NEAR(camera.GetTransform().Position().Length(), 10, 1e-3f);
}

TEST_F(CameraRigTest, StandsBehindATargetThatTurns) {
  CameraRig& rig = Make("rig").AddComponent<CameraRig>();
  rig.follow = &target;
  rig.heading = CameraRig::Heading{};
  rig.SetAngles({20, 0, 0});
  rig.orbitalFollow = CameraRig::OrbitalFollow{.offset = {0, 3, -5}};
  target.transform.SetEuler({0, 90, 0});
  Run(0.125f);
  ExpectCameraAt({-5, 3, 0});
  EXPECT_NEAR(rig.GetTransform().Euler().y, 90, 0.01f);
  EXPECT_NEAR(rig.GetTransform().Euler().x, 20, 0.01f);
}

TEST_F(CameraRigTest, ShakesOnlyWhileTheGainIsUp) {
  CameraRig& rig = Make("rig").AddComponent<CameraRig>();
  rig.noise = CameraRig::Noise{};
  float widest = 0;
  for (int i = 0; i < 30; ++i) {
    app.RunFrame();
    widest = std::max(widest, camera.GetTransform().Position().Length());
  }
  EXPECT_GT(widest, 0.1f);
  rig.noise->amplitudeGain = 0;
  app.RunFrame();
  ExpectCameraAt({0, 0, 0});
}

}  // namespace
}  // namespace Engine
