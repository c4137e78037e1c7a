#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "Engine/Math/Rect.h"

namespace Engine {

class Texture;

struct FontStyle {
  bool bold = false;
  bool italic = false;
  bool mono = false;
  bool operator==(const FontStyle&) const = default;
};

// A character's picture in the atlas.
struct GlyphPicture {
  std::shared_ptr<Texture> texture;  // none for blanks
  Rect texCoords;
  // Pixels, relative to the pen on the baseline, y up.
  Rect area;
  // Has its own colours.
  bool isColored = false;
};

// A picture within a text whose characters change with their neighbours.
struct ShapedGlyph {
  // In place of a character, for `FontAtlas::Picture`.
  char32_t picture;
  int character;  // the first of those that it shows
  Vector2 offset;
  float advance;
};

// The fonts and the pictures of all characters that were drawn so far. Measures
// need no display.
class FontAtlas {
 public:
  FontAtlas();
  FontAtlas(const FontAtlas&) = delete;
  ~FontAtlas();

  // The one of the running app; made when first used.
  static FontAtlas& Get();

  // All measures are for a text size of 1.
  float Advance(char32_t character, FontStyle style);
  float Kerning(char32_t left, char32_t right, FontStyle style);
  float Ascent(FontStyle style);
  float LineHeight(FontStyle style);

  // Whether characters have to be joined, marked or turned round before they can be read.
  static bool NeedsShaping(char32_t character);
  // One line, from left to right as it is seen. Each character has its style. Texts are remembered,
  // since many stand still. Valid until the next call.
  const std::vector<ShapedGlyph>& Shape(std::u32string_view text, std::span<const FontStyle> styles,
                                        bool isRightToLeft);

  // The sizes in which pictures are made; larger texts are enlarged.
  static int PixelSizeFor(float pixels);
  // Valid until the next call.
  const GlyphPicture& Picture(char32_t character, FontStyle style, int pixelSize);
  // A white pixel, so that plain shapes and texts share a texture.
  const GlyphPicture& White() const;

 private:
  struct Fonts;
  std::unique_ptr<Fonts> _fonts;
};

}  // namespace Engine
