#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

class ScrollTest : public InterfaceTest {
 protected:
  ScrollTest() {
    // A row that scrolls sideways, and many plain ones below it.
    row = Ui(list.AddScrollRow());
    Ui(row.GetScrollView()).Height(60);
    for (int i = 0; i < 12; ++i) items.push_back(&row.AddButton("Item", [this] { ++clicks; }));
    for (int i = 0; i < 30; ++i) rows.push_back(&list.AddButton("Row", [this] { ++clicks; }));
    app.RunFrames(2);
  }

  int clicks = 0;
  Ui list = screen.AddScrollColumn();
  Ui row = list;
  ScrollView& outer = list.GetScrollView();
  std::vector<Button*> items, rows;
};

TEST_F(ScrollTest, ADragMovesTheListAndPressesNothing) {
  EXPECT_EQ(outer.NormalizedPosition().y, 1);
  Drag(*rows[3], {0, 100});
  EXPECT_LT(outer.NormalizedPosition().y, 0.99f);
  EXPECT_EQ(clicks, 0);
  Tap(*rows[5]);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, TheFirstMovementDecidesWhichListScrolls) {
  ScrollView& inner = row.GetScrollView();
  ASSERT_NE(&inner, &outer);
  // Mostly sideways, then far upwards: the whole drag stays with the row.
  Vector2 start = Center(*items[1]);
  player.Down(1, start).Move(1, start + Vector2(-40, 5)).Finish();
  app.RunFrame();
  player.Move(1, start + Vector2(-100, 300)).Finish();
  player.Up(1).Finish();
  EXPECT_GT(inner.NormalizedPosition().x, 0);
  EXPECT_EQ(outer.NormalizedPosition().y, 1);
  float before = inner.NormalizedPosition().x;
  inner.SetVelocity({});
  Drag(*items[2], {5, 80});
  EXPECT_LT(outer.NormalizedPosition().y, 1);
  EXPECT_NEAR(inner.NormalizedPosition().x, before, 0.01f);
  EXPECT_EQ(clicks, 0);
}

TEST_F(ScrollTest, PositionsRunFromTheBottomToTheTop) {
  outer.SetVerticalPosition(0);
  app.RunFrame();
  EXPECT_NEAR(ScreenRect(*rows.back()).y, 0, 0.5f);
  EXPECT_NEAR(outer.NormalizedPosition().y, 0, 1e-4f);
  outer.ScrollTo(*RectTransform::Of(rows[0]->Object()));
  EXPECT_NEAR(ScreenRect(*rows[0]).Max().y, 844, 0.5f);
  row.GetScrollView().SetHorizontalPosition(0.5f);
  EXPECT_NEAR(row.GetScrollView().NormalizedPosition().x, 0.5f, 1e-4f);
}

TEST_F(ScrollTest, AListThatGetsShorterComesBackIntoView) {
  outer.SetVerticalPosition(0);
  for (size_t i = 3; i < rows.size(); ++i) rows[i]->Object().Destroy();
  app.RunFrames(3);
  EXPECT_NEAR(ScreenRect(row.GetScrollView()).Max().y, 844, 0.5f);
  Drag(*rows[1], {0, 200});
  app.RunFrames(60);
  EXPECT_NEAR(ScreenRect(row.GetScrollView()).Max().y, 844, 0.5f) << "it springs back";
}

TEST_F(ScrollTest, TheWheelTurnsWhatCanTurn) {
  player.Move(1, Center(*rows[2])).Scroll({0, -2}).Finish();
  EXPECT_LT(outer.NormalizedPosition().y, 1);
  // Over a row, too, the page goes on, to its end and no further.
  const ScrollView& inner = row.GetScrollView();
  outer.SetVerticalPosition(1);
  app.RunFrame();
  player.Move(1, Center(*items[1])).Scroll({0, -0.2f}).Finish();
  EXPECT_LT(outer.NormalizedPosition().y, 1);
  player.Move(1, Center(*items[1])).Scroll({0, 4}).Finish();
  EXPECT_EQ(outer.NormalizedPosition().y, 1);
  EXPECT_EQ(inner.NormalizedPosition().x, 0);
  player.Scroll({2, 0}).Finish();
  EXPECT_GT(inner.NormalizedPosition().x, 0) << "a wheel that turns sideways";
  // On a page that fits, the wheel is free for the row.
  row.GetScrollView().SetHorizontalPosition(0);
  for (Button* each : rows) each->Object().Destroy();
  app.RunFrames(2);
  player.Move(1, Center(*items[1])).Scroll({0, -2}).Finish();
  EXPECT_GT(inner.NormalizedPosition().x, 0);
}

}  // namespace
}  // namespace Engine
