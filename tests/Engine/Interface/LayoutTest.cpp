#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class LayoutTest : public InterfaceTest {
 protected:
  static std::vector<float> Tops(const Ui& column) {
    std::vector<float> tops;
    for (SceneObject* child : column.Object().Children())
      if (child->IsActive() && !child->IsDying()) {
        auto corners = RectTransform::Of(*child)->WorldCorners();
        tops.push_back(844 - corners[1].y);
      }
    return tops;
  }
};

TEST_F(LayoutTest, WhatIsLeftOverGoesToThoseWhoWishForIt) {
  Ui row = screen.AddRow().Spacing(10).Padding({20, 0});
  Ui fixed = row.AddPanel().Width(50).Height(40);
  Ui one = row.AddPanel().Width(0).Grow(1);
  Ui three = row.AddPanel().Width(0).Grow(3);
  app.RunFrame();
  EXPECT_EQ(ScreenRect(fixed.Element()), Rect(20, 402, 50, 40)) << "a fixed height is not stretched";
  EXPECT_EQ(ScreenRect(one.Element()), Rect(80, 0, 70, 844));
  EXPECT_EQ(ScreenRect(three.Element()), Rect(160, 0, 210, 844));
}

TEST_F(LayoutTest, AListRefilledWithinAFrameHoldsOnlyTheNewRows) {
  Ui list = screen.AddColumn().Spacing(5);
  auto refill = [&](int count) {
    list.Object().DestroyChildren();
    for (int i = 0; i < count; ++i) list.AddPanel().Height(30);
  };
  refill(4);
  app.RunFrame();
  refill(2);
  InterfaceSystem::RebuildLayout(list);
  EXPECT_EQ(list.Object().Children().size(), 6u) << "the old rows are still there";
  EXPECT_THAT(Tops(list), ElementsAre(0, 35));
  app.RunFrame();
  EXPECT_THAT(Tops(list), ElementsAre(0, 35));
  Ui(*list.Object().Children()[0]).Hidden();
  app.RunFrame();
  EXPECT_THAT(Tops(list), ElementsAre(0));
  Ui(*list.Object().Children()[0]).Hidden(false).Get<LayoutElement>().SetIgnored(true);
  app.RunFrame();
  EXPECT_EQ(Tops(list)[1], 0) << "no room for what is ignored";
}

TEST_F(LayoutTest, ATextGetsTheHeightThatItsWidthNeeds) {
  Ui card = screen.AddCard().FitContents();
  card.Element().SetAnchors({0, 1}, {1, 1});
  Label& label = card.AddText("Short");
  app.RunFrame();
  float oneLine = card.Element().Height();
  label.SetText("A text that is much too long for a single line on such a narrow screen");
  InterfaceSystem::RebuildLayout(card);
  float twoLines = card.Element().Height();
  EXPECT_GT(twoLines, oneLine + 10);
  EXPECT_EQ(RectTransform::Of(label.Object())->Height(), label.PreferredHeight());
  // The narrower the card, the higher; nobody asks for it.
  card.Element().SetOffsets({100, 0}, {-100, card.Element().Height()});
  app.RunFrame();
  EXPECT_GT(card.Element().Height(), twoLines + 10);
}

TEST_F(LayoutTest, NestedGroupsInPlainElementsFollowInTheSameFrame) {
  Ui row = screen.AddRow().Spacing(0);
  Ui plain = row.AddPanel().Width(0).Grow();
  Ui inner = plain.AddColumn().Spacing(0);
  Ui box = inner.AddPanel().Height(10);
  row.AddPanel().Width(90);
  int layouts = 0;
  system.onAfterLayout.Add([&] { ++layouts; });
  app.RunFrame();
  EXPECT_EQ(box.Element().Width(), 300);
  EXPECT_EQ(layouts, 1);
}

TEST_F(LayoutTest, GridsFillRowsFromTheTopLeft) {
  Ui grid = screen.AddGrid({100, 50}).Spacing(10).FitContents();
  for (int i = 0; i < 5; ++i) grid.AddPanel();
  app.RunFrame();
  EXPECT_EQ(grid.Element().Height(), 110) << "three fit into 390";
  RectTransform& last = *RectTransform::Of(*grid.Object().Children()[4]);
  EXPECT_EQ(last.AnchoredPosition(), Vector2(160, -85));
  grid.Get<GridLayout>().columns = 2;
  grid.Get<GridLayout>().stretches = true;
  grid.Get<GridLayout>().MarkChanged();
  app.RunFrame();
  EXPECT_EQ(last.Size(), Vector2(190, 50));
  EXPECT_EQ(grid.Element().Height(), 170);
}

}  // namespace
}  // namespace Engine
