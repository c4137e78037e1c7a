#include <cctype>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Files.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"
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
  Toggle& AddToggle(const std::string& name) {
    return column.AddTab(name, &group,
                         [this, name](bool on) { journal.push_back(name + (on ? " on" : " off")); });
  }
  Ui column = screen.AddColumn();
  ToggleGroup& group = column.Get<ToggleGroup>();
};

TEST_F(ToggleGroupTest, OneOnSwitchesTheOthersOff) {
  Toggle &a = AddToggle("a"), &b = AddToggle("b");
  app.RunFrame();
  Tap(a);
  Tap(b);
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
  Tap(slider);
  EXPECT_THAT(values, ElementsAre(15));
  Drag(slider, {500, 0});
  EXPECT_EQ(slider.Value(), 20);
  slider.SetValueSilently(NAN);
  EXPECT_EQ(slider.Value(), 10);
}

TEST_F(ControlTest, TheJoystickFollowsTheFingerAndComesBack) {
  Joystick& stick = screen.AddJoystick(100);
  app.RunFrame();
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
  Tap(*rows[2]);
  EXPECT_THAT(chosen, ElementsAre(1));
  EXPECT_EQ(dropdown.label->Text(), "Green");
  EXPECT_FALSE(dropdown.IsOpen());
  dropdown.SetOptions({"One"});
  EXPECT_EQ(dropdown.Index(), -1);
  EXPECT_THAT(chosen, ElementsAre(1)) << "new options are silent";
}

class TextFieldTest : public ControlTest {
 protected:
  TextFieldTest() {
    field.onEndEdit.Add([this](const std::string& text) { journal.push_back("end " + text); });
    app.RunFrame();
  }
  // Quick fingers, or a slow machine: all within one frame.
  void Hold(Key modifier, Key key) {
    Input& input = app.System<Input>();
    input.Push(KeyEvent{modifier, true});
    input.Push(KeyEvent{key, true});
    input.Push(KeyEvent{key, false});
    input.Push(KeyEvent{modifier, false});
    app.RunFrame();
  }
  TextField& field = screen.AddInput("Name", [this](const std::string& text) { journal.push_back(text); });
};

TEST_F(TextFieldTest, TypingPassesThroughTheFilter) {
  // Digits, and small letters as capitals.
  field.filter = [](const std::string&, int, char32_t c) -> char32_t {
    return c < 128 && std::isalnum(int(c)) ? char32_t(std::toupper(int(c))) : 0;
  };
  player.Type("x").Finish();
  EXPECT_EQ(field.Text(), "") << "not opened yet";
  Tap(field);
  player.Type("a-1").Type("!").Type("b").Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("A1", "A1B"));
  player.Press(Key::Enter).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("end A1B"));
  field.SetTextSilently("quiet!");
  EXPECT_THAT(TakeJournal(), IsEmpty());
  field.SetText("loud!");
  EXPECT_THAT(TakeJournal(), ElementsAre("loud!")) << "the filter is for what is typed";
}

TEST_F(TextFieldTest, TheCaretMovesByWholeCharacters) {
  field.SetText("a\U0001F600b");
  field.Focus();
  EXPECT_EQ(field.Caret(), 4);
  player.Press(Key::Left).Press(Key::Left).Finish();
  EXPECT_EQ(field.Caret(), 1);
  player.Press(Key::Delete).Type("é").Finish();
  EXPECT_EQ(field.Text(), "aéb");
  player.Press(Key::Home).Press(Key::Backspace).Press(Key::Delete).Finish();
  EXPECT_EQ(field.Text(), "éb");
}

TEST_F(TextFieldTest, ArrowsLeadWhereTheyPoint) {
  field.SetText("שלום");
  field.Focus();
  player.Press(Key::Right).Press(Key::Right).Press(Key::Left).Type("x").Finish();
  EXPECT_EQ(field.Text(), "שלוxם");
}

TEST_F(TextFieldTest, OneThatOpensAsItIsMadeShowsItsText) {
  TextField& opened = screen.AddColumn().AddInput("Word", [](const std::string&) {});
  opened.SetText("A hat that fits all of us, not you");
  opened.Focus();
  opened.SelectAll();
  app.RunFrame();
  EXPECT_EQ(RectTransform::Of(opened.label->Object())->AnchoredPosition().x, 0);
}

TEST_F(TextFieldTest, NoHalfLetterFitsIn) {
  field.characterLimit = 10;
  field.Focus();
  player.Type("abc👩‍👩‍👧").Finish();
  EXPECT_EQ(field.Text(), "abc");
}

// A list of letters with two places in it.
struct PlainField {
  std::vector<std::string> letters;
  size_t caret = 0, anchor = 0;

  std::string Join(size_t from, size_t to) const {
    std::string text;
    for (size_t i = from; i < to; ++i) text += letters[i];
    return text;
  }
  size_t First() const { return std::min(caret, anchor); }
  size_t Last() const { return std::max(caret, anchor); }
  void Erase(size_t from, size_t to) {
    letters.erase(letters.begin() + ptrdiff_t(from), letters.begin() + ptrdiff_t(to));
    caret = anchor = from;
  }
  void Insert(const std::vector<std::string>& more) {
    Erase(First(), Last());
    letters.insert(letters.begin() + ptrdiff_t(caret), more.begin(), more.end());
    caret = anchor = caret + more.size();
  }
  void Go(size_t place, bool selects) {
    caret = place;
    if (!selects) anchor = place;
  }
  void Step(bool forward, bool selects) {
    if (caret != anchor && !selects) return Go(forward ? Last() : First(), false);
    Go(forward ? std::min(caret + 1, letters.size()) : caret - (caret > 0), selects);
  }
  void Rub(bool forward) {
    if (caret == anchor) Step(forward, true);
    Erase(First(), Last());
  }
};

TEST_F(TextFieldTest, BehavesLikeAListOfLetters) {
  const std::string letters[] = {"a", "é", "😀", "👩‍👩‍👧", "👍🏽", "🇩🇪", "नि", "ที่", "日"};
  Random random(1);
  PlainField plain;
  std::vector<std::string> copied;
  field.Focus();
  const auto press = [&](Key key, bool shift, bool control = false) {
    field.Take(KeyEvent{.key = key, .down = true, .withShift = shift, .withControl = control});
  };
  for (int step = 0; step < 800; ++step) {
    const bool selects = random.Range(0, 2);
    const int act = random.Range(0, 14);
    if (act < 5) {
      const std::string& letter = letters[random.Range(0, int(std::size(letters)))];
      field.Take(TextEvent{letter});
      plain.Insert({letter});
    } else if (act < 9) {
      press(act % 2 ? Key::Left : Key::Right, selects);
      plain.Step(act % 2 == 0, selects);
    } else if (act < 11) {
      press(act % 2 ? Key::Backspace : Key::Delete, false);
      plain.Rub(act % 2 == 0);
    } else if (act == 11) {
      const bool toEnd = random.Range(0, 2);
      press(toEnd ? Key::End : Key::Home, selects);
      plain.Go(toEnd ? plain.letters.size() : 0, selects);
    } else if (act == 12) {
      press(selects ? Key::X : Key::C, false, true);
      if (plain.First() < plain.Last()) {
        copied.assign(plain.letters.begin() + ptrdiff_t(plain.First()),
                      plain.letters.begin() + ptrdiff_t(plain.Last()));
        if (selects) plain.Erase(plain.First(), plain.Last());
      }
    } else if (plain.letters.size() + copied.size() < 60) {
      press(Key::V, false, true);
      plain.Insert(copied);
    }
    ASSERT_EQ(field.Text(), plain.Join(0, plain.letters.size())) << "step " << step;
    ASSERT_EQ(field.Caret(), Utf16Length(plain.Join(0, plain.caret))) << "step " << step;
    ASSERT_EQ(field.SelectedText(), plain.Join(plain.First(), plain.Last())) << "step " << step;
  }
}

TEST_F(TextFieldTest, TabGoesRoundTheFieldsOfTheScreen) {
  TextField &second = screen.AddInput("second"), &waiting = screen.AddInput("waiting");
  waiting.SetInteractable(false);
  field.Focus();
  for (TextField* next : {&second, &field}) {
    player.Press(Key::Tab).Finish();
    EXPECT_TRUE(next->IsFocused());
  }
}

TEST_F(TextFieldTest, SelectedTextIsCopiedCutAndReplaced) {
  field.SetText("hello you");
  field.Focus();
  field.Select(0, 6);
  Hold(Key::Control, Key::X);
  EXPECT_EQ(field.Text(), "you");
  player.Press(Key::End).Finish();
  Hold(Key::Control, Key::V);
  EXPECT_EQ(field.Text(), "youhello ");
  field.SelectAll();
  player.Type("!").Finish();
  EXPECT_EQ(field.Text(), "!");
  field.SetContent(TextContent::Password);
  field.SetText("secret");
  field.SelectAll();
  Hold(Key::Control, Key::C);
  EXPECT_EQ(system.clipboard.Get(), "hello ") << "passwords stay where they are";
  EXPECT_EQ(field.label->Text(), "••••••");
}

TEST_F(TextFieldTest, ATouchElsewhereEndsTypingFirst) {
  Button& button = screen.AddButton("Save", [this] { journal.push_back("click"); });
  Ui(button).At({0.5f, 0});
  app.RunFrame();
  Tap(field);
  player.Type("x").Finish();
  Tap(button);
  EXPECT_THAT(TakeJournal(), ElementsAre("x", "end x", "click"));
  EXPECT_FALSE(field.IsFocused());
}

TEST_F(ControlTest, LoadedDataSetsTheTheme) {
  // By itself: other data needs kinds that only the app knows.
  std::string folder = testing::TempDir() + "kelbo-theme";
  Files::WriteText(folder + "/theme.json", Files::ReadText("data/theme.json"));
  app.assets.LoadFolder(folder);
  app.assets.Link();
  EXPECT_EQ(&Theme::Get(), app.assets.Get<Theme>("default").get());
  EXPECT_EQ(Color(Theme::Get().onAccent), Color::White);
}

TEST_F(ControlTest, PlainLabelsShowTagsAndRichOnesReadThem) {
  const std::string text = "<b>5</b> < 6<br><size=40>x</size><oops>";
  Label& plain = screen.AddText(text);
  RichLabel& rich = screen.AddRichText(text);
  EXPECT_EQ(plain.CharacterCount(), int(text.size()));
  EXPECT_EQ(rich.CharacterCount(), int(std::string("5 < 6\nx<oops>").size()));
  EXPECT_TRUE(rich.GetLayout().Looks()[0].style.bold);
  rich.SetText("<s>" + EscapeMarkup("<b>name</b>") + "</s>");
  EXPECT_EQ(rich.CharacterCount(), 11) << "a player's tags stay text";
  EXPECT_TRUE(rich.GetLayout().Looks()[0].struckThrough);
}

}  // namespace
}  // namespace Engine
