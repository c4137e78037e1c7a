#include "Engine/Rendering/FontAtlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <filesystem>
#include <unordered_map>

#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Texture.h"

namespace Engine {
namespace {

constexpr int PageSize = 1024;
// Beyond that, pictures that are no longer needed have to make room.
constexpr int MaxPages = 6;
// How far upright letters lean over to become italic.
constexpr float Slant = 0.2f;

std::string FindFont(const std::string& file) {
  for (const char* folder :
       {"/usr/share/fonts/truetype/quicksand/", "/usr/share/fonts/truetype/dejavu/",
        "/usr/share/fonts/truetype/droid/", "/usr/share/fonts-droid-fallback/truetype/",
        "/usr/share/fonts/dejavu/", "/usr/share/fonts/dejavu-sans-fonts/", "/usr/share/fonts/TTF/"})
    if (std::filesystem::exists(folder + file)) return folder + file;
  throw FileError("The font " + file + " is not installed.");
}

// Takes no room: joiners, direction marks, picture selectors.
bool IsInvisible(char32_t c) {
  return c < ' ' || (c >= 0x7F && c < 0xA0) || (c >= 0x200B && c <= 0x200F) || c == 0xFEFF ||
         (c >= 0xFE00 && c <= 0xFE0F);
}

bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }

int StyleKey(FontStyle style) { return style.bold | style.italic << 1 | style.mono << 2; }

}  // namespace

struct FontAtlas::Fonts {
  struct Glyph {
    FT_Face face;
    FT_UInt index;
    float advance;
    float shift = 0;  // to the right, of the picture
  };

  Fonts() {
    if (FT_Init_FreeType(&library)) throw Error("The font library cannot start.");
    Open(0, "Quicksand-Medium.ttf");
    Open(1, "Quicksand-Bold.ttf");
    Open(2, "DejaVuSansMono.ttf");
    Open(3, "DejaVuSansMono-Bold.ttf");
    Open(4, "DejaVuSans.ttf");
    Open(5, "DejaVuSans-Bold.ttf");
    Open(6, "DroidSansFallbackFull.ttf");
    Open(7, "DroidSansFallback.ttf");
    AddPage();
  }
  ~Fonts() { FT_Done_FreeType(library); }

  void Open(int place, const char* file) {
    const std::string path = FindFont(file);
    if (FT_New_Face(library, path.c_str(), 0, &faces[place])) throw FileError("Cannot read the font " + path);
  }

  FT_Face Face(FontStyle style) const { return faces[style.bold + 2 * style.mono]; }

  const Glyph& Find(char32_t character, FontStyle style) {
    const auto [entry, isNew] =
        glyphs.try_emplace(uint64_t(character) << 3 | (StyleKey(style) & ~2), Glyph{});
    if (!isNew) return entry->second;
    // The round letters are Latin only; the next know many scripts and signs, the last
    // two those of East Asia.
    FT_Face face = Face(style);
    for (FT_Face other : {faces[4 + style.bold], faces[4], faces[6], faces[7]})
      if (!FT_Get_Char_Index(face, character)) face = other;
    const FT_UInt index = FT_Get_Char_Index(face, character);
    entry->second = {face, index, IsInvisible(character) ? 0 : AdvanceIn(face, index)};
    if (IsDigit(character)) LevelDigit(entry->second);
    return entry->second;
  }

  static float AdvanceIn(FT_Face face, FT_UInt index) {
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_SCALE)) return 0;
    return float(face->glyph->metrics.horiAdvance) / float(face->units_per_EM);
  }

  // All digits take the same room, so that numbers stand still while they change.
  static void LevelDigit(Glyph& digit) {
    float sum = 0;
    for (char32_t each = '0'; each <= '9'; ++each)
      sum += AdvanceIn(digit.face, FT_Get_Char_Index(digit.face, each));
    digit.shift = (sum / 10 - digit.advance) / 2;
    digit.advance = sum / 10;
  }

  void AddPage() {
    page = std::make_shared<Texture>(PageSize, PageSize, Color32{255, 255, 255, 0});
    ++pageCount;
    for (int i = 0; i < 9; ++i) page->SetPixel(i % 3, i / 3, {255, 255, 255, 255});
    // The middle of a 3 x 3 block, so that filtering stays white.
    white = {page, Rect(1.25f / PageSize, 1.25f / PageSize, 0.5f / PageSize, 0.5f / PageSize), {}};
    penX = 4, penY = 0, rowHeight = 4;
  }

  // Room for a picture, with a clear pixel around it.
  Vector2 Reserve(int width, int height) {
    if (penX + width + 1 > PageSize) penX = 0, penY += rowHeight + 1, rowHeight = 0;
    if (penY + height + 1 > PageSize) {
      if (pageCount == MaxPages) pictures.clear(), pageCount = 0;
      AddPage();
    }
    const Vector2 place(penX, penY);
    penX += width + 1;
    rowHeight = std::max(rowHeight, height);
    return place;
  }

  GlyphPicture Paint(char32_t character, FontStyle style, int pixelSize) {
    const Glyph& glyph = Find(character, style);
    if (glyph.advance == 0 && IsInvisible(character)) return {};
    FT_GlyphSlot slot = glyph.face->glyph;
    FT_Set_Pixel_Sizes(glyph.face, 0, pixelSize);
    if (FT_Load_Glyph(glyph.face, glyph.index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};
    if (style.italic) {
      FT_Matrix lean{0x10000, FT_Fixed(Slant * 0x10000), 0, 0x10000};
      FT_Outline_Transform(&slot->outline, &lean);
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = bitmap.width, height = bitmap.rows;
    if (width == 0 || height == 0) return {};
    const Vector2 place = Reserve(width + 1, height + 1);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        page->SetPixel(int(place.x) + x + 1, int(place.y) + height - y,
                       {255, 255, 255, bitmap.buffer[y * bitmap.pitch + x]});
    page->Apply();
    // Half a pixel of the clear rim belongs to the picture, for smooth edges.
    constexpr float Rim = 0.5f;
    return {page,
            Rect((place.x + 1 - Rim) / PageSize, (place.y + 1 - Rim) / PageSize, (width + 2 * Rim) / PageSize,
                 (height + 2 * Rim) / PageSize),
            Rect(slot->bitmap_left + std::round(glyph.shift * pixelSize) - Rim,
                 slot->bitmap_top - height - Rim, width + 2 * Rim, height + 2 * Rim)};
  }

  FT_Library library = nullptr;
  FT_Face faces[8] = {};
  std::unordered_map<uint64_t, Glyph> glyphs;
  std::unordered_map<uint64_t, GlyphPicture> pictures;
  std::shared_ptr<Texture> page;
  GlyphPicture white;
  int pageCount = 0, penX = 0, penY = 0, rowHeight = 0;
};

FontAtlas::FontAtlas() : _fonts(std::make_unique<Fonts>()) {}
FontAtlas::~FontAtlas() = default;

FontAtlas& FontAtlas::Get() {
  App& app = App::Current();
  FontAtlas* atlas = app.FindSystem<FontAtlas>();
  return atlas ? *atlas : app.AddSystem<FontAtlas>();
}

float FontAtlas::Advance(char32_t character, FontStyle style) {
  if (character == '\t') return 4 * Advance(' ', style);
  return _fonts->Find(character, style).advance;
}

float FontAtlas::Kerning(char32_t left, char32_t right, FontStyle style) {
  const Fonts::Glyph a = _fonts->Find(left, style), b = _fonts->Find(right, style);
  FT_Vector kerning{};
  if ((IsDigit(left) && IsDigit(right)) || a.face != b.face || !FT_HAS_KERNING(a.face) ||
      FT_Get_Kerning(a.face, a.index, b.index, FT_KERNING_UNSCALED, &kerning))
    return 0;
  return float(kerning.x) / a.face->units_per_EM;
}

float FontAtlas::Ascent(FontStyle style) {
  const FT_Face face = _fonts->Face(style);
  return float(face->ascender) / face->units_per_EM;
}

float FontAtlas::Descent(FontStyle style) {
  const FT_Face face = _fonts->Face(style);
  return -float(face->descender) / face->units_per_EM;
}

float FontAtlas::LineHeight(FontStyle style) {
  const FT_Face face = _fonts->Face(style);
  return float(face->height) / face->units_per_EM;
}

int FontAtlas::PixelSizeFor(float pixels) {
  // Steps grow with the size, so that a growing text does not fill the atlas.
  const int size = Clamp(RoundToInt(pixels), 4, 160);
  const int step = size <= 40 ? 1 : size <= 80 ? 4 : 16;
  return (size + step - 1) / step * step;
}

const GlyphPicture& FontAtlas::Picture(char32_t character, FontStyle style, int pixelSize) {
  const uint64_t key = uint64_t(character) << 32 | uint64_t(pixelSize) << 3 | StyleKey(style);
  if (auto found = _fonts->pictures.find(key); found != _fonts->pictures.end()) return found->second;
  GlyphPicture picture = _fonts->Paint(character, style, pixelSize);
  return _fonts->pictures[key] = std::move(picture);
}

const GlyphPicture& FontAtlas::White() const { return _fonts->white; }

}  // namespace Engine
