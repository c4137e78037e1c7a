#include <gtest/gtest.h>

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

}  // namespace
}  // namespace Engine
