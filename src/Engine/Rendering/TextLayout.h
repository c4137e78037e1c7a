#pragma once

#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Rect.h"
#include "Engine/Rendering/FontAtlas.h"

namespace Engine {

// A stretch of text in one look.
struct TextRun {
  std::string_view text;  // UTF-8
  float size = 16;
  FontStyle style;
  // Multiplied with the colour that the whole text is drawn in.
  Color color = Color::White;
  bool struckThrough = false;
  bool underlined = false;
};

enum class TextAlign : uint8_t { Left, Center, Right };

struct TextOptions {
  // 0: lines break only where the text says so.
  float width = 0;
  TextAlign align = TextAlign::Left;
  // Factor on the font's own line height.
  float lineSpacing = 1;
  // 0: any number. What does not fit ends in "…".
  int maxLines = 0;
};

// Where each character of a text stands. The origin is the top left corner, y
// up: a text extends to the right and into negative y. Characters are indexed
// over all runs, in order; line breaks count. Where a script joins characters or runs from
// right to left, they stay in this order, and only their places tell how they are seen.
class TextLayout {
 public:
  struct Glyph {
    char32_t character;
    int run;
    // Of its first byte, over the joined texts of all runs.
    int byte;
    Vector2 position;  // the pen on the baseline
    float advance;
    bool isRightToLeft = false;

    // Where readers come from and go to.
    float Start() const { return position.x + (isRightToLeft ? advance : 0); }
    float End() const { return position.x + (isRightToLeft ? 0 : advance); }
  };
  // A picture of one or more characters.
  struct Shape {
    int glyph;  // the first one
    char32_t picture;
    Vector2 position;
  };
  struct Line {
    int first, end;  // glyphs
    float left = 0, width = 0;
    float top = 0, baseline = 0, bottom = 0;
  };
  struct Look {
    float size;
    FontStyle style;
    Color color;
    bool struckThrough, underlined;
  };

  TextLayout() = default;
  TextLayout(std::span<const TextRun> runs, const TextOptions& options = {});
  TextLayout(std::string_view text, float size, const TextOptions& options = {}, FontStyle style = {});

  // Of the text itself, whatever width was allowed.
  Vector2 Size() const { return _size; }
  const std::vector<Glyph>& Glyphs() const { return _glyphs; }
  // What to draw in place of the characters, if there is any.
  const std::vector<Shape>& Shapes() const { return _shapes; }
  const std::vector<Line>& Lines() const { return _lines; }
  const std::vector<Look>& Looks() const { return _looks; }  // by run
  // Of all runs.
  void SetColor(const Color& color) {
    for (Look& look : _looks) look.color = color;
  }

  // For text fields: where the caret stands before this byte, on the baseline...
  Vector2 CaretAt(int byte) const;
  // ...and the byte before which it stands when the point is touched.
  int ByteAt(Vector2 point) const;

 private:
  bool JoinsLast(char32_t piece, int run);
  bool RunsRightToLeft(int glyph) const;
  void MeasureShaped();
  void ArrangeShaped(const Line& line, bool isRightToLeft, bool isAfterOther);
  void JoinLetters(int first, int end);
  std::vector<ShapedGlyph> ShapeGlyphs(int first, int end, bool isRightToLeft, bool isAfterOther = false);
  int FitCut(int first, int end, float width);
  void Break(const TextOptions& options);
  void Place(const TextOptions& options);
  void Shorten(const TextOptions& options);
  float KerningBefore(int glyph) const;

  std::vector<Look> _looks;
  std::vector<Glyph> _glyphs;
  std::vector<Shape> _shapes;
  bool _isShaped = false;
  std::vector<Line> _lines;
  Vector2 _size;
  int _bytes = 0;
};

}  // namespace Engine
