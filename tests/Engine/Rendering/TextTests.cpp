/*
 * Checks how text becomes positioned glyphs and how quads are clipped and collected. A TextLayout
 * breaks a UTF-8 text into lines, and the tests read its glyphs, lines, shapes and size, or go
 * from a byte to a caret and back. NextLetter and PreviousLetter step through the same bytes by
 * what a reader sees as one letter. Other tests fill a QuadBatch with images, rectangles and
 * layouts and look at the vertices and ranges that come out.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "Engine/Core/App.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/TextLayout.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Text/Letters.h"

namespace Engine {
namespace {

struct TextTest : testing::Test {
  App app;

  // Gives the characters of each line in reading order. Newlines are dropped and a character from
  // 128 on becomes one '?', so the "world?" expected below ends in the mark for text that was cut.
  static std::vector<std::string> LinesOf(std::string_view text, const TextOptions& options) {
    const TextLayout layout(text, 10, options);
    std::vector<std::string> lines;
    for (const auto& line : layout.Lines()) {
      lines.emplace_back();
      for (int i = line.first; i < line.end; ++i)
        if (const char32_t c = layout.Glyphs()[i].character; c != '\n')
          lines.back() += c < 128 ? char(c) : '?';
    }
    return lines;
  }
};

TEST_F(TextTest, BreaksLinesWhereTheyMayBreak) {
  using Lines = std::vector<std::string>;
  // Room for exactly nine letters: "hello world" has to break at its space, and "helloworldhello",
  // which has none, after "helloworl". Spaces before a break stay on the upper line, even six of
  // them.
  const float width = TextLayout("hello wor", 10).Size().x;
  const struct {
    const char* text;
    TextOptions options;
    Lines lines;
  } cases[] = {
      {"hello world", {}, {"hello world"}},
      {"hello world", {.width = width}, {"hello ", "world"}},
      {"hello      world", {.width = width}, {"hello      ", "world"}},
      {"helloworldhello", {.width = width}, {"helloworl", "dhello"}},
      {"a\n\nb\n", {}, {"a", "", "b", ""}},
      {"", {}, {""}},
      {"hello world hello", {.width = width, .maxLines = 2}, {"hello ", "world?"}},
      {"hello world hello", {.width = 1, .maxLines = 1}, {"?"}},
  };
  for (const auto& c : cases) EXPECT_EQ(LinesOf(c.text, c.options), c.lines) << c.text;
}

TEST_F(TextTest, FindsTheCaretAgain) {
  const TextLayout layout("häß\nyo", 20);
  // ä and ß take two bytes each, so 2 and 4 lie inside a letter and are left out; 5 is the newline
  // and 8 the end.
  for (int byte : {0, 1, 3, 5, 6, 7, 8}) EXPECT_EQ(layout.ByteAt(layout.CaretAt(byte)), byte);
  // Far to the right of the first line the caret stops before the newline, at 5, and not behind it
  // at 6, which is on the next line.
  EXPECT_EQ(layout.ByteAt({1000, 0}), 5);
  // The y axis points up, so a point far below the text belongs to the last line.
  EXPECT_EQ(layout.ByteAt({1000, -1000}), 8);
  EXPECT_LT(layout.CaretAt(6).y, layout.CaretAt(5).y);
  EXPECT_EQ(TextLayout("yo\n", 20).ByteAt({1000, 0}), 2) << "above an empty line";
}

TEST_F(TextTest, ReadsEveryLanguageRight) {
  const auto xOf = [](const TextLayout& text, int glyph) { return text.Glyphs()[size_t(glyph)].position.x; };
  const TextLayout hebrew("שלום abc", 20);
  // Glyphs are numbered in reading order while x tells where they stand, so in a Hebrew word a
  // later glyph has a smaller x. Glyph 4 is the space and 5 is the "a".
  EXPECT_GT(xOf(hebrew, 0), xOf(hebrew, 1)) << "from right to left";
  EXPECT_GT(xOf(hebrew, 0), xOf(hebrew, 5)) << "what follows stands on its left";
  EXPECT_LT(xOf(hebrew, 5), xOf(hebrew, 6)) << "and runs in its own direction";
  for (const char* text : {"10 ألعاب!", "١٠ ألعاب!", "۱۰ بازی!"}) {
    const TextLayout count(text, 20);
    const int end = int(count.Glyphs().size()) - 1;
    EXPECT_LT(xOf(count, 0), xOf(count, 1)) << text << ": numbers run like ours";
    EXPECT_GT(xOf(count, 0), xOf(count, 3)) << text << ": but stand first";
    EXPECT_LT(xOf(count, end), xOf(count, end - 1)) << text << ": the end is on the left";
  }
  const auto pictures = [](std::string_view text) { return TextLayout(text, 20).Shapes().size(); };
  EXPECT_EQ(pictures("👩‍👩‍👧"), 1u) << "one family";
  // Four code points make two flags, as two regional indicators belong together.
  EXPECT_EQ(pictures("🇩🇪🇯🇵"), 2u);
  EXPECT_EQ(pictures("1️⃣"), 1u);
  // An Arabic letter looks different alone and next to others, so the picture has to depend on the
  // neighbours.
  const TextLayout joined("عليكم", 20), single("ع", 20);
  EXPECT_NE(joined.Shapes()[4].picture, single.Shapes()[0].picture) << "letters join";
  // Accents, Japanese and a simple emoji need no joining or reordering, and such a text has no
  // shapes at all.
  EXPECT_TRUE(TextLayout("Größe 123 日本 😀", 20).Shapes().empty()) << "the fast way";
  for (const char* text : {"שלום", "עליכם", "नमस्ते"}) {
    const TextLayout layout(text, 20);
    // Only the starts of letters are tried, since a place inside a letter of several code points
    // has no caret of its own.
    for (size_t byte = 0; byte < strlen(text); byte = NextLetter(text, byte))
      EXPECT_EQ(layout.ByteAt(layout.CaretAt(int(byte))), int(byte)) << text;
  }
}

TEST_F(TextTest, ShapedLinesFitAndReadOn) {
  // Letters get wider where a word is cut behind them.
  const auto expectFit = [](const char* text, const TextOptions& options) {
    const TextLayout layout(text, 20, options);
    // All glyphs are checked and not just the last, because in right-to-left text the last one
    // read stands furthest left.
    for (const auto& glyph : layout.Glyphs())
      EXPECT_LE(glyph.position.x + glyph.advance, options.width + 0.1f) << text;
  };
  for (float width = 60; width < 200; width += 10) {
    expectFit("اللعبة الجديدة لجميع اللاعبين في العالم", {.width = width, .maxLines = 1});
    expectFit("بيتبيتبيتبيتبيتبيتبيتبيتبيت", {.width = width});
  }

  // Just enough for the first three words, so "123" begins the second line.
  const float width = TextLayout("abc שלום עולם", 20).Size().x + 2;
  const TextLayout wrapped("abc שלום עולם 123 חדש", 20, {.width = width});
  ASSERT_EQ(wrapped.Lines().size(), 2u);
  // Directions have to be found for the whole text before it is broken. Taken alone in a
  // left-to-right text, "123" would stand left of the Hebrew word, but after Hebrew it stands on
  // its right. Glyph 4 is the first letter of that word.
  const auto* number = &wrapped.Glyphs()[size_t(wrapped.Lines()[1].first)];
  EXPECT_GT(number[0].position.x, number[4].position.x) << "the number goes on from right to left";

  const TextLayout tab("שלום\tעולם", 20), blank("שלום עולם", 20);
  // The tab and the space are the middle one of nine characters, so index 4 finds them from either
  // end.
  EXPECT_EQ(tab.Shapes()[4].picture, blank.Shapes()[4].picture) << "no box";
  EXPECT_GT(tab.Size().x, blank.Size().x);
}

TEST_F(TextTest, JoinsLettersThatComeInPieces) {
  for (const auto& [pieces, whole] :
       {std::pair("か\u3099ハ\u309A", U"がパ"), {"\u1112\u1161\u11AB\u1100\u116E\u11A8", U"한국"}}) {
    std::u32string seen;
    const TextLayout layout(pieces, 20);
    for (const auto& glyph : layout.Glyphs()) seen += glyph.character;
    EXPECT_EQ(seen, whole);
    // The second glyph starts behind all pieces of the first: at byte 6 for the kana, at 9 for the
    // Korean syllable, as each piece takes three bytes.
    EXPECT_EQ(NextLetter(pieces, 0), size_t(layout.Glyphs()[1].byte));
  }
}

TEST(LettersTest, AreWhatAReaderSees) {
  // The numbers count letters as read, not code points: the family and the thumb with its skin
  // colour are two.
  const std::pair<const char*, int> texts[] = {{"abc", 3},
                                               {"é́x", 2},
                                               {"👩‍👩‍👧👍🏽", 2},
                                               {"🇩🇪🇯🇵", 2},
                                               {"1️⃣2", 2},
                                               {"क्षि", 1},
                                               {"नमस्ते", 3},
                                               {"ที่นี่", 2},
                                               {"שָׁלוֹם", 4},
                                               {"தமிழ்நாடு", 5},
                                               {"ශ්‍රී ලංකා", 4},
                                               {"ខ្មែរ", 2}};
  for (const auto& [text, count] : texts) {
    std::vector<size_t> starts;
    for (size_t byte = 0; byte < strlen(text); byte = NextLetter(text, byte)) starts.push_back(byte);
    EXPECT_EQ(int(starts.size()), count) << text;
    // Walks back from the end and must meet the same starts in reverse. The assignment inside the
    // macro works because EXPECT_EQ evaluates its arguments once.
    size_t byte = strlen(text);
    for (; !starts.empty(); starts.pop_back())
      EXPECT_EQ(byte = PreviousLetter(text, byte), starts.back()) << text;
  }
}

TEST_F(TextTest, AlignsWithinTheWidth) {
  const TextLayout right("ab", 10, {.width = 100, .align = TextAlign::Right});
  EXPECT_FLOAT_EQ(right.Lines()[0].left + right.Size().x, 100);
  const TextLayout center("long line\nab", 10, {.align = TextAlign::Center});
  // Without a given width the widest line sets it, and the shorter line has equal space on both
  // sides.
  EXPECT_FLOAT_EQ(center.Lines()[1].left * 2 + center.Lines()[1].width, center.Size().x);
}

// The smallest rectangle around all that a batch holds.
Rect Extent(const QuadBatch& batch) {
  // The bounds start inside out, so the first vertex replaces both.
  Vector2 low(1e9f, 1e9f), high(-1e9f, -1e9f);
  for (const QuadVertex& vertex : batch.Vertices()) {
    low = Vector2::Min(low, vertex.position.XY());
    high = Vector2::Max(high, vertex.position.XY());
  }
  return Rect::FromMinMax(low, high);
}

TEST_F(TextTest, ClipsCutQuadsTextureAndAll) {
  const auto texture = std::make_shared<Texture>(2, 2);
  QuadBatch batch;
  batch.Begin({});
  // A clip is kept as it lies when pushed: this one covers x 100 to 120 and y 0 to 20, whatever
  // transform follows.
  batch.SetTransform(Matrix4::TRS({100, 0, 0}, Quaternion::Identity, {2, 2, 1}));
  batch.PushClip({0, 0, 10, 10});
  batch.SetTransform(Matrix4::Identity);
  // Clips intersect, which leaves y 5 to 20. The image from x 110 to 150 is cut to 110 to 120.
  batch.PushClip({0, 5, 1000, 1000});
  batch.AddImage({110, 0, 40, 20}, texture, Color::White);
  EXPECT_EQ(Extent(batch), Rect(110, 5, 10, 15));
  // The texture is cut along with the quad and not squeezed into it: at x 120 the coordinate is 10
  // / 40 = 0.25.
  for (const QuadVertex& vertex : batch.Vertices())
    EXPECT_FLOAT_EQ(vertex.texCoord.x, (vertex.position.x - 110) / 40);
  const size_t before = batch.Vertices().size();
  batch.AddImage({0, 0, 50, 50}, texture, Color::White);
  batch.PushClip({115, 10, 0, 10});
  batch.AddImage({110, 0, 40, 20}, texture, Color::White);
  EXPECT_EQ(batch.Vertices().size(), before) << "outside, and within an empty clip";
  batch.PopClip();
  batch.PopClip();
  batch.PopClip();
  batch.AddImage({0, 0, 50, 50}, texture, Color::White);
  // With the clips gone the new image is whole and gives the height of 50; the 120 comes from the
  // cut image before.
  EXPECT_EQ(Extent(batch), Rect(0, 0, 120, 50));
}

TEST_F(TextTest, ShapesAndTextsShareADrawCall) {
  QuadBatch batch;
  batch.Begin({});
  batch.AddRect({0, 0, 10, 10}, Color::Red);
  batch.AddText(TextLayout("Hello", 12), {0, 12}, Color::Black);
  batch.AddRounded({0, 0, 30, 10}, 4, Color::Blue);
  EXPECT_EQ(batch.Ranges().size(), 1u);
  // Another texture can't join the range, so a second one begins.
  batch.AddImage({0, 0, 10, 10}, std::make_shared<Texture>(1, 1), Color::White);
  EXPECT_EQ(batch.Ranges().size(), 2u);
}

TEST_F(TextTest, EndlessTextsEnd) {
  const std::string endless(900000, 'a');
  const TextLayout layout(endless, 10, {.width = 100});
  // The layout stops at 20000 glyphs, yet a point beyond the end still gives the last byte of the
  // whole text.
  EXPECT_EQ(layout.Glyphs().size(), 20000u);
  EXPECT_EQ(layout.ByteAt({1000, -1e9f}), 900000);
}

}  // namespace
}  // namespace Engine
