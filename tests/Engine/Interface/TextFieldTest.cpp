#include <algorithm>
#include <cctype>
#include <set>

#include "Engine/Math/Random.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Text/Utf.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class TextFieldTest : public InterfaceTest {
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
  std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }
  // Where the caret stands after a touch at this part of the field's width and height.
  static int Touch(TextField& field, float across, float down = 0.5f) {
    const Rect rect = ScreenRect(field);
    Pointer finger;
    finger.position = rect.Min() + Vector2(rect.width * across, rect.height * (1 - down));
    field.OnPointerDown(finger);
    return field.Caret();
  }
  std::vector<std::string> journal;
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
  field.SelectAll();
  player.Type("!").Finish();
  EXPECT_EQ(field.SelectedText(), "A1B") << "what is refused takes no place";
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

// What a reader takes for one letter may be several characters.
using Letters = std::vector<std::string>;
const std::vector<Letters> leftToRight = {
    {"H", "i", " ", "❤️"},
    {"👩‍👩‍👧", "👍🏽", "🏳️‍🌈", "1️⃣"},
    {"H", "i", "🇩🇪", "🇯🇵"},
    {"न", "म", "स्ते", " ", "क्या"},
    {"क्या", "क्षि", "र्थि"},
    {"ดี", "ที่", "น้ำ", "เ", "ป็", "น"},
    {"C", "a", "f", "e\u0301", "x", "q\u0303"},
};
const std::vector<Letters> rightToLeft = {
    {"ש", "ל", "ו", "ם", " ", "ל", "ך"},
    {"שָׁ", "ל", "וֹ", "ם"},
    {"س", "ل", "ا", "م", " "},
    {"مُ", "حَ", "مَّ", "د"},
};
const std::vector<Letters> mixed = {
    {"a", "b", "c", " ", "ש", "ל", "ו", "ם", " ", "d", "e", "f"},
    {"H", "i", " ", "ש", "ל", "ו", "ם"},
    {"ש", "ל", "ו", "ם", " ", "1", "2", " ", "a", "b", "c"},
    {"س", "ل", "ا", "م", " ", "👩‍👩‍👧", " ", "क्या"},
};

std::string Join(const Letters& letters) {
  std::string text;
  for (const std::string& letter : letters) text += letter;
  return text;
}

std::vector<int> PlacesBetween(const Letters& letters) {
  std::vector<int> places = {0};
  for (const std::string& letter : letters) places.push_back(places.back() + Utf16Length(letter));
  return places;
}

TEST_F(TextFieldTest, TouchesPutTheCaretBetweenLetters) {
  const auto touchAll = [&](const Letters& letters) {
    field.SetText(Join(letters));
    field.Focus();
    app.RunFrame();
    std::vector<int> found = {Touch(field, 0)};
    for (float across = 0; across < 1; across += 0.002f)
      if (const int place = Touch(field, across); place != found.back()) found.push_back(place);
    return found;
  };
  for (const auto& letters : leftToRight)
    EXPECT_EQ(touchAll(letters), PlacesBetween(letters)) << Join(letters);
  for (const auto& letters : rightToLeft) {
    std::vector<int> places = PlacesBetween(letters);
    std::ranges::reverse(places);
    EXPECT_EQ(touchAll(letters), places) << Join(letters);
  }
  for (const auto& letters : mixed) {
    const std::vector<int> found = touchAll(letters), places = PlacesBetween(letters);
    EXPECT_EQ(std::set(found.begin(), found.end()), std::set(places.begin(), places.end())) << Join(letters);
    EXPECT_EQ(std::abs(found.back() - found.front()), places.back()) << "beside the text: " << Join(letters);
  }
}

TEST_F(TextFieldTest, LinesBreakBetweenLetters) {
  TextField& area = screen.AddTextArea("Story", 200);
  Ui(area).Width(110);
  for (const auto& texts : {leftToRight, rightToLeft, mixed})
    for (const Letters& few : texts) {
      Letters letters;
      for (int i = 0; i < 6; ++i) letters.insert(letters.end(), few.begin(), few.end());
      const std::vector<int> places = PlacesBetween(letters);
      const auto isBetween = [&] { return std::ranges::binary_search(places, area.Caret()); };
      area.SetText(Join(letters));
      area.Focus();
      app.RunFrame();
      ASSERT_GT(area.label->GetLayout().Lines().size(), 1u);
      for (float across = 0; across < 1; across += 0.02f)
        for (float down = 0; down < 1; down += 0.1f) {
          Touch(area, across, down);
          EXPECT_TRUE(isBetween()) << Join(few) << " " << area.Caret();
        }
      for (const int place : places)
        for (const Key key : {Key::Up, Key::Down}) {
          area.SetCaret(place);
          area.Take(KeyEvent{.key = key, .down = true});
          EXPECT_TRUE(isBetween()) << Join(few) << " " << place << " to " << area.Caret();
        }
    }
}

TEST_F(TextFieldTest, TheLimitCutsBetweenLetters) {
  for (const auto& texts : {leftToRight, rightToLeft, mixed})
    for (const auto& letters : texts) {
      const std::vector<int> places = PlacesBetween(letters);
      for (int limit = 1; limit <= places.back(); ++limit) {
        const auto fitting = std::ranges::upper_bound(places, limit) - places.begin() - 1;
        const std::string start = Join(Letters(letters.begin(), letters.begin() + fitting));
        field.characterLimit = limit;
        field.SetText(Join(letters));
        EXPECT_EQ(field.Text(), start) << limit;
        field.SetText("");
        field.Take(TextEvent{Join(letters)});
        EXPECT_EQ(field.Text(), start) << "typed, " << limit;
      }
    }
}

TEST_F(TextFieldTest, TheCaretIsSeenBehindBlanks) {
  TextField& area = screen.AddTextArea("Story", 100);
  for (TextField* each : {&field, &area})
    for (const char* word : {"Hello", "שלום", "سلام"})
      for (int words : {1, 9, 20}) {
        each->SetText("");
        each->Focus();
        for (int i = 0; i < words; ++i) each->Take(TextEvent{word + std::string(3, ' ')});
        app.RunFrame();
        auto& caret = each->label->Object().Require<TextCaret>();
        const RectTransform& text = *RectTransform::Of(caret.Object());
        QuadBatch batch;
        batch.Begin({});
        caret.Draw(batch, text.GetRect(), QuadColors(Color::Black));
        ASSERT_FALSE(batch.Vertices().empty());
        for (const QuadVertex& vertex : batch.Vertices()) {
          const float x = vertex.position.x - text.GetRect().x + text.AnchoredPosition().x;
          EXPECT_GE(x, -0.01f) << word << words;
          EXPECT_LE(x, text.Size().x + 0.01f) << word << words;
        }
      }
}

// A list of letters with two places in it.
struct PlainField {
  std::vector<std::string> letters;
  size_t caret = 0, anchor = 0;
  int limit = 0;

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
    for (const std::string& letter : more) {
      if (Utf16Length(Join(0, letters.size()) + letter) > limit) break;
      letters.insert(letters.begin() + ptrdiff_t(caret), letter);
      anchor = ++caret;
    }
  }
  bool RunsRightToLeft() const {
    for (const std::string& letter : letters)
      if (letter == "ש" || letter == "ل")
        return true;
      else if (letter != "😀" && letter != "👩‍👩‍👧" && letter != "👍🏽" && letter != "🇩🇪" &&
               letter != " ")
        return false;
    return false;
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
  const std::string letters[] = {
      "a", "é", "😀", "👩‍👩‍👧", "👍🏽", "🇩🇪", "नि", "क्या", "ที่", "日", "ש", "ل", " "};
  Random random(1);
  PlainField plain;
  plain.limit = field.characterLimit = 70;
  std::vector<std::string> copied;
  field.Focus();
  const auto press = [&](Key key, bool shift, bool control = false) {
    field.Take(KeyEvent{.key = key, .down = true, .withShift = shift, .withControl = control});
  };
  for (int step = 0; step < 800; ++step) {
    const bool selects = random.Range(0, 2);
    const int act = random.Range(0, 15);
    if (act < 5) {
      const std::string& letter = letters[random.Range(0, int(std::size(letters)))];
      field.Take(TextEvent{letter});
      plain.Insert({letter});
    } else if (act < 9) {
      press(act % 2 ? Key::Left : Key::Right, selects);
      plain.Step((act % 2 == 0) != plain.RunsRightToLeft(), selects);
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
    } else if (act == 13) {
      const int touched = Touch(field, random.Range(0.0f, 1.0f));
      size_t letter = 0;
      while (Utf16Length(plain.Join(0, letter)) < touched) ++letter;
      plain.Go(letter, false);
    } else {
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

}  // namespace
}  // namespace Engine
