/*
 * Checks that the camera's conversions between world, viewport, screen and rays undo each other
 * and match its matrices, which camera counts as the main one, and how many particles live over
 * time. Each test gets its own App with one camera in a tilted pose, so that mixed-up axes show.
 */
#include <gtest/gtest.h>

#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

struct CameraTest : testing::Test {
  App app;
  Camera& camera = app.scenes.Active().Create("Camera").AddComponent<Camera>();

  void SetUp() override {
    RenderWorld::Get().screenSize = {800, 400};
    camera.GetTransform().SetPose({1, 2, 3}, Quaternion::Euler(20, 70, 0));
  }
  static void ExpectNear(const Vector3& a, const Vector3& b) { EXPECT_LT(Vector3::Distance(a, b), 1e-3f); }
};

TEST_F(CameraTest, ConversionsFitTogetherAndFitThePicture) {
  for (bool orthographic : {false, true}) {
    camera.orthographic = orthographic;
    const Transform& pose = camera.GetTransform();
    // A point straight ahead lands in the middle of the 800 by 400 screen; z is the depth along
    // the view direction, not the distance.
    ExpectNear(camera.WorldToScreen(pose.Position() + pose.Forward() * 7), {400, 200, 7});
    const Vector3 point = pose.Position() + pose.Forward() * 7 + pose.Right() + pose.Up() * 2;
    const Vector3 screen = camera.WorldToScreen(point);
    EXPECT_GT(screen.x, 400);
    EXPECT_GT(screen.y, 200) << "y grows upwards";
    EXPECT_NEAR(screen.z, 7, 1e-4f);
    ExpectNear(camera.ScreenToWorld(screen), point);
    ExpectNear(camera.ViewportToWorld(camera.WorldToViewport(point)), point);
    // What is drawn there is what was asked for.
    const Vector3 clip = (camera.ProjectionMatrix() * camera.ViewMatrix()).MultiplyPoint(point);
    // Clip coordinates run from -1 to 1, the viewport from 0 to 1.
    ExpectNear(Vector3((clip.XY() + Vector2::One) / 2), Vector3(camera.WorldToViewport(point).XY()));
    const Ray ray = camera.ScreenToRay(screen.XY());
    ExpectNear(ray.At(Vector3::Distance(ray.origin, point)), point);
  }
  camera.orthographic = true;
  camera.orthographicSize = 5;
  // orthographicSize is half the visible height, so the 400 pixels span 10 units.
  EXPECT_NEAR(Vector3::Distance(camera.ScreenToWorld({400, 0, 0}), camera.ScreenToWorld({400, 400, 0})), 10,
              1e-4f);
}

TEST_F(CameraTest, TheMainOneIsLive) {
  EXPECT_EQ(Camera::Main(), &camera);
  camera.SetEnabled(false);
  EXPECT_EQ(Camera::Main(), nullptr);
  camera.SetEnabled(true);
  camera.Object().Destroy();
  EXPECT_EQ(Camera::Main(), nullptr);
}

TEST_F(CameraTest, ParticlesLiveAndDie) {
  auto& system =
      app.scenes.Active().Create("Particles").AddComponentWith<ParticleSystem>([](ParticleSystem& p) {
        p.duration = 1;
        p.loops = false;
        p.rateOverTime = 20;
        p.startLifetime = 0.5f;
        p.bursts = {{0, 5}, {0.5f, 7}};
      });
  EXPECT_EQ(system.Particles().size(), 5u) << "the first burst comes at once";
  app.RunFrames(30, 1.0f / 64);
  // 30 / 64 s at 20 per second is 9.4, so 9 whole particles join the burst.
  EXPECT_EQ(system.Particles().size(), 5u + 9);
  app.RunFrames(5, 1.0f / 64);
  // At 35 / 64 = 0.547 s the first 5 have outlived their 0.5 s, the second burst has added 7, and
  // the rate has given 10, the first of them not yet 0.5 s old.
  EXPECT_EQ(system.Particles().size(), 7u + 10) << "the oldest ones are gone";
  app.clock.timeScale = 0;
  app.RunFrames(100);
  EXPECT_EQ(system.Particles().size(), 17u);
  app.clock.timeScale = 1;
  app.RunFrames(120, 1.0f / 64);
  EXPECT_FALSE(system.IsAlive());

  // Without emits even the burst at time 0 is held back, but Emit still works by hand.
  system.emits = false;
  system.Play();
  app.RunFrame();
  EXPECT_TRUE(system.Particles().empty());
  system.Emit(3);
  system.Particles()[1].velocity = {0, 100, 0};
  app.RunFrame(0.25f);
  EXPECT_NEAR(system.Particles()[1].position.y, 25, 0.5f);
}

}  // namespace
}  // namespace Engine
