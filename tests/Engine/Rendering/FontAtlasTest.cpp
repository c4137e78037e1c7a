#include <gtest/gtest.h>

#include <array>

#include "Engine/Core/App.h"
#include "Engine/Rendering/FontAtlas.h"

namespace Engine {
namespace {

// Players write their games' names in their own letters.
TEST(FontAtlasTest, KnowsManyScripts) {
  App app;
  FontAtlas& atlas = FontAtlas::Get();
  constexpr char32_t Unknown = 0x10FFFD;
  for (const bool bold : {false, true}) {
    const Rect box = atlas.Picture(Unknown, {.bold = bold}, 32).area;
    for (const char32_t letter : {U'a', U'ß', U'я', U'α', U'日', U'游', U'한'})
      EXPECT_NE(atlas.Picture(letter, {.bold = bold}, 32).area, box) << uint32_t(letter);
  }
}

// Joining letters takes long: names that stand still would slow games down.
TEST(FontAtlasTest, ShapesATextOnce) {
  App app;
  const std::array<FontStyle, 3> plain, bold{FontStyle{.bold = true}};
  const auto shape = [](std::u32string_view text, std::span<const FontStyle> styles, bool isRightToLeft) {
    return &FontAtlas::Get().Shape(text, styles, isRightToLeft);
  };
  const auto* first = shape(U"שלי", plain, true);
  for (const auto* other :
       {shape(U"שלו", plain, true), shape(U"שלי", bold, true), shape(U"שלי", plain, false)})
    EXPECT_NE(other, first) << "another text, style or direction";
  EXPECT_EQ(shape(U"שלי", plain, true), first);
}

}  // namespace
}  // namespace Engine
