#include "Engine/Rendering/Camera.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

using RectTest = InterfaceTest;

TEST_F(RectTest, AnchorsAndOffsetsGiveScreenPixels) {
  RectTransform& rect = screen.AddPanel("Box").Element();
  rect.Fill(10, 20, 30, 40);
  EXPECT_EQ(ScreenRect(rect), Rect(10, 20, 350, 784));

  rect.SetAnchors({1, 0});
  rect.SetPivot({1, 0});
  rect.SetSize({100, 50});
  rect.SetAnchoredPosition({-5, 5});
  EXPECT_EQ(ScreenRect(rect), Rect(285, 5, 100, 50));
  EXPECT_EQ(rect.GetTransform().Position(), Vector3(385, 5, 0)) << "the pivot's place";
  EXPECT_EQ(rect.OffsetMin(), Vector2(-105, 5));

  // Moving the transform moves the element, and the anchors go on counting.
  rect.GetTransform().SetPosition({200, 100, 0});
  EXPECT_EQ(rect.AnchoredPosition(), Vector2(-190, 100));
  RenderWorld::Get().screenSize = {790, 720};
  app.RunFrame();
  EXPECT_EQ(rect.GetTransform().Position(), Vector3(600, 100, 0));
}

TEST_F(RectTest, LargeScreensEnlargeTheUnits) {
  RectTransform& rect = screen.AddPanel().Element();
  RenderWorld::Get().screenSize = {1170, 2532};
  app.RunFrame();
  EXPECT_EQ(rect.Size(), Vector2(390, 844));
  EXPECT_EQ(ScreenRect(rect), Rect(0, 0, 1170, 2532));
  EXPECT_EQ(rect.GetCanvas()->ScaleFactor(), 3);
}

TEST_F(RectTest, AnotherParentKeepsTheOffsetsOrThePose) {
  RectTransform& corner = screen.AddPanel().Element();
  corner.SetAnchors({0, 0});
  corner.SetPivot({0, 0});
  corner.SetAnchoredPosition({});
  corner.SetSize({100, 100});
  RectTransform& moving = screen.AddPanel().Element();
  moving.SetAnchors({0, 0});
  moving.SetSize({20, 20});
  moving.SetAnchoredPosition({150, 150});

  moving.Object().SetParent(&corner.Object(), true);
  EXPECT_EQ(moving.GetTransform().Position(), Vector3(150, 150, 0));
  moving.SetAnchors({1, 1});
  EXPECT_EQ(moving.GetTransform().Position(), Vector3(250, 250, 0));
  moving.Object().SetParent(&screen.Object(), false);
  EXPECT_EQ(moving.GetTransform().Position(), Vector3(540, 994, 0)) << "150 from the new parent's corner";
}

TEST_F(RectTest, AnOrdinaryObjectBecomesAnElementWhereItStands) {
  SceneObject& object = screen.Object().AddChild("Plain");
  object.transform.SetLocalPosition({30, 40, 5});
  RectTransform& child = Ui(object.AddChild("Child")).Element();
  child.Fill();
  EXPECT_EQ(child.Size(), Vector2(0, 0));
  RectTransform& rect = object.AddComponent<RectTransform>();
  EXPECT_EQ(object.transform.LocalPosition(), Vector3(30, 40, 5));
  EXPECT_EQ(rect.Size(), Vector2(100, 100));
  EXPECT_EQ(child.Size(), Vector2(100, 100));
}

TEST_F(RectTest, FlatElementsAreNeverHit) {
  RectTransform& rect = screen.AddPanel().Element();
  Vector2 middle = rect.ScreenCenter();
  rect.GetTransform().SetLocalScale({1, 1, 0});
  EXPECT_TRUE(rect.ContainsScreenPoint(middle)) << "depth does not matter";
  rect.GetTransform().SetLocalScale({0, 0, 0});
  EXPECT_FALSE(rect.ContainsScreenPoint(middle));
}

TEST_F(RectTest, ACameraCanvasFillsTheViewAndTakesTouches) {
  Camera& camera = app.scenes.Active().Create("Camera").AddComponent<Camera>();
  camera.Object().transform.SetPosition({5, 6, 7});
  camera.Object().transform.SetEuler({10, 30, 0});
  SceneObject& root = app.scenes.Active().Create("Hud");
  root.AddComponentWith<Canvas>([](Canvas& canvas) { canvas.mode = CanvasMode::Camera; });
  Button& button = Ui(root).AddButton("Go");
  int clicks = 0;
  button.onClick.Add([&] { ++clicks; });
  Ui(button).At({0, 0}, {10, 10});
  app.RunFrame();
  Vector2 low = camera.WorldToScreen(RectTransform::Of(button.Object())->WorldCorners()[0]).XY();
  EXPECT_NEAR(low.x, 10, 0.05f);
  EXPECT_NEAR(low.y, 10, 0.05f);
  screen.Hidden();
  Tap(button);
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace Engine
