/*
 * Asks the font atlas for the pictures of single letters and for whole shaped texts, and detects
 * letters that no font covers. One test compares letters with the picture of an unassigned
 * character, another looks at the glyph number in each shaped glyph. The last compares addresses
 * to see that a shaped text is kept. The atlas is reached through a global, so each test makes its
 * App first.
 */
#include <gtest/gtest.h>

#include <array>

#include "Engine/Core/App.h"
#include "Engine/Rendering/FontAtlas.h"
#include "Engine/Text/Utf.h"

namespace Engine {
namespace {

// Players write their games' names in their own letters.
TEST(FontAtlasTest, KnowsManyScripts) {
  App app;
  FontAtlas& atlas = FontAtlas::Get();
  // The last private-use code point, which Unicode gives to no script, serves as a letter that
  // fonts lack.
  constexpr char32_t Unknown = 0x10FFFD;
  for (const bool bold : {false, true}) {
    const Rect box = atlas.Picture(Unknown, {.bold = bold}, 32).area;
    for (const char32_t letter : {U'a', U'ß', U'я', U'α', U'日', U'游', U'한'})
      EXPECT_NE(atlas.Picture(letter, {.bold = bold}, 32).area, box) << uint32_t(letter);
  }
}

// A word for each script that players write in.
TEST(FontAtlasTest, HasTheLettersOfAllScripts) {
  App app;
  // Keeps the low 24 bits of a picture. Zero there counts as a letter without a glyph, whatever
  // the upper bits hold.
  constexpr char32_t GlyphNumber = 0xFFFFFF;
  for (const char* words : {"Spiel",
                            "Игра",
                            "Παιχνίδι",
                            "խաղ",
                            "თამაში",
                            "משחק",
                            "لعبة جديدة",
                            "یہ کھیل اچھا ہے",
                            "بازی‌ها چه",
                            "नया खेल।",
                            "নতুন খেলা",
                            "ਨਵੀਂ ਖੇਡ",
                            "નવી રમત",
                            "ନୂଆ ଖେଳ",
                            "புதிய விளையாட்டு",
                            "కొత్త ఆట",
                            "ಹೊಸ ಆಟ",
                            "പുതിയ കളി",
                            "නව ක්‍රීඩාව",
                            "เกมใหม่",
                            "ເກມໃໝ່",
                            "ဂိမ်းအသစ်",
                            "አዲስ ጨዋታ",
                            "ល្បែងថ្មី",
                            "新游戏",
                            "新しいゲーム",
                            "새 게임",
                            "Trò chơi mới",
                            "👩‍🚀🇯🇵1️⃣"})
    for (const bool bold : {false, true}) {
      // Styles go with code points and not with bytes, so the UTF-8 words are unpacked before the
      // styles are counted.
      std::u32string text;
      for (const char32_t character : CodePoints(words)) text += character;
      const std::vector<FontStyle> styles(text.size(), {.bold = bold});
      for (const ShapedGlyph& glyph : FontAtlas::Get().Shape(text, styles, false))
        EXPECT_NE(glyph.picture & GlyphNumber, 0u)
            << "character " << glyph.character << " of " << words << (bold ? ", bold" : "");
    }
}

// Joining letters takes long: names that stand still would slow games down.
TEST(FontAtlasTest, ShapesATextOnce) {
  App app;
  // Of the three letters the first alone is bold, which must be enough for a separate result.
  const std::array<FontStyle, 3> plain, bold{FontStyle{.bold = true}};
  const auto shape = [](std::u32string_view text, std::span<const FontStyle> styles, bool isRightToLeft) {
    return &FontAtlas::Get().Shape(text, styles, isRightToLeft);
  };
  const auto* first = shape(U"שלי", plain, true);
  for (const auto* other :
       {shape(U"שלו", plain, true), shape(U"שלי", bold, true), shape(U"שלי", plain, false)})
    EXPECT_NE(other, first) << "another text, style or direction";
  // Three other results were made in between, and the first one must still be found at its old
  // address.
  EXPECT_EQ(shape(U"שלי", plain, true), first);
}

}  // namespace
}  // namespace Engine
