#include "Engine/Interface/Mask.h"
#include "Engine/Interface/Pointer.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PointerTest : public InterfaceTest {
 protected:
  void Watch(const Ui& element, const std::string& name) {
    PressEvents& events = element.Get<PressEvents>();
    auto note = [this, name](const char* what) {
      return [this, name, what](const Pointer&) { journal.push_back(name + " " + what); };
    };
    events.onDown.Add(note("down"));
    events.onUp.Add(note("up"));
    events.onEnter.Add(note("enter"));
    events.onExit.Add(note("exit"));
    events.onClick.Add(note("click"));
  }
  std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }
  std::vector<std::string> journal;
};

TEST_F(PointerTest, EveryComponentOfTheNearestElementWithAHandlerIsTold) {
  Button& button = screen.AddButton("Go");
  button.onClick.Add([this] { journal.push_back("button"); });
  Watch(Ui(button), "events");
  Watch(screen, "screen");
  app.RunFrame();
  Tap(button);
  EXPECT_THAT(TakeJournal(), ElementsAre("events enter", "screen enter", "events down", "events up", "button",
                                         "events click", "events exit", "screen exit"));
  // Left before it was let go.
  player.Down(1, Center(button)).Move(1, {5, 5}).Up(1).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("events enter", "screen enter", "events down", "events exit",
                                         "screen exit", "events up"));
}

TEST_F(PointerTest, AHandlerThatFailsOrDestroysStopsNobodyElse) {
  Button& first = screen.AddButton("Go");
  first.onClick.Add([&] {
    first.Object().Destroy();
    throw ArgumentError("thrown on purpose");
  });
  app.RunFrame();
  Vector2 place = Center(first);
  player.Tap(place).Finish();
  player.Tap(place).Finish();
  EXPECT_EQ(system.FindAt(place), nullptr);
}

TEST_F(PointerTest, WhatLiesInFrontHiddenOrMaskedDecidesWhoIsHit) {
  screen.AddPanel("Back").Background(Color::White);
  Ui window = screen.AddPanel("Window");
  window.Element().Fill(0, 400, 0, 0);
  window.Get<Mask>();
  Ui front = window.AddPanel("Front").Background(Color::White);
  front.Element().Fill(0, -400, 0, 0);
  app.RunFrame();
  auto hit = [&](const Vector2& point) {
    Graphic* found = system.FindAt(point);
    return found ? found->Object().name : "";
  };
  EXPECT_EQ(hit({100, 600}), "Front");
  EXPECT_EQ(hit({100, 200}), "Back") << "cut off by the mask";
  OpacityGroup& group = window.Get<OpacityGroup>();
  group.catchesPointers = false;
  EXPECT_EQ(hit({100, 600}), "Back");
}

TEST_F(PointerTest, ANestedCanvasStandsInItsOwnOrderAndCanBeHidden) {
  Ui low = screen.AddPanel("Low").Background(Color::White);
  Ui high = screen.AddPanel("High").Background(Color::White);
  app.RunFrame();
  EXPECT_EQ(&system.FindAt({50, 50})->Object(), &high.Object());
  Canvas& canvas = low.Object().AddComponentWith<Canvas>([](Canvas& nested) {
    nested.ownOrder = true;
    nested.sortingOrder = 10;
  });
  EXPECT_EQ(&system.FindAt({50, 50})->Object(), &low.Object());
  canvas.SetEnabled(false);
  EXPECT_EQ(&system.FindAt({50, 50})->Object(), &high.Object());
  EXPECT_TRUE(low.Object().IsLive()) << "its elements live on";
}

TEST_F(PointerTest, ThingsOfTheWorldTakePartWhereThereIsNoInterface) {
  SceneObject& thing = app.scenes.Active().Create("Thing");
  Watch(Ui(thing), "thing");
  system.pointers.AddHitTester(thing, [&](const Vector2& point) { return point.x < 100 ? &thing : nullptr; });
  Button& button = screen.AddButton("Go");
  Ui(button).At({0, 0});
  app.RunFrame();
  EXPECT_FALSE(app.System<Input>().IsOverInterface({50, 400}));
  EXPECT_TRUE(app.System<Input>().IsOverInterface(Center(button)));
  player.Tap({50, 400}).Finish();
  EXPECT_THAT(TakeJournal(),
              ElementsAre("thing enter", "thing down", "thing up", "thing click", "thing exit"));
  Tap(button);
  EXPECT_THAT(TakeJournal(), IsEmpty());
}

}  // namespace
}  // namespace Engine
