/*
 * Turns runs of text into placed glyphs and finds carets in them. The constructor decodes
 * characters into _glyphs, in reading order, then measures, breaks, shortens and places them, each
 * step relying on the numbers of the one before. One character that needs shaping sends the whole
 * text the longer way: MeasureShaped() finds advances before lines are broken, and ArrangeShaped()
 * shapes each line again and sets where its letters are seen. CaretAt() and ByteAt() read the
 * finished lines.
 */
#include "Engine/Rendering/TextLayout.h"

#include <algorithm>

#include "Engine/Core/Limits.h"
#include "Engine/Text/Letters.h"
#include "Engine/Text/Utf.h"

namespace Engine {
namespace {

bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Scripts that are written without spaces may break anywhere.
bool IsIdeograph(char32_t c) { return c >= 0x2E80 && c < 0xD7B0; }

// No break comes before a blank, so blanks stay at the end of their line. U+00A0 is no blank here
// and keeps Latin words beside it together.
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
    // byte counts within the run, _bytes all runs before it: after a first run of 5 bytes, byte 2
    // of the second is 7. A size of 0 ends the run.
    for (size_t byte = 0; _glyphs.size() < Limits::glyphsOfAText && (point = DecodeAt(run.text, byte)).size;
         byte += point.size) {
      if (point.value == '\r' || JoinsLast(point.value, index)) continue;
      _glyphs.push_back(
          {point.value, index, _bytes + int(byte), {}, atlas.Advance(point.value, run.style) * run.size});
      _isShaped |= FontAtlas::NeedsShaping(point.value);
    }
    // Counts the whole run, even what got no glyph, so that bytes match the given text.
    _bytes += int(run.text.size());
  }
  // Without runs there is no look to measure an empty line with. A run with empty text goes on and
  // gets one line.
  if (_looks.empty()) return;
  if (_isShaped) MeasureShaped();
  Break(options);
  if (options.maxLines > 0 && int(_lines.size()) > options.maxLines) Shorten(options);
  Place(options);
}

// Makes one letter of the last glyph and this piece, if they are parts of one.
bool TextLayout::JoinsLast(char32_t piece, int run) {
  constexpr char32_t FirstPiece = 0x1100;  // other texts lose no time
  if (piece < FirstPiece || _glyphs.empty() || _glyphs.back().run != run) return false;
  Glyph& last = _glyphs.back();
  const char32_t whole = JoinPieces(last.character, piece);
  if (!whole) return false;
  // The glyph keeps the byte of its first piece.
  last.character = whole;
  last.advance = FontAtlas::Get().Advance(whole, _looks[run].style) * _looks[run].size;
  return true;
}

// Sets each glyph's x, from its line's start, and finds where lines end.
void TextLayout::Break(const TextOptions& options) {
  const int count = int(_glyphs.size());
  // breakAt is the last place where the line may end. At width 10, with 2 for each letter and
  // blank, "abc defg" overflows at "e" and breaks before "d", from where glyphs are placed again.
  // With a width of 0 only '\n' ends a line.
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
    // A line takes its first glyph however wide it is, or the loop would not get on. Blanks may
    // stand over the edge; the small factor absorbs rounding.
    if (options.width > 0 && i > first && !IsSpace(character) && character != '\n' &&
        x + _glyphs[i].advance > options.width * 1.0001f) {
      endLine(breakAt > first ? breakAt : FitCut(first, i, options.width));
      i = first - 1;
      continue;
    }
    _glyphs[i].position.x = x;
    x += _glyphs[i].advance;
    if (character == '\n') endLine(i + 1);
  }
  // Also makes the empty line after a final '\n' and the only line of an empty text.
  endLine(count);
}

float TextLayout::KerningBefore(int glyph) const {
  const Glyph &left = _glyphs[glyph - 1], &right = _glyphs[glyph];
  if (left.run != right.run || _isShaped) return 0;
  const Look& look = _looks[left.run];
  return FontAtlas::Get().Kerning(left.character, right.character, look.style) * look.size;
}

// The last letter before a cut takes another form, which may be wider. Returns where the cut fits.
int TextLayout::FitCut(int first, int end, float width) {
  // Without shaping the cut stays as it is. Otherwise the part is shaped afresh, and as long as it
  // is too wide its last letter goes, but not the first one, so that Break() gets on.
  while (_isShaped && end > first) {
    float taken = 0;
    for (const ShapedGlyph& glyph : ShapeGlyphs(first, end, false)) taken += glyph.advance;
    int last = end - 1;
    // Shorten() adds position and advance of the last glyph to find where the line ends, so their
    // sum has to be the new width.
    _glyphs[last].position.x = taken - _glyphs[last].advance;
    while (last > first && _glyphs[last].advance == 0) --last;
    if (taken <= width * 1.0001f || last == first) break;
    end = last;
  }
  return end;
}

std::vector<ShapedGlyph> TextLayout::ShapeGlyphs(int first, int end, bool isRightToLeft, bool isAfterOther) {
  // Numbers and signs go along with the letter before them. An invisible mark stands for the last
  // one of the line above if it ran against the paragraph.
  const int marks = isAfterOther ? 1 : 0;
  std::u32string text(size_t(marks), isRightToLeft ? U'\u200E' : U'\u200F');
  std::vector<FontStyle> styles(text.size());
  for (int i = first; i < end; ++i) {
    text += _glyphs[i].character == '\t' ? ' ' : _glyphs[i].character;
    styles.push_back(_looks[_glyphs[i].run].style);
  }
  const std::vector<bool> directions = FindRightToLeft(text, isRightToLeft);
  for (int i = first; i < end; ++i) _glyphs[i].isRightToLeft = directions[size_t(i - first)];
  std::vector<ShapedGlyph> shaped = FontAtlas::Get().Shape(text, styles, isRightToLeft);
  std::erase_if(shaped, [&](const ShapedGlyph& glyph) { return glyph.character < marks; });
  for (ShapedGlyph& glyph : shaped) {
    // Back to places in _glyphs: with a mark in front and first at 10, character 1 is glyph 10.
    glyph.character += first - marks;
    const TextLayout::Glyph& shown = _glyphs[glyph.character];
    const float size = _looks[shown.run].size;
    glyph.offset *= size;
    glyph.advance *= shown.character == '\t' ? 4 * size : size;
  }
  return shaped;
}

// The first letter of a paragraph says how it runs.
bool TextLayout::RunsRightToLeft(int glyph) const {
  while (glyph > 0 && _glyphs[glyph - 1].character != '\n') --glyph;
  // If no character has a direction, the paragraph runs left to right. Both loops stop at '\n', so
  // other paragraphs have no say.
  for (; glyph < int(_glyphs.size()) && _glyphs[glyph].character != '\n'; ++glyph)
    if (HasDirection(_glyphs[glyph].character)) return IsRightToLeft(_glyphs[glyph].character);
  return false;
}

// Lines are broken in the order in which
// they are read, so that only the room which characters take together has to be known.
void TextLayout::MeasureShaped() {
  const int count = int(_glyphs.size());
  for (int first = 0, end; first < count; first = end + 1) {
    end = first;
    while (end < count && _glyphs[end].character != '\n') ++end;
    const bool isRightToLeft = RunsRightToLeft(first);
    for (int i = first; i < end; ++i) _glyphs[i].advance = 0;
    for (const ShapedGlyph& glyph : ShapeGlyphs(first, end, isRightToLeft))
      _glyphs[glyph.character].advance += glyph.advance;
    // Lines break between letters, never inside.
    LetterScanner scanner;
    // What later characters of a letter take goes to its first one; left with 0, they add no width
    // of their own when lines are broken.
    for (int i = first, letter = first; i < end; ++i)
      if (scanner.Begins(_glyphs[i].character))
        letter = i;
      else
        _glyphs[letter].advance += std::exchange(_glyphs[i].advance, 0);
  }
}

// Puts the line's characters where they are seen.
void TextLayout::ArrangeShaped(const Line& line, bool isRightToLeft, bool isAfterOther) {
  int end = line.end;
  // In a line from right to left, shaped blanks at the end would be seen at its left and push the
  // text away from line.left.
  while (end > line.first && (IsSpace(_glyphs[end - 1].character) || _glyphs[end - 1].character == '\n'))
    --end;
  const std::vector<ShapedGlyph> shaped = ShapeGlyphs(line.first, end, isRightToLeft, isAfterOther);
  // Marks where a group of characters with its own picture starts. The extra place at the end
  // stops the inner loop below at the last group.
  std::vector<bool> isFirst(size_t(end - line.first) + 1);
  for (const ShapedGlyph& glyph : shaped) isFirst[size_t(glyph.character - line.first)] = true;
  isFirst.back() = true;

  float x = line.left;
  for (size_t i = 0; i < shaped.size();) {
    const int first = shaped[i].character;
    const float left = x;
    for (; i < shaped.size() && shaped[i].character == first; x += shaped[i++].advance)
      _shapes.push_back({first, shaped[i].picture, Vector2(x, line.baseline) + shaped[i].offset});
    // Several letters may share a picture; each gets its part of it for the caret.
    std::vector<int> letters;
    LetterScanner scanner;
    int next = first;
    do {
      if (scanner.Begins(_glyphs[next].character)) letters.push_back(next);
      _glyphs[next].advance = 0;
    } while (!isFirst[size_t(++next - line.first)]);
    // Two letters in a picture 12 wide at 30 get 6 each: they stand at 30 and 36, or at 36 and 30
    // if they run right to left.
    const float width = (x - left) / float(letters.size());
    for (int part = 0, count = int(letters.size()); part < count; ++part) {
      Glyph& letter = _glyphs[letters[part]];
      letter.advance = width;
      letter.position.x = left + width * float(letter.isRightToLeft ? count - 1 - part : part);
    }
  }
  // Comes after all pictures are placed, since a letter's parts may have several of them, each
  // with room of its own until now.
  JoinLetters(line.first, end);
  // Blanks at the end go on in the line's direction.
  float edge = isRightToLeft ? line.left : x;
  for (int i = end; i < line.end; ++i) {
    Glyph& blank = _glyphs[i];
    blank.isRightToLeft = isRightToLeft;
    if (isRightToLeft) edge -= blank.advance;
    blank.position.x = edge;
    if (!isRightToLeft) edge += blank.advance;
  }
}

// A letter of several characters takes the room of them all: the caret stands before or behind it.
void TextLayout::JoinLetters(int first, int end) {
  LetterScanner scanner;
  for (int i = first, letter = first; i < end; ++i) {
    Glyph& part = _glyphs[i];
    if (scanner.Begins(part.character)) {
      letter = i;
      continue;
    }
    Glyph& whole = _glyphs[letter];
    // A letter at 20 with width 6 and a part at 17 with width 5 make one from 17 to 26.
    if (part.advance > 0) {
      const float left = std::min(whole.position.x, part.position.x);
      const float right = std::max(whole.position.x + whole.advance, part.position.x + part.advance);
      whole.position.x = left;
      whole.advance = right - left;
      part.advance = 0;
    }
    part.position.x = whole.End();
  }
}

// Cuts the lines that are too many; the last one that stays ends in "…".
void TextLayout::Shorten(const TextOptions& options) {
  constexpr char32_t Ellipsis = 0x2026;
  _lines.resize(options.maxLines);
  Line& last = _lines.back();
  // There is a glyph to copy: only the very last line can be empty, and that one has just been cut
  // off.
  Glyph mark = _glyphs[last.first];
  const auto measure = [&] {
    const Look& look = _looks[mark.run];
    mark.advance = FontAtlas::Get().Advance(Ellipsis, look.style) * look.size;
  };
  measure();
  // Blanks go in any case, others until the mark has room: with width 100 and a mark of 9, the
  // last glyph may end at 91. Each one removed gives the mark its byte and look, so it is measured
  // again.
  while (last.end > last.first) {
    const Glyph& glyph = _glyphs[last.end - 1];
    const float right = glyph.position.x + glyph.advance;
    const bool isBlank = IsSpace(glyph.character) || glyph.character == '\n';
    if (!isBlank && (options.width <= 0 || right + mark.advance <= options.width)) break;
    mark = glyph;
    measure();
    --last.end;
  }
  // In shaped text the new last letter may be wider than it was inside the word.
  if (options.width > 0) last.end = FitCut(last.first, last.end, options.width - mark.advance);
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
  // y falls from 0. With ascent 8, line height 12 and spacing 1, the first line has its baseline
  // at -8 and ends at -12; the next has its baseline at -20.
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
    // An empty line takes the look of the glyph before it, or that of the first run.
    if (line.first == line.end) include(line.first > 0 ? _glyphs[line.first - 1].run : 0);
    line.top = top;
    line.baseline = top - ascent;
    top -= height * options.lineSpacing;
    line.bottom = top;
    _size.x = std::max(_size.x, line.width);
  }
  _size.y = -top;
  // Without a width, lines are aligned within the widest one, which is known only after the first
  // loop.
  const float width = options.width > 0 ? options.width : _size.x;
  const float share = options.align == TextAlign::Left ? 0 : options.align == TextAlign::Center ? 0.5f : 1;
  bool isRightToLeft = false;  // the paragraph
  bool isAfterOther = false;   // follows a letter that runs against it
  for (Line& line : _lines) {
    line.left = (width - line.width) * share;
    // ArrangeShaped() sets each x anew but leaves y, so shaped text needs this loop, too.
    for (int i = line.first; i < line.end; ++i) {
      _glyphs[i].position.x += line.left;
      _glyphs[i].position.y = line.baseline;
    }
    if (!_isShaped) continue;
    const bool isFirst = line.first == 0 || _glyphs[line.first - 1].character == '\n';
    if (isFirst) isRightToLeft = RunsRightToLeft(line.first), isAfterOther = false;
    ArrangeShaped(line, isRightToLeft, isAfterOther);
    for (int i = line.first; i < line.end; ++i)
      if (const char32_t c = _glyphs[i].character; HasDirection(c))
        isAfterOther = IsRightToLeft(c) != isRightToLeft;
  }
}

// The first glyph at or behind the byte counts, so a byte inside a character leads to the next
// one. Where a line wraps, the caret stands at the start of the lower line.
Vector2 TextLayout::CaretAt(int byte) const {
  for (const Line& line : _lines) {
    for (int i = line.first; i < line.end; ++i)
      if (_glyphs[i].byte >= byte) return {_glyphs[i].Start(), line.baseline};
    if (&line != &_lines.back()) continue;
    if (line.first == line.end) return {line.left, line.baseline};
    return {_glyphs[line.end - 1].End(), line.baseline};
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
  const int after = touched->end < int(_glyphs.size()) ? _glyphs[touched->end].byte : _bytes;
  // The left half of a letter leads before it, the right half behind it: with x 10 and advance 8,
  // 13 gives this letter and 15 the next.
  if (!_isShaped) {
    for (int i = touched->first; i < touched->end; ++i)
      if (point.x < _glyphs[i].position.x + _glyphs[i].advance / 2 || _glyphs[i].character == '\n')
        return _glyphs[i].byte;
    return after;
  }
  // The nearest place for a caret, whatever the order.
  int nearest = after;
  float distance = 1e30f, left = 1e30f, right = -1e30f;
  const auto offer = [&](float x, int byte) {
    if (std::abs(point.x - x) >= distance) return;
    distance = std::abs(point.x - x);
    nearest = byte;
  };
  for (int i = touched->first; i < touched->end; ++i) {
    const Glyph& glyph = _glyphs[i];
    left = std::min(left, glyph.position.x);
    right = std::max(right, glyph.position.x + glyph.advance);
    // Where directions meet, two letters start in one place: the touched one counts.
    const float inside = glyph.isRightToLeft ? -0.01f : 0.01f;
    // Parts with no advance offer nothing, so no caret gets inside a letter. Where two letters
    // start at 20, the one to the right offers 20.01, the other 19.99.
    if (glyph.advance > 0 || glyph.character == '\n') offer(glyph.Start() + inside, glyph.byte);
    if (i + 1 == touched->end && glyph.character != '\n') offer(glyph.End(), after);
  }
  // Who touches the room behind a line wants to go on, wherever its last letter stands.
  if (touched->first == touched->end || (point.x >= left && point.x <= right)) return nearest;
  // The start lies at the left if the paragraph runs left to right, else at the right; the other
  // side is the end, where the caret stays before a '\n'.
  if ((point.x < left) != RunsRightToLeft(touched->first)) return _glyphs[touched->first].byte;
  return _glyphs[touched->end - 1].character == '\n' ? _glyphs[touched->end - 1].byte : after;
}

}  // namespace Engine
