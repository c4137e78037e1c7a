#include "Engine/Rendering/TextLayout.h"

#include <algorithm>

#include "Engine/Core/Limits.h"
#include "Engine/Text/Utf.h"

namespace Engine {
namespace {

bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Scripts that are written without spaces may break anywhere.
bool IsIdeograph(char32_t c) { return c >= 0x2E80 && c < 0xD7B0; }

bool MayBreakBetween(char32_t before, char32_t after) {
  if (IsSpace(after)) return false;
  return IsSpace(before) || before == '-' || before == 0x200B || IsIdeograph(before) || IsIdeograph(after);
}

}  // namespace

TextLayout::TextLayout(std::string_view text, float size, const TextOptions& options, FontStyle style)
    : TextLayout(std::array{TextRun{text, size, style}}, options) {}

TextLayout::TextLayout(std::span<const TextRun> runs, const TextOptions& options) {
  FontAtlas& atlas = FontAtlas::Get();
  for (const TextRun& run : runs) {
    const int index = int(_looks.size());
    _looks.push_back({run.size, run.style, run.color, run.struckThrough, run.underlined});
    CodePoint point;
    for (size_t byte = 0; _glyphs.size() < Limits::glyphsOfAText && (point = DecodeAt(run.text, byte)).size;
         byte += point.size)
      if (point.value != '\r')
        _glyphs.push_back(
            {point.value, index, _bytes + int(byte), {}, atlas.Advance(point.value, run.style) * run.size});
    _bytes += int(run.text.size());
  }
  if (_looks.empty()) return;
  Break(options);
  if (options.maxLines > 0 && int(_lines.size()) > options.maxLines) Shorten(options);
  Place(options);
}

// Sets each glyph's x, from its line's start, and finds where lines end.
void TextLayout::Break(const TextOptions& options) {
  const int count = int(_glyphs.size());
  int first = 0, breakAt = -1;
  float x = 0;
  const auto endLine = [&](int end) {
    _lines.push_back({first, end});
    first = end;
    breakAt = -1;
    x = 0;
  };
  for (int i = 0; i < count; ++i) {
    const char32_t character = _glyphs[i].character;
    if (i > first) {
      if (MayBreakBetween(_glyphs[i - 1].character, character)) breakAt = i;
      x += KerningBefore(i);
    }
    if (options.width > 0 && i > first && !IsSpace(character) && character != '\n' &&
        x + _glyphs[i].advance > options.width * 1.0001f) {
      endLine(breakAt > first ? breakAt : i);
      i = first - 1;
      continue;
    }
    _glyphs[i].position.x = x;
    x += _glyphs[i].advance;
    if (character == '\n') endLine(i + 1);
  }
  endLine(count);
}

float TextLayout::KerningBefore(int glyph) const {
  const Glyph &left = _glyphs[glyph - 1], &right = _glyphs[glyph];
  if (left.run != right.run) return 0;
  const Look& look = _looks[left.run];
  return FontAtlas::Get().Kerning(left.character, right.character, look.style) * look.size;
}

// Cuts the lines that are too many; the last one that stays ends in "…".
void TextLayout::Shorten(const TextOptions& options) {
  constexpr char32_t Ellipsis = 0x2026;
  _lines.resize(options.maxLines);
  Line& last = _lines.back();
  Glyph mark = _glyphs[last.first];
  const auto measure = [&] {
    const Look& look = _looks[mark.run];
    mark.advance = FontAtlas::Get().Advance(Ellipsis, look.style) * look.size;
  };
  measure();
  while (last.end > last.first) {
    const Glyph& glyph = _glyphs[last.end - 1];
    const float right = glyph.position.x + glyph.advance;
    const bool isBlank = IsSpace(glyph.character) || glyph.character == '\n';
    if (!isBlank && (options.width <= 0 || right + mark.advance <= options.width)) break;
    mark = glyph;
    measure();
    --last.end;
  }
  mark.character = Ellipsis;
  mark.position.x = 0;
  if (last.end > last.first)
    mark.position.x = _glyphs[last.end - 1].position.x + _glyphs[last.end - 1].advance;
  _glyphs.resize(last.end);
  _glyphs.push_back(mark);
  ++last.end;
}

void TextLayout::Place(const TextOptions& options) {
  FontAtlas& atlas = FontAtlas::Get();
  float top = 0;
  for (Line& line : _lines) {
    float ascent = 0, height = 0;
    const auto include = [&](int run) {
      const Look& look = _looks[run];
      ascent = std::max(ascent, atlas.Ascent(look.style) * look.size);
      height = std::max(height, atlas.LineHeight(look.style) * look.size);
    };
    // Blanks at the end do not count.
    int end = line.end;
    while (end > line.first && (IsSpace(_glyphs[end - 1].character) || _glyphs[end - 1].character == '\n'))
      --end;
    line.width = end > line.first ? _glyphs[end - 1].position.x + _glyphs[end - 1].advance : 0;
    for (int i = line.first; i < line.end; ++i) include(_glyphs[i].run);
    if (line.first == line.end) include(line.first > 0 ? _glyphs[line.first - 1].run : 0);
    line.top = top;
    line.baseline = top - ascent;
    top -= height * options.lineSpacing;
    line.bottom = top;
    _size.x = std::max(_size.x, line.width);
  }
  _size.y = -top;
  const float width = options.width > 0 ? options.width : _size.x;
  const float share = options.align == TextAlign::Left ? 0 : options.align == TextAlign::Center ? 0.5f : 1;
  for (Line& line : _lines) {
    line.left = (width - line.width) * share;
    for (int i = line.first; i < line.end; ++i) {
      _glyphs[i].position.x += line.left;
      _glyphs[i].position.y = line.baseline;
    }
  }
}

Vector2 TextLayout::CaretAt(int byte) const {
  for (const Line& line : _lines) {
    for (int i = line.first; i < line.end; ++i)
      if (_glyphs[i].byte >= byte) return _glyphs[i].position;
    if (&line != &_lines.back()) continue;
    if (line.first == line.end) return {line.left, line.baseline};
    const Glyph& last = _glyphs[line.end - 1];
    return last.position + Vector2(last.advance, 0);
  }
  return {};
}

int TextLayout::ByteAt(Vector2 point) const {
  if (_lines.empty()) return 0;
  const Line* touched = &_lines.back();
  for (const Line& line : _lines)
    if (point.y > line.bottom) {
      touched = &line;
      break;
    }
  for (int i = touched->first; i < touched->end; ++i)
    if (point.x < _glyphs[i].position.x + _glyphs[i].advance / 2 || _glyphs[i].character == '\n')
      return _glyphs[i].byte;
  return touched == &_lines.back() ? _bytes : _glyphs[touched->end].byte;
}

}  // namespace Engine
