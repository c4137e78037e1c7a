#include "Engine/Interface/RectTweens.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

using RectTweensTest = InterfaceTest;

TEST_F(RectTweensTest, AKilledTweenStaysWhereItIsAndNeverCallsBack) {
  RectTransform& rect = screen.AddPanel().Element();
  rect.SetAnchors({0, 0});
  rect.SetAnchoredPosition({});
  bool hidden = false;
  Tween hide = RectTweens::Move(rect, {100, 0}, 1).OnComplete([&] { hidden = true; });
  app.RunFrames(30);
  float reached = rect.AnchoredPosition().x;
  EXPECT_GT(reached, 50);
  EXPECT_LT(reached, 100);
  // Shown again while it still hides.
  hide.Kill();
  Tween show = RectTweens::Move(rect, {0, 0}, 1);
  app.RunFrames(5);
  EXPECT_LT(rect.AnchoredPosition().x, reached);
  show.Complete();
  app.RunFrames(90);
  EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 0));
  EXPECT_FALSE(hidden);
}

}  // namespace
}  // namespace Engine
