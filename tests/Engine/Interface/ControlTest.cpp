/*
 * Operates toggles, buttons, sliders, joysticks, dropdowns and labels through simulated touches
 * and checks both their state and the callbacks they make. Controls are added to the screen first
 * and then get a frame before they are touched. Values set by code in a silent way must change the
 * state without a callback, and many tests compare the two ways.
 */
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Text/Strings.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ControlTest : public InterfaceTest {
 protected:
  std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }
  std::vector<std::string> journal;
};

class ToggleGroupTest : public ControlTest {
 protected:
  // The name is captured by value, because the callback is kept by the toggle and runs long after
  // this call.
  Toggle& AddToggle(const std::string& name) {
    return column.AddTab(name, &group,
                         [this, name](bool on) { journal.push_back(name + (on ? " on" : " off")); });
  }
  // The column comes before the group, since members are initialised in this order and the group
  // is taken from the column.
  Ui column = screen.AddColumn();
  ToggleGroup& group = column.Get<ToggleGroup>();
};

TEST_F(ToggleGroupTest, OneOnSwitchesTheOthersOff) {
  Toggle &a = AddToggle("a"), &b = AddToggle("b");
  app.RunFrame();
  Tap(a);
  Tap(b);
  // The old toggle reports off before the new one reports on, so listeners do not see two on at
  // once.
  EXPECT_THAT(TakeJournal(), ElementsAre("a on", "a off", "b on"));
  a.SetOnSilently(true);
  EXPECT_FALSE(b.IsOn());
  a.SetOn(true);
  EXPECT_THAT(TakeJournal(), IsEmpty()) << "silent, and then nothing new";
}

TEST_F(ToggleGroupTest, TheLastOneStaysOnUnlessAllMayBeOff) {
  Toggle& a = AddToggle("a");
  app.RunFrame();
  Tap(a);
  // A tap on the only toggle that is on cannot switch it off, but it is reported again as a
  // choice.
  Tap(a);
  EXPECT_TRUE(a.IsOn());
  EXPECT_THAT(TakeJournal(), ElementsAre("a on", "a on")) << "chosen once more";
  group.allowsAllOff = true;
  Tap(a);
  EXPECT_EQ(group.Current(), nullptr);
  EXPECT_THAT(TakeJournal(), ElementsAre("a off"));
}

TEST_F(ToggleGroupTest, DestroyedTogglesLeaveAtOnceAndInSilence) {
  group.allowsAllOff = true;
  AddToggle("old").SetOn(true);
  app.RunFrame();
  TakeJournal();
  column.Object().DestroyChildren();
  // The new toggle joins in the same frame in which the old ones are destroyed. The group must
  // have forgotten them already, and "old off" must not be reported.
  Toggle& fresh = AddToggle("new");
  EXPECT_EQ(group.Current(), nullptr);
  fresh.SetOn(true);
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("new on"));
  EXPECT_EQ(group.Current(), &fresh);
}

TEST_F(ControlTest, SwitchedOffControlsCatchTouchesWithoutReacting) {
  int clicks = 0;
  Button& button = screen.AddButton("Go", [&] { ++clicks; });
  app.RunFrame();
  Tap(button);
  button.SetInteractable(false);
  Tap(button);
  button.Click();
  button.SetInteractable(true);
  // The button itself is on again here; now the group around it blocks the tap. Only the first of
  // all the attempts counts.
  screen.Get<OpacityGroup>().SetInteractable(false);
  Tap(button);
  EXPECT_EQ(clicks, 1);
  EXPECT_TRUE(app.System<Input>().IsOverInterface(Center(button)));
}

TEST_F(ControlTest, SlidersClampAndFollowTheFinger) {
  std::vector<float> values;
  Slider& slider = screen.AddSlider(10, 20, 12, [&](float value) { values.push_back(value); });
  app.RunFrame();
  slider.SetValueSilently(50);
  EXPECT_EQ(slider.Value(), 20);
  slider.SetValue(20);
  EXPECT_THAT(values, IsEmpty());
  // A tap in the middle of a range from 10 to 20 gives 15.
  Tap(slider);
  EXPECT_THAT(values, ElementsAre(15));
  Drag(slider, {500, 0});
  EXPECT_EQ(slider.Value(), 20);
  // NAN compares false with everything and could slip through a plain clamp; it has to end at the
  // lower bound.
  slider.SetValueSilently(NAN);
  EXPECT_EQ(slider.Value(), 10);
}

TEST_F(ControlTest, TheJoystickFollowsTheFingerAndComesBack) {
  Joystick& stick = screen.AddJoystick(100);
  app.RunFrame();
  // The finger goes far beyond the stick, whose deflection is limited to length 1.
  player.Down(1, Center(stick)).Move(1, Center(stick) + Vector2(300, 0)).Finish();
  EXPECT_EQ(stick.Deflection(), Vector2(1, 0));
  EXPECT_TRUE(stick.IsTouched());
  player.Up(1).Finish();
  EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
  stick.isLockedToDefaultOffset = true;
  player.Down(1, Center(stick) + Vector2(20, 0)).Finish();
  EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
}

TEST_F(ControlTest, ANewJoystickTakesTheThumbOfTheOldOne) {
  Joystick& old = screen.AddJoystick(100);
  app.RunFrame();
  const Vector2 place = Center(old);
  // The finger stays down while its joystick is destroyed. The new one takes it up without a new
  // touch and still measures from where the finger first came down.
  player.Down(1, place).Move(1, place + Vector2(300, 0)).Finish();
  old.Object().Destroy();
  app.RunFrame();
  Joystick& stick = screen.AddJoystick(100);
  app.RunFrames(2);
  EXPECT_EQ(stick.Deflection(), Vector2(1, 0));
  player.Move(1, place + Vector2(0, 300)).Finish();
  EXPECT_EQ(stick.Deflection(), Vector2(0, 1));
  player.Up(1).Finish();
  EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
}

TEST_F(ControlTest, AStillThumbFindsTheJoystickAgain) {
  Joystick& stick = screen.AddJoystick(100);
  app.RunFrame();
  player.Down(1, Center(stick)).Move(1, Center(stick) + Vector2(300, 0)).Finish();
  // A joystick that is switched off must return to rest even though the finger is still held.
  const auto leave = [&] {
    stick.Object().SetActive(false);
    app.RunFrame();
    EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
  };
  leave();
  stick.Object().SetActive(true);
  app.RunFrame();
  EXPECT_EQ(stick.Deflection(), Vector2(1, 0));
  stick.SetInteractable(false);
  app.RunFrame();
  EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
  stick.SetInteractable(true);
  app.RunFrame();
  EXPECT_EQ(stick.Deflection(), Vector2(1, 0));
  // One that has gone meanwhile does not.
  leave();
  player.Up(1).Finish();
  app.RunFrame();
  stick.Object().SetActive(true);
  app.RunFrames(2);
  EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
  EXPECT_FALSE(stick.IsTouched());
  // Another one at the same place may take it over, and lets go of it, too.
  player.Down(1, Center(stick)).Finish();
  leave();
  // The touch ends and another begins under the same id while the joystick is hidden. It must not
  // get stuck on the id, but come to rest once the second touch lifts.
  player.Up(1).Finish();
  player.Down(1, Center(stick)).Move(1, Center(stick) + Vector2(300, 0)).Finish();
  stick.Object().SetActive(true);
  app.RunFrames(2);
  player.Up(1).Finish();
  app.RunFrame();
  EXPECT_EQ(stick.Deflection(), Vector2(0, 0));
}

TEST_F(ControlTest, ADropdownChoosesFromItsList) {
  std::vector<int> chosen;
  Dropdown& dropdown =
      screen.AddDropdown({"Red", "Green", "Blue"}, -1, [&](int index) { chosen.push_back(index); });
  app.RunFrame();
  Tap(dropdown);
  ASSERT_TRUE(dropdown.IsOpen());
  app.RunFrame();
  auto rows = screen.Object().FindChild("Options")->AllInChildren<Button>();
  ASSERT_EQ(rows.size(), 4u) << "three and the background";
  // The background is the first button found, so rows[2] is the option with index 1, "Green".
  Tap(*rows[2]);
  EXPECT_THAT(chosen, ElementsAre(1));
  EXPECT_EQ(dropdown.label->Text(), "Green");
  EXPECT_FALSE(dropdown.IsOpen());
  // New options make the old index meaningless, so it falls back to -1, nothing chosen, without a
  // callback.
  dropdown.SetOptions({"One"});
  EXPECT_EQ(dropdown.Index(), -1);
  EXPECT_THAT(chosen, ElementsAre(1)) << "new options are silent";
}

TEST_F(ControlTest, LoadedDataSetsTheTheme) {
  // By itself: other data needs kinds that only the app knows.
  const TemporaryFolder folder;
  // The path is relative, so the test has to run from the folder that contains data.
  Files::WriteText(folder.path / "theme.json", Files::ReadText("data/theme.json"));
  app.assets.LoadFolder(folder.path);
  app.assets.Link();
  EXPECT_EQ(&InterfaceTheme::Get(), app.assets.Get<InterfaceTheme>("default").get());
  EXPECT_EQ(Color(InterfaceTheme::Get().onAccent), Color::White);
}

TEST_F(ControlTest, PlainLabelsShowTagsAndRichOnesReadThem) {
  const std::string text = "<b>5</b> < 6<br><size=40>x</size><oops>";
  Label& plain = screen.AddText(text);
  RichLabel& rich = screen.AddRichText(text);
  EXPECT_EQ(plain.CharacterCount(), int(text.size()));
  // The line break counts as one character, and the lone "<" and the unknown tag remain as text,
  // 13 characters in all.
  EXPECT_EQ(rich.CharacterCount(), int(std::string("5 < 6\nx<oops>").size()));
  EXPECT_TRUE(rich.GetLayout().Looks()[0].style.bold);
  // Only the outer tag is read. The escaped part shows all its characters: 3 + 4 + 4 = 11.
  rich.SetText("<s>" + EscapeMarkup("<b>name</b>") + "</s>");
  EXPECT_EQ(rich.CharacterCount(), 11) << "a player's tags stay text";
  EXPECT_TRUE(rich.GetLayout().Looks()[0].struckThrough);
}

}  // namespace
}  // namespace Engine
