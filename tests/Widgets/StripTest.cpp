#include "Engine/Rendering/Sprite.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/ZuboButton.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

struct Item final : IDataProvider, IDeletableDataProvider, IOverrideDataProvider {
  explicit Item(std::string text, bool flag = true) : title(std::move(text)), flag(flag) {}
  std::string Title() const override { return title; }
  bool CanDelete() const override { return flag; }
  bool IsOverriden() const override { return flag; }
  std::string title;
  bool flag;
};

class StripTest : public Engine::InterfaceTest {
 protected:
  ToggleStrip& Add(std::shared_ptr<Engine::Template> item, StripChoice choice) {
    ToggleStrip& strip = ToggleStrip::AddTo(screen.AddColumn(), std::move(item), choice);
    strip.onSelectionChanged.Add([&](int i) { Say("on", i); });
    strip.onToggleDeselected.Add(
        [&, this](int i) { Say(strip.CurrentSelection() == i ? "off" : "off?", i); });
    strip.onToggleDeleted.Add([&](int i) { Say("delete", i); });
    strip.onLongPress.Add([&](int i) { Say("long", i); });
    strip.Init(items);
    app.RunFrame();
    return strip;
  }
  void Say(const char* what, int index) { said.push_back(what + std::to_string(index)); }
  std::vector<std::string> Said() { return std::exchange(said, {}); }

  std::vector<Item> list{Item("a", false), Item("b"), Item("c")};
  std::vector<Item*> items{&list[0], &list[1], &list[2]};
  std::vector<std::string> said;
};

TEST_F(StripTest, TapsChooseAsTheStripAllows) {
  struct Case {
    StripChoice choice;
    bool isReselectable;
    std::vector<int> taps;
    std::vector<std::string> said;
    int selection;
  };
  const Case cases[] = {
      {StripChoice::One, false, {0, 0, 2}, {"on0", "on2"}, 2},
      {StripChoice::One, true, {0, 0, 2}, {"on0", "on0", "on2"}, 2},
      {StripChoice::OneOrNone, false, {0, 0, 1, 2}, {"on0", "off0", "on1", "off1", "on2"}, 2},
      {StripChoice::Any, false, {0, 1, 0}, {"on0", "on1", "off?0"}, -1},
  };
  for (const Case& each : cases) {
    ToggleStrip& strip = Add(StripItems::Tile({.isReselectable = each.isReselectable}), each.choice);
    for (int i : each.taps) Tap(*strip.Buttons()[size_t(i)]);
    EXPECT_EQ(Said(), each.said);
    EXPECT_EQ(strip.CurrentSelection(), each.selection);
    strip.Object().Parent()->Destroy();
    app.RunFrame();
  }
}

TEST_F(StripTest, CodeChoosesWithoutAnEcho) {
  ToggleStrip& strip = Add(StripItems::Tile(), StripChoice::One);
  strip.Select(1);
  EXPECT_THAT(Said(), ElementsAre());
  EXPECT_TRUE(dynamic_cast<ZuboToggle&>(*strip.Buttons()[1]).toggle->IsOn());
  strip.ClearSelection();
  EXPECT_EQ(strip.CurrentSelection(), 1) << "one has to stay on";
  EXPECT_THROW(strip.Select(3), Engine::IndexError);

  strip.toggleGroup->allowsAllOff = true;
  strip.ClearSelection();
  EXPECT_EQ(strip.CurrentSelection(), -1);
  EXPECT_FALSE(dynamic_cast<ZuboToggle&>(*strip.Buttons()[1]).toggle->IsOn());
  Said();
  strip.Select(2);
  strip.Init(items);
  EXPECT_EQ(strip.CurrentSelection(), -1);
  EXPECT_THAT(Said(), ElementsAre()) << "buttons that go say nothing";
}

TEST_F(StripTest, AFingerThatStaysChoosesAndHolds) {
  ToggleStrip& strip = Add(StripItems::Tile({.longPress = true}), StripChoice::OneOrNone);
  player.Down(1, Center(*strip.Buttons()[1])).Wait(1.3f).Up(1).Finish();
  EXPECT_THAT(Said(), ElementsAre("on1", "long1"));
  Tap(*strip.Buttons()[1]);
  EXPECT_THAT(Said(), ElementsAre("off1"));
}

TEST_F(StripTest, WhatCanBeDeletedHasABin) {
  ToggleStrip& strip = Add(StripItems::Deletable(), StripChoice::Any);
  const auto bin = [&](int i) {
    return dynamic_cast<ZuboButtonDeletable&>(*strip.Buttons()[size_t(i)]).deleteButton;
  };
  EXPECT_FALSE(bin(0)->Object().IsActive());
  // Lists are filled anew while the button still reports.
  strip.onToggleDeleted.Add([&](int i) {
    items.erase(items.begin() + i);
    strip.Init(items);
  });
  Tap(*bin(1));
  EXPECT_THAT(Said(), ElementsAre("delete1"));
  ASSERT_EQ(strip.Buttons().size(), 2u);
  app.RunFrame();
  Tap(*bin(1));
  EXPECT_THAT(Said(), ElementsAre("delete1"));
  Tap(*strip.Buttons()[0]);
  Tap(*strip.Buttons()[0]);
  EXPECT_THAT(Said(), ElementsAre("on0", "on0"));
}

TEST_F(StripTest, TagsAreWantedUnwantedOrNeither) {
  ToggleStrip& strip = Add(StripItems::Tag(), StripChoice::Any);
  auto& tag = dynamic_cast<ThreeStateToggle&>(*strip.Buttons()[0]);
  for (int i = 0; i < 3; ++i) Tap(tag);
  EXPECT_THAT(Said(), ElementsAre("on0", "on0", "off0"));
  strip.Select(0);
  strip.Select(0);
  EXPECT_EQ(tag.GetState(), ThreeStateToggle::State::Excluded);
  EXPECT_TRUE(tag.states.At(ThreeStateToggle::State::Excluded)->IsActive());
  EXPECT_FALSE(tag.states.At(ThreeStateToggle::State::Selected)->IsActive());
  EXPECT_THAT(Said(), ElementsAre());
}

TEST_F(StripTest, WhatIsOverriddenIsStruckOut) {
  list[1].title = "<b>x";
  ToggleStrip& strip = Add(StripItems::Overridable(), StripChoice::One);
  EXPECT_EQ(strip.Buttons()[0]->text->Text(), "a");
  const std::string struck = strip.Buttons()[1]->text->Text();
  EXPECT_TRUE(struck.starts_with("<s>") && struck.ends_with("</s>")) << struck;
  EXPECT_EQ(struck.find("<b>"), std::string::npos) << "players write no tags";
  const ToggleData plain("plain");
  EXPECT_THROW(strip.Init(std::vector{&plain}), Engine::CastError);
}

TEST_F(StripTest, TheStripScrollsToItsItems) {
  items.assign(30, &list[0]);
  ToggleStrip& strip = Add(StripItems::Tile(), StripChoice::One);
  strip.MoveTo(100);
  EXPECT_FLOAT_EQ(strip.scrollRect->NormalizedPosition().x, 1);
  strip.MoveTo(0);
  EXPECT_FLOAT_EQ(strip.scrollRect->NormalizedPosition().x, 0);
  Drag(*strip.scrollRect, {-200, 0});
  EXPECT_GT(strip.scrollRect->NormalizedPosition().x, 0);
  EXPECT_THAT(Said(), ElementsAre()) << "whoever scrolls chooses nothing";
}

TEST_F(StripTest, ARowThatIsFilledAnewStaysUntilSomethingElseIsChosen) {
  for (int i = 0; i < 30; ++i) list.emplace_back("item " + std::to_string(i));
  items.clear();  // they were elsewhere
  ToggleStrip& strip = Add(StripItems::Tile(), StripChoice::OneOrNone);
  const auto fill = [&](int chosen, const char* subject = "hero") {
    ToggleStrip::Items row;
    for (const Item& item : list) row.push_back(&item);
    strip.Refill(row, chosen, subject);
    app.RunFrames(3);
    return std::lround(strip.scrollRect->content->AnchoredPosition().x);
  };
  const auto start = fill(-1), middle = fill(15);
  EXPECT_NE(middle, start) << "it opens at what is chosen";
  strip.scrollRect->SetHorizontalPosition(0.2f);
  const auto place = fill(15);
  EXPECT_NE(place, middle);
  list.insert(list.begin() + 3, Item("new"));
  EXPECT_EQ(fill(16), place) << "others made another one";
  EXPECT_EQ(fill(-1), place) << "it was deleted";
  Tap(*strip.Buttons()[9]);
  EXPECT_EQ(fill(9), place) << "the player has chosen it here";
  EXPECT_NE(fill(30), place);
  strip.scrollRect->SetHorizontalPosition(0.2f);
  const auto left = std::lround(strip.scrollRect->content->AnchoredPosition().x);
  strip.Object().SetActive(false);
  strip.Object().SetActive(true);
  EXPECT_EQ(fill(-1), left) << "it opens again";
  EXPECT_NE(fill(30), place);
  EXPECT_EQ(fill(-1, "slime"), start);
  list.emplace_back("");
  EXPECT_NE(fill(31, "slime"), start) << "it has no name";

  list.insert(list.begin() + 3, 5, Item("newer"));
  fill(36, "slime");
  const auto elementOf = [](const auto& part) { return Engine::RectTransform::Of(part->Object()); };
  EXPECT_TRUE(
      elementOf(strip.scrollRect)->ContainsScreenPoint(elementOf(strip.Buttons()[36])->ScreenCenter()))
      << "what was in sight stays there";
}

TEST_F(StripTest, AHiddenStripShowsItsLastChoice) {
  ToggleStrip& strip = Add(StripItems::Tile(), StripChoice::OneOrNone);
  strip.Object().SetActive(false);
  strip.Select(1);
  strip.Select(0);
  Said();
  strip.Object().SetActive(true);
  EXPECT_THAT(Said(), ElementsAre());
  EXPECT_EQ(strip.CurrentSelection(), 0);
  for (size_t i : {0, 1, 2})
    EXPECT_EQ(dynamic_cast<ZuboToggle&>(*strip.Buttons()[i]).toggle->IsOn(), i == 0) << i;
}

TEST_F(StripTest, AListenerMayChooseAnother) {
  ToggleStrip& strip = Add(StripItems::Tile(), StripChoice::OneOrNone);
  strip.Select(0);
  strip.onToggleDeselected.Add([&](int) { strip.Select(2); });
  Tap(*strip.Buttons()[0]);
  EXPECT_EQ(strip.CurrentSelection(), 2);

  const Engine::Ui row = screen.AddRow().At({0.5f, 0.2f}).Size(300, 100);
  auto& tabs = row.Get<SimpleToggleStrip>();
  for (int i = 0; i < 3; ++i) tabs.Add(StripItems::Deletable()->Instantiate<ZuboButtonBase>(&row.Object()));
  int asked = 0;
  tabs.onToggleSelected.Add([&](int index) {
    if (index == 2) ++asked, tabs.Select(0);
  });
  tabs.OnToggleSelected(2);
  tabs.OnToggleSelected(2);
  EXPECT_EQ(tabs.CurrentSelection(), 0);
  EXPECT_EQ(asked, 2) << "the way is asked for each time";
}

}  // namespace
}  // namespace Kelbo
