/*
 * Finds a font for each character, measures it, and paints it into texture pages when its picture
 * is first asked for. Simple characters go through Find(), which remembers font, glyph number and
 * advance; texts that need shaping go through raqm, which yields glyphs whose names carry font and
 * number, and these names work as characters in Picture(). Measures are in units of the font size,
 * so they hold for each pixel size. Glyphs are kept for good, but pictures and shaped texts are
 * thrown away as a whole when they grow too many, which ends the references handed out before.
 */
#include "Engine/Rendering/FontAtlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <raqm.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <unordered_map>

#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Texture.h"

namespace Engine {
namespace {

constexpr int PageSize = 1024;
// Beyond that, pictures that are no longer needed have to make room.
constexpr int MaxPages = 6;
// Of texts that are remembered with their shapes: as much as many screens hold.
constexpr size_t MaxShapedCharacters = 50'000;
// How far upright letters lean over to become italic.
constexpr float Slant = 0.2f;

// Where characters are looked for, in this order. Each font is opened when the first text
// needs it.
struct FontFamily {
  const char *regular, *bold;  // null if there is none
  char32_t first, last;
};
// The highest code point of Unicode.
constexpr char32_t Last = 0x10FFFF;
// The order is part of the logic: rows 0 and 1 are picked by `style.mono`, the last row is the one
// for emoji, and FaceFor() tries the others from top to bottom. Fonts for a single script
// therefore stand before those that cover many.
constexpr FontFamily Families[] = {
    {"Quicksand-Medium.ttf", "Quicksand-Bold.ttf", 0, Last},
    {"DejaVuSansMono.ttf", "DejaVuSansMono-Bold.ttf", 0, Last},
    // Letters join only if all of them come from the same font: these have them all.
    {"NotoSansArabicUI-Regular.ttf", "NotoSansArabicUI-Bold.ttf", 0x600, 0x8FF},
    {"NotoSansDevanagariUI-Regular.ttf", "NotoSansDevanagariUI-Bold.ttf", 0x900, 0x97F},
    {"NotoSansBengaliUI-Regular.ttf", "NotoSansBengaliUI-Bold.ttf", 0x980, 0x9FF},
    {"NotoSansGurmukhiUI-Regular.ttf", "NotoSansGurmukhiUI-Bold.ttf", 0xA00, 0xA7F},
    {"NotoSansGujaratiUI-Regular.ttf", "NotoSansGujaratiUI-Bold.ttf", 0xA80, 0xAFF},
    {"NotoSansOriyaUI-Regular.ttf", "NotoSansOriyaUI-Bold.ttf", 0xB00, 0xB7F},
    {"NotoSansTamilUI-Regular.ttf", "NotoSansTamilUI-Bold.ttf", 0xB80, 0xBFF},
    {"NotoSansTeluguUI-Regular.ttf", "NotoSansTeluguUI-Bold.ttf", 0xC00, 0xC7F},
    {"NotoSansKannadaUI-Regular.ttf", "NotoSansKannadaUI-Bold.ttf", 0xC80, 0xCFF},
    {"NotoSansMalayalamUI-Regular.ttf", "NotoSansMalayalamUI-Bold.ttf", 0xD00, 0xD7F},
    {"NotoSansSinhalaUI-Regular.ttf", "NotoSansSinhalaUI-Bold.ttf", 0xD80, 0xDFF},
    {"NotoSansThaiUI-Regular.ttf", "NotoSansThaiUI-Bold.ttf", 0xE00, 0xE7F},
    {"NotoSansLaoUI-Regular.ttf", "NotoSansLaoUI-Bold.ttf", 0xE80, 0xEFF},
    {"NotoSansMyanmarUI-Regular.ttf", "NotoSansMyanmarUI-Bold.ttf", 0x1000, 0x109F},
    {"AbyssinicaSIL-Regular.ttf", nullptr, 0x1200, 0x139F},
    {"NotoSansKhmerUI-Regular.ttf", "NotoSansKhmerUI-Bold.ttf", 0x1780, 0x17FF},
    // Many more scripts, and signs.
    {"DejaVuSans.ttf", "DejaVuSans-Bold.ttf", 0, Last},
    {"DroidSansFallbackFull.ttf", nullptr, 0x1100, Last},
    {"DroidSansFallback.ttf", nullptr, 0x1100, Last},
    // Digits, too, since some pictures are made of them.
    {"NotoColorEmoji.ttf", nullptr, 0, Last},
};
constexpr int FamilyCount = std::size(Families);
// The first ones are for the app's own texts.
constexpr int OwnCount = 2, Emoji = FamilyCount - 1;

std::string FindFont(const std::string& file) {
  // The first folder that has the file wins. The constructor of Fonts lets the error out, while
  // FaceWith() turns it into a warning.
  for (const char* folder :
       {"/usr/share/fonts/truetype/quicksand/", "/usr/share/fonts/truetype/dejavu/",
        "/usr/share/fonts/truetype/droid/", "/usr/share/fonts-droid-fallback/truetype/",
        "/usr/share/fonts/truetype/noto/", "/usr/share/fonts/truetype/abyssinica/",
        "/usr/share/fonts/dejavu/", "/usr/share/fonts/dejavu-sans-fonts/", "/usr/share/fonts/TTF/"})
    if (std::filesystem::exists(folder + file)) return folder + file;
  throw FileError("The font " + file + " is not installed.");
}

bool IsIn(char32_t c, char32_t first, char32_t last) { return c >= first && c <= last; }

// Changes the character before it: a coloured picture, a tone of skin, a key, a flag's name.
constexpr char32_t AsEmoji = 0xFE0F, Joiner = 0x200D;
bool IsEmojiPart(char32_t c) {
  return c == AsEmoji || c == 0x20E3 || IsIn(c, 0x1F3FB, 0x1F3FF) || IsIn(c, 0xE0020, 0xE007F);
}
// The first range holds the letters that form a flag in pairs.
bool IsEmoji(char32_t c) { return IsIn(c, 0x1F1E6, 0x1F1FF) || IsIn(c, 0x1F300, 0x1FAFF) || IsEmojiPart(c); }

// Glyphs of shaped texts are named by their font and number.
constexpr char32_t ShapedBit = 0x80000000;
// Below the top bit this leaves 7 bits for the place in `faces` and 24 for the glyph: place 3 and
// glyph 65 become 0x83000041.
constexpr int FontShift = 24;

// Takes no room: joiners, direction marks, picture selectors.
bool IsInvisible(char32_t c) {
  return c < ' ' || (c >= 0x7F && c < 0xA0) || (c >= 0x200B && c <= 0x200F) || c == 0xFEFF ||
         (c >= 0xFE00 && c <= 0xFE0F);
}

bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }

// Three bits: bold is 1, italic 2, mono 4, so bold mono is 5. Keys that contain it shift the rest
// by 3.
int StyleKey(FontStyle style) { return style.bold | style.italic << 1 | style.mono << 2; }

}  // namespace

// Owns the FreeType library with its faces and all that is remembered about glyphs. Each face has
// a single slot for the glyph loaded last, so a result must be read before the next load from that
// face.
struct FontAtlas::Fonts {
  struct Glyph {
    FT_Face face;
    FT_UInt index;
    // In units of the font size, like the advances that FontAtlas returns.
    float advance;
    float shift = 0;  // to the right, of the picture
  };

  Fonts() {
    if (FT_Init_FreeType(&library)) throw Error("The font library cannot start.");
    // What every screen needs: without it the app can't run.
    for (int place = 0; place < 2 * OwnCount; ++place) Open(place);
    AddPage();
  }
  // This frees the faces of the library, too.
  ~Fonts() { FT_Done_FreeType(library); }

  // Regular fonts have even places, bold ones the odd place after them. A family without a bold
  // font gives its regular place, so Open() gets no null name: family 1 in bold is 3, family 16 in
  // bold is 32.
  static int PlaceOf(int family, bool bold) { return 2 * family + (bold && Families[family].bold); }

  void Open(int place) {
    const FontFamily& family = Families[place / 2];
    const std::string path = FindFont(place % 2 ? family.bold : family.regular);
    FT_Face& face = faces[place];
    if (FT_New_Face(library, path.c_str(), 0, &face)) throw FileError("Cannot read the font " + path);
    // Pictures come in one size.
    if (!FT_IS_SCALABLE(face)) FT_Select_Size(face, 0);
  }

  // Null if it doesn't have the character.
  FT_Face FaceWith(char32_t character, int family, bool bold) {
    // The range is tested first, so that a font isn't opened for characters it is not meant for.
    if (!IsIn(character, Families[family].first, Families[family].last)) return nullptr;
    const int place = PlaceOf(family, bold);
    // Each place is tried once. A missing font is warned about a single time, and later characters
    // go straight to the next family.
    if (!std::exchange(wasAsked[place], true) && !faces[place]) try {
        Open(place);
      } catch (const FileError& error) {
        Log::Warning(error.what());
      }
    // Index 0 means that the font lacks the character.
    return faces[place] && FT_Get_Char_Index(faces[place], character) ? faces[place] : nullptr;
  }

  FT_Face Face(FontStyle style) const { return faces[PlaceOf(style.mono, style.bold)]; }

  FT_Face FaceFor(char32_t character, FontStyle style, bool isEmoji) {
    // An emoji goes to the coloured font first, but falls through to the others if that has no
    // picture of it.
    if (isEmoji)
      if (FT_Face face = FaceWith(character, Emoji, false)) return face;
    if (FT_Face face = FaceWith(character, style.mono, style.bold)) return face;
    // Within a family bold is tried before regular, so a character is rather shown too thin than
    // taken from a later font.
    for (int family = OwnCount; family < FamilyCount; ++family)
      for (const bool bold : {style.bold, false})
        if (FT_Face face = FaceWith(character, family, bold)) return face;
    // No font has it: the text's own font then shows its sign for missing characters.
    return Face(style);
  }

  // The letters of most texts need no search.
  const Glyph& Find(char32_t character, FontStyle style) {
    if (character >= LatinCount) return Search(character, style);
    // Italic is left out, since it leans the picture but doesn't change the measures.
    const Glyph*& known = latin[style.bold + 2 * style.mono][character];
    return known ? *known : *(known = &Search(character, style));
  }

  const Glyph& Search(char32_t character, FontStyle style) {
    // Bit 1 of the style, italic, is cleared, so that upright and italic share an entry.
    // References to entries stay valid while the map grows.
    const auto [entry, isNew] =
        glyphs.try_emplace(uint64_t(character) << 3 | (StyleKey(style) & ~2), Glyph{});
    if (!isNew) return entry->second;
    // The name already tells font and number. The 1 is no measurement: Shape() hands out the real
    // advance with each glyph.
    if (character & ShapedBit) {
      const FT_Face face = faces[(character & ~ShapedBit) >> FontShift];
      entry->second = {face, character & ((1u << FontShift) - 1), 1};
      return entry->second;
    }
    FT_Face face = FaceFor(character, style, IsEmoji(character));
    const FT_UInt index = FT_Get_Char_Index(face, character);
    entry->second = {face, index, IsInvisible(character) ? 0 : AdvanceIn(face, index)};
    if (IsDigit(character)) LevelDigit(entry->second);
    return entry->second;
  }

  static float AdvanceIn(FT_Face face, FT_UInt index) {
    // Fonts of pictures measure in 1/64 pixels of their one size, scalable ones in their design
    // units: 600 of 1000 units per em give 0.6. A glyph that can't be loaded takes no room.
    if (!FT_IS_SCALABLE(face))
      return FT_Load_Glyph(face, index, FT_LOAD_DEFAULT)
                 ? 0
                 : float(face->glyph->metrics.horiAdvance) / 64 / float(face->size->metrics.x_ppem);
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_SCALE)) return 0;
    return float(face->glyph->metrics.horiAdvance) / float(face->units_per_EM);
  }

  // All digits take the same room, so that numbers stand still while they change.
  static void LevelDigit(Glyph& digit) {
    float sum = 0;
    for (char32_t each = '0'; each <= '9'; ++each)
      sum += AdvanceIn(digit.face, FT_Get_Char_Index(digit.face, each));
    // Centres the digit in its new room: with a mean of 0.6, a digit 0.4 wide moves right by 0.1.
    digit.shift = (sum / 10 - digit.advance) / 2;
    digit.advance = sum / 10;
  }

  void AddPage() {
    // Clear pixels are white as well, so that filtering at the edge of a letter doesn't darken it.
    // `page` is only the page being filled; earlier pictures carry their own.
    page = std::make_shared<Texture>(PageSize, PageSize, Color32{255, 255, 255, 0});
    ++pageCount;
    for (int i = 0; i < 9; ++i) page->SetPixel(i % 3, i / 3, {255, 255, 255, 255});
    // The middle of a 3 x 3 block, so that filtering stays white.
    white = {page, Rect(1.25f / PageSize, 1.25f / PageSize, 0.5f / PageSize, 0.5f / PageSize), {}};
    // Starts beside the white block, and the first row is at least as high as it.
    penX = 4, penY = 0, rowHeight = 4;
  }

  // Room for a picture, with a clear pixel around it.
  Vector2 Reserve(int width, int height) {
    // Pictures stand in rows, each as high as its highest picture. At penX 1000 a width of 30
    // would end at 1031, beyond the 1024 of the page, so a new row starts. penY must move before
    // rowHeight is reset.
    if (penX + width + 1 > PageSize) penX = 0, penY += rowHeight + 1, rowHeight = 0;
    if (penY + height + 1 > PageSize) {
      // Forgets all pictures at once and counts pages anew. They are painted again when asked for.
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
    // An empty picture, as for blank glyphs and glyphs that fail to load below.
    if (glyph.advance == 0 && IsInvisible(character)) return {};
    if (!FT_IS_SCALABLE(glyph.face)) return PaintColored(glyph, pixelSize);
    FT_GlyphSlot slot = glyph.face->glyph;
    // Set each time, because Shape() and other pictures leave the face at their own size.
    FT_Set_Pixel_Sizes(glyph.face, 0, pixelSize);
    // Built-in bitmaps are refused, since leaning needs an outline.
    if (FT_Load_Glyph(glyph.face, glyph.index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};
    if (style.italic) {
      // In 16.16 fixed point. x grows by 0.2 * y, so a point 100 above the baseline moves 20 to
      // the right and the baseline stays.
      FT_Matrix lean{0x10000, FT_Fixed(Slant * 0x10000), 0, 0x10000};
      FT_Outline_Transform(&slot->outline, &lean);
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = bitmap.width, height = bitmap.rows;
    if (width == 0 || height == 0) return {};
    // The corner is the lower left one, seen from the pen on the baseline: a top of 12 and a
    // height of 15 give -3, which reaches below the line. The shift is rounded to keep digits on
    // whole pixels.
    return Keep(width, height,
                {slot->bitmap_left + std::round(glyph.shift * pixelSize), float(slot->bitmap_top - height)},
                [&](int x, int y) {
                  // Rows are `pitch` bytes apart, which can be more than the width.
                  return Color32{255, 255, 255, bitmap.buffer[y * bitmap.pitch + x]};
                });
  }

  // Makes a picture that comes in one size smaller.
  GlyphPicture PaintColored(const Glyph& glyph, int pixelSize) {
    if (FT_Load_Glyph(glyph.face, glyph.index, FT_LOAD_COLOR)) return {};
    const FT_GlyphSlot slot = glyph.face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0) return {};
    // From a font size of 128 to 32 pixels this is 0.25, so each new pixel averages a block of 4 x
    // 4 old ones.
    const float scale = float(pixelSize) / float(glyph.face->size->metrics.y_ppem);
    const int width = std::max(CeilToInt(bitmap.width * scale), 1);
    const int height = std::max(CeilToInt(bitmap.rows * scale), 1);
    const auto average = [&](int x, int y) {
      // Its colours are multiplied with their alpha.
      float sum[4] = {}, count = 0;
      const int left = int(x / scale), top = int(y / scale);
      // At least one column is taken even when the picture gets larger, and none beyond its edge.
      // The rows below work the same way.
      const int right = std::min(std::max(int((x + 1) / scale), left + 1), int(bitmap.width));
      const int bottom = std::min(std::max(int((y + 1) / scale), top + 1), int(bitmap.rows));
      for (int row = top; row < bottom; ++row)
        for (int column = left; column < right; ++column, ++count)
          for (int part = 0; part < 4; ++part)
            sum[part] += bitmap.buffer[row * bitmap.pitch + column * 4 + part];
      // Fully clear blocks end here, before the division by their alpha.
      if (!(sum[3] > 0)) return Color32{255, 255, 255, 0};
      // Dividing by the summed alpha undoes the multiplication. One opaque red pixel beside a
      // clear one gives full red with an alpha of 127, not a dark red.
      const auto plain = [&](int part) { return uint8_t(std::min(sum[part] / sum[3] * 255, 255.0f)); };
      // The source order is blue, green, red, alpha, hence 2, 1, 0.
      return Color32{plain(2), plain(1), plain(0), uint8_t(sum[3] / count)};
    };
    GlyphPicture picture =
        Keep(width, height,
             {std::round(slot->bitmap_left * scale), std::round(slot->bitmap_top * scale) - float(height)},
             average);
    picture.isColored = true;
    return picture;
  }

  // Copies the picture into the page, its upper row first.
  GlyphPicture Keep(int width, int height, const Vector2& corner,
                    const std::function<Color32(int x, int y)>& colorAt) {
    // One more than the picture each way, because it starts one pixel in. That leaves a clear rim
    // on the left and below.
    const Vector2 place = Reserve(width + 1, height + 1);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        page->SetPixel(int(place.x) + x + 1, int(place.y) + height - y, colorAt(x, y));
    page->Apply();
    // Half a pixel of the clear rim belongs to the picture, for smooth edges.
    constexpr float Rim = 0.5f;
    // Both rectangles grow by the same rim, so the picture keeps its scale. At place 10 a width of
    // 8 fills pixels 11 to 18, and the part shown runs from 10.5 to 19.5.
    return {page,
            Rect((place.x + 1 - Rim) / PageSize, (place.y + 1 - Rim) / PageSize, (width + 2 * Rim) / PageSize,
                 (height + 2 * Rim) / PageSize),
            Rect(corner.x - Rim, corner.y - Rim, width + 2 * Rim, height + 2 * Rim)};
  }

  std::vector<ShapedGlyph> Shape(std::u32string_view text, std::span<const FontStyle> styles,
                                 bool isRightToLeft);

  FT_Library library = nullptr;
  FT_Face faces[2 * FamilyCount] = {};
  bool wasAsked[2 * FamilyCount] = {};
  std::unordered_map<uint64_t, Glyph> glyphs;
  static constexpr char32_t LatinCount = 0x180;
  // Point into `glyphs`, which must therefore never be emptied while these are in use.
  const Glyph* latin[4][LatinCount] = {};
  std::unordered_map<uint64_t, GlyphPicture> pictures;
  std::shared_ptr<Texture> page;
  GlyphPicture white;
  std::unordered_map<std::u32string, std::vector<ShapedGlyph>> shapes;
  // Counted since `shapes` was last emptied.
  size_t shapedCharacters = 0;
  int pageCount = 0, penX = 0, penY = 0, rowHeight = 0;
};

FontAtlas::FontAtlas() : _fonts(std::make_unique<Fonts>()) {}
// Defined here because the unique_ptr needs the complete Fonts to delete it.
FontAtlas::~FontAtlas() = default;

FontAtlas& FontAtlas::Get() {
  App& app = App::Current();
  FontAtlas* atlas = app.FindSystem<FontAtlas>();
  // Made on first use, as a system of the current app.
  return atlas ? *atlas : app.AddSystem<FontAtlas>();
}

float FontAtlas::Advance(char32_t character, FontStyle style) {
  // Has to come before Find(), where a tab counts as invisible and takes no room.
  if (character == '\t') return 4 * Advance(' ', style);
  return _fonts->Find(character, style).advance;
}

float FontAtlas::Kerning(char32_t left, char32_t right, FontStyle style) {
  const Fonts::Glyph &a = _fonts->Find(left, style), &b = _fonts->Find(right, style);
  FT_Vector kerning{};
  // Digits are never kerned, or numbers would shift in spite of their equal widths. Glyph numbers
  // only make sense within one font, so pairs from two fonts get 0.
  if ((IsDigit(left) && IsDigit(right)) || a.face != b.face || !FT_HAS_KERNING(a.face) ||
      FT_Get_Kerning(a.face, a.index, b.index, FT_KERNING_UNSCALED, &kerning))
    return 0;
  return float(kerning.x) / a.face->units_per_EM;
}

float FontAtlas::Ascent(FontStyle style) {
  // Only the style's own font counts, so characters borrowed from other fonts don't change the
  // line. LineHeight() does the same.
  const FT_Face face = _fonts->Face(style);
  return float(face->ascender) / face->units_per_EM;
}

float FontAtlas::LineHeight(FontStyle style) {
  const FT_Face face = _fonts->Face(style);
  return float(face->height) / face->units_per_EM;
}

bool FontAtlas::NeedsShaping(char32_t c) {
  // A quick way out for most Latin text.
  if (c < 0x300) return false;
  return IsIn(c, 0x300, 0x36F) || IsIn(c, 0x590, 0x109F) || IsIn(c, 0x1780, 0x18AF) ||
         IsIn(c, 0x200C, 0x200F) || IsIn(c, 0x202A, 0x202E) || IsIn(c, 0x2066, 0x2069) ||
         IsIn(c, 0xFB1D, 0xFDFF) || IsIn(c, 0xFE70, 0xFEFC) || IsIn(c, 0x1F1E6, 0x1F1FF) || IsEmojiPart(c);
}

const std::vector<ShapedGlyph>& FontAtlas::Shape(std::u32string_view text, std::span<const FontStyle> styles,
                                                 bool isRightToLeft) {
  // One style per character follows the text, then the direction. "ab" with a bold b from left to
  // right becomes a, b, 0, 1, 0. As styles and text are equally long, two different inputs can't
  // give the same key.
  std::u32string key(text);
  for (const FontStyle& style : styles) key += char32_t(StyleKey(style));
  key += isRightToLeft;
  if (auto found = _fonts->shapes.find(key); found != _fonts->shapes.end()) return found->second;
  // Tested before the new text is added, so the limit can be passed by one text. References
  // returned earlier end here.
  if (_fonts->shapedCharacters > MaxShapedCharacters) _fonts->shapes.clear(), _fonts->shapedCharacters = 0;
  _fonts->shapedCharacters += text.size();
  // The right side runs first, so an error while shaping leaves no empty entry behind.
  return _fonts->shapes[std::move(key)] = _fonts->Shape(text, styles, isRightToLeft);
}

std::vector<ShapedGlyph> FontAtlas::Fonts::Shape(std::u32string_view text, std::span<const FontStyle> styles,
                                                 bool isRightToLeft) {
  std::vector<ShapedGlyph> glyphs;
  if (text.empty()) return glyphs;
  const std::unique_ptr<raqm_t, void (*)(raqm_t*)> line(raqm_create(), raqm_destroy);
  raqm_set_text(line.get(), reinterpret_cast<const uint32_t*>(text.data()), text.size());
  raqm_set_par_direction(line.get(), isRightToLeft ? RAQM_DIRECTION_RTL : RAQM_DIRECTION_LTR);
  raqm_set_freetype_load_flags(line.get(), FT_LOAD_NO_HINTING);
  // Large enough that rounding doesn't matter.
  constexpr int Size = 1000;
  FT_Face face = nullptr;
  for (size_t i = 0; i < text.size(); ++i) {
    const char32_t c = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
    // What joins or marks a character has to come from the same font.
    const bool follows = face && (c == Joiner || IsEmojiPart(c) || IsInvisible(c) ||
                                  (IsIn(c, 0x300, 0x36F) && FT_Get_Char_Index(face, c)));
    if (!follows) {
      // A digit before the picture selector becomes a key, so the next character counts, too.
      // After a joiner, signs from 0x2000 on belong to a joined picture; the limit leaves out
      // letters of scripts such as Devanagari, which use the joiner themselves.
      const bool isEmoji = IsEmoji(c) || next == AsEmoji || (i > 0 && text[i - 1] == Joiner && c >= 0x2000);
      face = FaceFor(c, styles[i], isEmoji);
    }
    // Has to happen before the layout, which measures at the size the face has then.
    if (FT_IS_SCALABLE(face)) FT_Set_Pixel_Sizes(face, 0, Size);
    raqm_set_freetype_face_range(line.get(), face, i, 1);
  }
  // On failure the result is empty, and FontAtlas::Shape() remembers it like any other.
  if (!raqm_layout(line.get())) return glyphs;
  size_t count = 0;
  const raqm_glyph_t* shaped = raqm_get_glyphs(line.get(), &count);
  for (const raqm_glyph_t& glyph : std::span(shaped, count)) {
    const auto place = std::find(std::begin(faces), std::end(faces), glyph.ftface);
    // raqm measures in 1/64 pixels: at size 1000 an advance of 32000 becomes 0.5.
    const float unit = 1 / (64 * float(glyph.ftface->size->metrics.x_ppem));
    // The name is made as Search() takes it apart. The cluster is the index of the character in
    // the text that the glyph belongs to.
    glyphs.push_back({ShapedBit | char32_t(place - faces) << FontShift | glyph.index, int(glyph.cluster),
                      Vector2(float(glyph.x_offset), float(glyph.y_offset)) * unit,
                      float(glyph.x_advance) * unit});
  }
  return glyphs;
}

int FontAtlas::PixelSizeFor(float pixels) {
  // Steps grow with the size, so that a growing text does not fill the atlas.
  const int size = Clamp(RoundToInt(pixels), 4, 160);
  const int step = size <= 40 ? 1 : size <= 80 ? 4 : 16;
  // Rounds up to a whole step: 43 becomes 44, 100 becomes 112. Up to 160 a picture is thus not
  // smaller than the rounded size asked for.
  return (size + step - 1) / step * step;
}

const GlyphPicture& FontAtlas::Picture(char32_t character, FontStyle style, int pixelSize) {
  // Style in the lowest 3 bits, size above it, character from bit 32 on. Italic counts here,
  // unlike in `glyphs`, because the picture differs.
  const uint64_t key = uint64_t(character) << 32 | uint64_t(pixelSize) << 3 | StyleKey(style);
  if (auto found = _fonts->pictures.find(key); found != _fonts->pictures.end()) return found->second;
  GlyphPicture picture = _fonts->Paint(character, style, pixelSize);
  // Stored only after painting, because Paint() may empty the map. The reference lasts until a
  // later call does so.
  return _fonts->pictures[key] = std::move(picture);
}

// The field is replaced with each new page, so a reference to it then shows the block on the
// newest page.
const GlyphPicture& FontAtlas::White() const { return _fonts->white; }

}  // namespace Engine
