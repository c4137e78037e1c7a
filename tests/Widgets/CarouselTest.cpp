#include "Engine/Core/Fields.h"
#include "Engine/Core/Json.h"
#include "Engine/Interface/Mask.h"
#include "Widgets/ScrollHelper.h"
#include "Widgets/ScrollSnap.h"
#include "Widgets/ScrollTabBar.h"
#include "Widgets/SlideMenu.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

using Engine::Ui;
using Engine::Vector2;
using testing::ElementsAre;
using testing::IsEmpty;

class CarouselTest : public Engine::InterfaceTest {
 protected:
  // Three elements, 100 wide, with the middle one selected.
  ScrollSnap& AddSnap() {
    const Ui bar = screen.AddPanel("Snap").Background(Engine::Color::Clear).At({0.5f, 0.5f}).Size(300, 60);
    const Ui content = bar.AddPanel("Content");
    content.Element().SetAnchors({0, 0}, {0, 1});
    content.Element().SetPivot({0, 0.5f});
    auto& snap = bar.Object().AddComponentWith<ScrollSnap>([&](ScrollSnap& made) {
      made.content = &content.Element();
      made.viewport = &bar.Element();
      made.spacing = 0;
    });
    for (int i = 0; i < 3; ++i) {
      Engine::SceneObject& object = content.Object().AddChild("");
      Engine::RectTransform::GetOrAdd(object).SetSize({100, 40});
      snap.AddElement(object.AddComponent<SelectableBarElement>(), false);
    }
    snap.RecalculateLayout(0);
    snap.SelectElementAt(1, true, true);
    Listen(snap);
    return snap;
  }
  void Listen(ScrollSnap& snap) {
    snap.onElementSelected.Add([this](int index) { told.push_back("+" + std::to_string(index)); });
    snap.onElementDeselectedEvent.Add([this](int index) { told.push_back("-" + std::to_string(index)); });
  }
  // Slowly, and held at the end, so that it is no flick.
  void Pull(const Engine::Component& bar, float by) {
    player.Drag(Center(bar), Center(bar) + Vector2(by, 0), 1).Wait(0.1f).Finish();
    app.RunFrames(90);
  }
  std::vector<std::string> told;
};

TEST_F(CarouselTest, ASnapScrollerLeavesAnElementThatWasSwipedFarEnough) {
  struct Case {
    float by;
    int selected;
  };
  ScrollSnap& snap = AddSnap();
  for (const Case& each : {Case{-20, 2}, Case{20, 0}, Case{-10, 1}, Case{10, 1}}) {
    snap.SelectElementAt(1, true, false);
    Pull(snap, each.by);
    EXPECT_EQ(snap.SelectedIndex(), each.selected) << each.by;
    EXPECT_NEAR(Center(*snap.SnappedElement()).x, Center(snap).x, 0.5f) << each.by;
  }
  EXPECT_THAT(told, ElementsAre("-1", "+2", "-1", "+0"));
}

TEST_F(CarouselTest, ASnapScrollerTellsOfATapOnceAndThenMoves) {
  ScrollSnap& snap = AddSnap();
  player.Tap(Center(snap) + Vector2(100, 0)).Finish();
  EXPECT_THAT(told, ElementsAre("-1", "+2"));
  app.RunFrames(60);
  EXPECT_NEAR(Center(*snap.SnappedElement()).x, Center(snap).x, 0.5f);
  Tap(*snap.SnappedElement());
  app.RunFrames(60);
  EXPECT_THAT(told, ElementsAre("-1", "+2"));
  snap.SelectElementAt(-5, false, true);
  app.RunFrames(90);
  EXPECT_THAT(told, ElementsAre("-1", "+2", "-2", "+0"));
}

TEST_F(CarouselTest, ASnapScrollerKeepsItsSelectionWhenTheListChanges) {
  ScrollSnap& snap = AddSnap();
  const SelectableBarElement* middle = snap.SnappedElement();
  auto& added = snap.content->Object().AddChild("").AddComponent<SelectableBarElement>();
  snap.AddElementAt(added, 0, true);
  EXPECT_EQ(snap.SnappedElement(), middle);
  snap.RemoveElementAt(0, true, true);
  EXPECT_EQ(snap.SnappedElement(), middle);
  EXPECT_THAT(told, IsEmpty());
  snap.RemoveElementAt(1, true, true);
  snap.RemoveElementAt(1, true, true);
  EXPECT_THAT(told, ElementsAre("+1", "+0")) << "the successor, then what is left";
  snap.RemoveElementAt(0, true, true);
  Pull(snap, 30);
  EXPECT_EQ(snap.SnappedElement(), nullptr);
}

TEST_F(CarouselTest, TabsScrollBetweenTheirEndsAndSelectWhatIsTapped) {
  auto& tabs = TextScrollTabBar::AddTo(screen);
  Ui(tabs).At({0.5f, 0.5f}).Width(300);
  std::vector<std::string> chosen;
  tabs.onElementSelectedEvent.Add([&](int, const std::string& title) { chosen.push_back(title); });
  tabs.Populate({"One", "Two"}, true);
  EXPECT_FALSE(tabs.scrollIndicator->IsActive());
  Pull(tabs, -80);
  EXPECT_NEAR(tabs.content->AnchoredPosition().x, 0, 0.2f);

  tabs.Clear();
  tabs.Populate({"Animals", "Buildings", "Characters", "Decorations"}, true);
  EXPECT_TRUE(tabs.scrollIndicator->IsActive());
  player.Drag(Center(tabs), Center(tabs) - Vector2(290, 0), 0.2f).Finish();
  app.RunFrames(120);
  EXPECT_NEAR(tabs.content->AnchoredPosition().x, 300 - tabs.content->Width() - 45, 1);
  Tap(*tabs.Elements().back());
  EXPECT_THAT(chosen, ElementsAre("One", "Animals", "Decorations"));
}

TEST_F(CarouselTest, EachOfTwoNestedListsGetsItsOwnDrags) {
  const Ui list = screen.AddScrollColumn();
  const Ui strip = list.AddPanel("Strip").Background(Engine::Color::White).Height(80);
  for (int i = 0; i < 20; ++i) list.AddButton("Row");
  const Ui items = strip.AddPanel("Items");
  items.Element().SetAnchors({0, 0}, {0, 1});
  items.Element().SetPivot({0, 0.5f});
  items.Element().SetSize({1000, 80});
  auto& inner = strip.Get<ScrollRectNested>();
  inner.content = &items.Element();
  inner.horizontal = true;
  inner.vertical = false;
  int begun = 0;
  inner.onBeginDrag.Add([&] { ++begun; });
  app.RunFrame();
  const Engine::ScrollView& outer = list.GetScrollView();

  Drag(inner, {-100, 30});
  EXPECT_GT(inner.NormalizedPosition().x, 0.1f);
  EXPECT_EQ(outer.NormalizedPosition().y, 1);
  const float before = inner.NormalizedPosition().x;
  Drag(inner, {-30, 100});
  Drag(inner, {-30, 300});
  EXPECT_EQ(inner.NormalizedPosition().x, before);
  EXPECT_LT(outer.NormalizedPosition().y, 0.9f);
  EXPECT_EQ(begun, 1);
}

TEST_F(CarouselTest, ACarouselInAListLeavesItTheUprightDrags) {
  const Ui list = screen.AddScrollColumn();
  auto& snap = TextScrollSnap::AddTo(list);
  snap.Populate({"One", "Two", "Three"}, true);
  for (int i = 0; i < 20; ++i) list.AddButton("Row");
  app.RunFrame();
  Drag(snap, {0, 200});
  app.RunFrames(60);
  EXPECT_LT(list.GetScrollView().NormalizedPosition().y, 0.9f);
  EXPECT_EQ(snap.SelectedIndex(), 0);
}

TEST_F(CarouselTest, AListShowsARowThatWasJustAdded) {
  const Ui list = screen.AddScrollColumn().Spacing(0);
  auto& helper = list.Get<ScrollHelper>();
  helper.scrollRect = &list.GetScrollView();
  Engine::Button* row = nullptr;
  for (int i = 0; i < 40; ++i) row = &list.AddButton("Row");
  helper.ScrollTo(*Engine::RectTransform::Of(row->Object()));
  app.RunFrames(3);
  EXPECT_LT(list.GetScrollView().NormalizedPosition().y, 0.05f);
  EXPECT_GT(Center(*row).y, 0);
}

// ---- The menu that slides up

class SlideMenuTest : public CarouselTest {
 protected:
  SlideMenuTest() {
    menu.ShowMenu(SlideMenu::CategorizedData{
        "All", {"", "Animals", "", "Plants"}, {Entry("Stone", 0), Entry("Tree", 3), Entry("Cat", 1)}});
    Listen();
    app.RunFrames(20);
  }
  static SlideMenu::SlideMenuElementData Entry(const char* title, int category) {
    return {Engine::Color::Red, title, "", title, 0, category};
  }
  void Listen() {
    menu.onElementClickedEvent.Add([this](const auto& data) { told.push_back(data.title); });
  }
  std::vector<std::string> Rows() {
    std::vector<std::string> rows;
    for (const auto* row : menu.Object().AllInChildren<SlideMenuElement>())
      rows.push_back(row->titleText->Text());
    return rows;
  }
  void TapRow(int index) { Tap(*menu.Object().AllInChildren<SlideMenuElement>()[size_t(index)]); }

  SlideMenu& menu = SlideMenu::AddTo(screen);
};

TEST_F(SlideMenuTest, EachCategoryHasATab) {
  EXPECT_THAT(Rows(), ElementsAre("Stone", "Tree", "Cat"));
  const auto& tabs = menu.tabBar->Elements();
  ASSERT_EQ(tabs.size(), 3u);
  Tap(*tabs[1]);
  EXPECT_THAT(Rows(), ElementsAre("Cat"));
  Tap(*tabs[2]);
  EXPECT_THAT(Rows(), ElementsAre("Tree"));
}

TEST_F(SlideMenuTest, ADesignerListsItsEntries) {
  TextActionsSO listed;
  Engine::FromValue(
      listed,
      Engine::Json::Parse(R"({"TextActions": [{"title": "Say", "categoryIndex": 1}, {"title": "Ask"}]})"));
  menu.ShowMenu(SlideMenu::CategorizedData{"All", {"", "Speech"}, listed.textActions});
  app.RunFrames(20);
  EXPECT_THAT(Rows(), ElementsAre("Say", "Ask"));
  Tap(*menu.tabBar->Elements().at(1));
  EXPECT_THAT(Rows(), ElementsAre("Say"));
}

TEST_F(SlideMenuTest, TheFirstTapChoosesAndCloses) {
  TapRow(1);
  app.RunFrames(3);
  TapRow(0);
  EXPECT_THAT(told, ElementsAre("Tree"));
  app.RunFrames(20);
  EXPECT_FALSE(menu.rootObject->Object().IsActive());
  EXPECT_THAT(Rows(), IsEmpty());
}

TEST_F(SlideMenuTest, OpenedAgainWhileItClosesItStays) {
  TapRow(0);
  menu.ShowMenu({{"Next", {Entry("Boat", 0)}}});
  Listen();
  app.RunFrames(30);
  EXPECT_THAT(Rows(), ElementsAre("Boat"));
  TapRow(0);
  EXPECT_THAT(told, ElementsAre("Stone", "Boat"));
}

TEST_F(SlideMenuTest, AScreenThatGoesTakesTheClosingMenuAlong) {
  TapRow(0);
  app.RunFrames(3);
  screen.Hidden();
  app.RunFrame();
  screen.Hidden(false);
  EXPECT_FALSE(menu.rootObject->Object().IsActive());

  screen.Hidden();
  menu.ShowMenu({{"Next", {Entry("Boat", 0)}}});
  Listen();
  screen.Hidden(false);
  app.RunFrame();
  EXPECT_THAT(Rows(), ElementsAre("Boat"));
  TapRow(0);
  screen.Hidden();
  screen.Hidden(false);
  menu.ShowMenu({{"Next", {Entry("Boat", 0)}}});
  screen.Hidden();
  menu.Hide();
  screen.Hidden(false);
  EXPECT_FALSE(menu.rootObject->Object().IsActive());
  EXPECT_THAT(told, ElementsAre("Stone", "Boat"));
}

TEST_F(CarouselTest, ACarouselThatWasFilledWhileHiddenStandsRight) {
  const Ui page = screen.AddColumn().Hidden();
  auto& snap = TextScrollSnap::AddTo(page);
  auto& tabs = TextScrollTabBar::AddTo(page);
  snap.Populate({"One", "Two", "Three"}, true);
  tabs.Populate({"Animals", "Buildings", "Characters", "Decorations"}, true);
  page.Hidden(false);
  app.RunFrames(3);
  EXPECT_NEAR(Center(*snap.SnappedElement()).x, Center(snap).x, 0.5f);
  EXPECT_TRUE(tabs.scrollIndicator->IsActive());
  EXPECT_NEAR(ScreenRect(*tabs.Elements()[0]).height, 48, 1);
  Tap(*tabs.Elements()[1]);
  EXPECT_EQ(tabs.SelectedIndex(), 1);
}

}  // namespace
}  // namespace Kelbo
