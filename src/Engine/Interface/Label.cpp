/*
 * Arranges a label's text into a layout, keeps that layout and draws it. Drawing, bounds and
 * preferred height go through `GetLayout`, which arranges anew when the element's size or the
 * layout colour has changed; a new text or style discards the kept layout through `MarkChanged`.
 * The rich label replaces `MakeRuns`, so its tags are read while a layout is being made, and its
 * runs refer to strings that the label owns.
 */
#include "Engine/Interface/Label.h"

#include <algorithm>
#include <limits>

#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Text/Numbers.h"

namespace Engine {

void Label::OnCreated() {
  RectTransform::GetOrAdd(Object()).onResized.Add(*this, [this] {
    // Another width may need another height.
    if (_style.wraps) InterfaceSystem::MarkLayout(Object());
  });
}

void Label::MarkChanged() {
  // Stands for "no layout yet", so that the next `GetLayout` arranges the text again.
  _layoutSize = {-1, -1};
  InterfaceSystem::MarkLayout(Object());
}

void Label::SetText(std::string text) {
  if (text == _text) return;
  _text = std::move(text);
  MarkChanged();
}

void Label::SetStyle(const LabelStyle& style) {
  if (style == _style) return;
  _style = style;
  MarkChanged();
}

void Label::SetSize(float size) {
  // Changes a copy and passes it to `SetStyle`, so that setting the same value again costs no new
  // layout.
  LabelStyle style = _style;
  style.size = size;
  SetStyle(style);
}

void Label::SetBold(bool bold) {
  LabelStyle style = _style;
  style.font.bold = bold;
  SetStyle(style);
}

void Label::SetAlign(TextAlign align) {
  LabelStyle style = _style;
  style.align = align;
  SetStyle(style);
}

std::vector<TextRun> Label::MakeRuns(float size) const { return {{_text, size, _style.font}}; }

TextLayout Label::Arrange(float width, float size) const {
  TextOptions options;
  options.width = width;
  // Without a width there is nothing to align against; `TopLeft` shifts the whole text instead.
  options.align = width > 0 ? _style.align : TextAlign::Left;
  options.maxLines = _style.maxLines;
  options.lineSpacing = _style.lineSpacing;
  return TextLayout(MakeRuns(size), options);
}

const TextLayout& Label::GetLayout() const {
  Vector2 room = RectTransform::Of(Object())->Size();
  Color tone = LayoutColor();
  // The height counts too, because the shrinking below depends on it.
  if (_layoutSize == room && _layoutColor == tone) return _layout;
  _layoutSize = room;
  _layoutColor = tone;
  // A hair more than measured, so that a text fits into its own width.
  float width = _style.wraps || _style.maxLines == 1 ? std::max(room.x, 1.0f) + 0.01f : 0;
  float size = _style.size;
  _layout = Arrange(width, size);
  // Goes down in steps of 1 and ends exactly at the smallest size: from 15 with a smallest of 12.5
  // it tries 14, 13 and 12.5. That last layout is kept even if it doesn't fit. Each step arranges
  // the whole text again.
  while (_style.smallestSize > 0 && size > _style.smallestSize &&
         (_layout.Size().y > room.y + 0.5f || _layout.Size().x > room.x + 0.5f)) {
    size = std::max(size - 1, _style.smallestSize);
    _layout = Arrange(width, size);
  }
  return _layout;
}

int Label::CharacterCount() const { return int(GetLayout().Glyphs().size()); }

// Measured without a width and at the full style size, so neither the element's present size nor
// the shrinking affects it.
float Label::PreferredWidth() const { return std::ceil(Arrange(0, _style.size).Size().x); }

// Taken from the layout for the element's present width, so the width has to be settled before
// this is asked.
float Label::PreferredHeight() const { return std::ceil(GetLayout().Size().y); }

Vector2 Label::TopLeft() const {
  Rect rect = RectTransform::Of(Object())->GetRect();
  const TextLayout& layout = GetLayout();
  // Negative if the text is taller than the element. With a height of 20 and a text of 30,
  // `Middle` puts the top 5 above the element, so it sticks out evenly on both sides.
  float rest = rect.height - layout.Size().y;
  float down = _style.verticalAlign == VerticalAlign::Top      ? 0
               : _style.verticalAlign == VerticalAlign::Middle ? 0.5f
                                                               : 1;
  float share = _style.align == TextAlign::Left ? 0 : _style.align == TextAlign::Center ? 0.5f : 1;
  // A layout without a width is as wide as its text.
  float aside = _style.wraps || _style.maxLines == 1 ? 0 : (rect.width - layout.Size().x) * share;
  return {rect.x + aside, rect.Max().y - rest * down};
}

Rect Label::TextBounds() const {
  const TextLayout& layout = GetLayout();
  Vector2 origin = TopLeft();
  if (layout.Lines().empty()) return {origin, {}};
  // Aligned lines start at different places, so the leftmost one gives the edge. The origin is at
  // the top and y points up, hence the height is subtracted.
  float left = std::numeric_limits<float>::max();
  for (const auto& line : layout.Lines()) left = std::min(left, line.left);
  return {origin.x + left, origin.y - layout.Size().y, layout.Size().x, layout.Size().y};
}

void Label::AddWish(int axis, LayoutWish& wish) {
  // Raises the wish but doesn't lower what another part has asked for.
  wish.preferred = std::max(wish.preferred, axis == 0 ? PreferredWidth() : PreferredHeight());
}

// Text that doesn't fit reaches beyond the rectangle, so the area takes in both.
Rect Label::DrawnArea(const Rect& rect) const {
  Rect text = TextBounds();
  return Rect::FromMinMax(Vector2::Min(rect.Min(), text.Min()), Vector2::Max(rect.Max(), text.Max()));
}

void Label::DrawText(QuadBatch& batch, const Rect& rect, const TextLayout& layout, const Color& tone) const {
  if (_text.empty()) return;
  // Effects move the rectangle.
  Vector2 by = rect.Min() - RectTransform::Of(Object())->GetRect().Min();
  int count = maxVisibleCharacters < 0 ? std::numeric_limits<int>::max() : maxVisibleCharacters;
  batch.AddText(layout, TopLeft() + by, tone, count);
}

// Text has a single tone, so differences between the corner colours don't show.
void Label::Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) {
  DrawText(batch, rect, GetLayout(), colors.topLeft);
}

// --- Tags

namespace {

// An open tag's name, without its value, and how text within it looks.
struct Look {
  std::string tag;
  TextRun run;
};

// Changes the run as the tag says; false if this is no tag.
bool ApplyTag(std::string_view tag, TextRun& run) {
  size_t equals = tag.find('=');
  std::string_view name = tag.substr(0, equals);
  std::string_view value = equals == tag.npos ? "" : tag.substr(equals + 1);
  if (value.size() > 1 && value.front() == '"' && value.back() == '"')
    value = value.substr(1, value.size() - 2);
  if (name == "size") {
    auto size = ParseDouble(value);
    // Written as a negation so that NaN is refused too.
    if (!size || !(*size > 0 && *size < 1000)) return false;
    run.size = float(*size);
    return true;
  }
  if (name == "color") {
    auto color = Color::FromHtml(value);
    // The tag replaces the hue, but the alphas multiply: 0.5 within 0.5 gives 0.25.
    if (color) run.color = color->WithAlpha(color->a * run.color.a);
    return color.has_value();
  }
  if (equals != tag.npos) return false;
  if (name == "b")
    run.style.bold = true;
  else if (name == "i")
    run.style.italic = true;
  else if (name == "s")
    run.struckThrough = true;
  else if (name == "u")
    run.underlined = true;
  else
    return false;
  return true;
}

constexpr std::string_view WordJoiner = "\u2060";

}  // namespace

// Keeps a stack of looks whose lowest entry is the plain one and is not popped. "a<b>c</b>" gives
// the pieces "a" in plain and "c" in bold. A tag left open lasts to the end of the text.
std::vector<TextRun> RichLabel::MakeRuns(float size) const {
  TextRun plain{{}, size, Style().font, color};
  std::vector<Look> open{{"", plain}};
  std::vector<TextRun> runs;
  _pieces.clear();
  std::string piece;
  // Has to be called before the stack changes, as the piece takes the look on top.
  auto endPiece = [&] {
    if (piece.empty()) return;
    runs.push_back(open.back().run);
    _pieces.push_back(std::move(piece));
    piece.clear();
  };
  std::string_view text = Text();
  while (!text.empty()) {
    size_t next = std::min(text.find('<'), text.size());
    piece += text.substr(0, next);
    text.remove_prefix(next);
    if (text.empty()) break;
    size_t end = text.find('>');
    std::string_view tag = end == text.npos ? "" : text.substr(1, end - 1);
    Look look{std::string(tag.substr(0, tag.find('='))), open.back().run};
    // Just the innermost tag can be closed: in "<b><i>x</b>" the "</b>" appears as text.
    bool closes = tag.size() > 1 && tag[0] == '/' && open.size() > 1 && tag.substr(1) == open.back().tag;
    if (tag == "br") {
      piece += '\n';
    } else if (closes) {
      endPiece();
      open.pop_back();
    } else if (ApplyTag(tag, look.run)) {
      endPiece();
      open.push_back(look);
    } else {
      // Takes the "<" alone as text and reads on right behind it, so a real tag is still found in
      // "1 < <b>2</b>".
      piece += '<';
      text.remove_prefix(1);
      // What `EscapeMarkup` put there has done its work.
      if (text.substr(0, WordJoiner.size()) == WordJoiner) text.remove_prefix(WordJoiner.size());
      continue;
    }
    text.remove_prefix(end + 1);
  }
  endPiece();
  // An empty text, or one of tags alone, still yields a run with font and size.
  if (runs.empty()) return {plain};
  // Done last, because a growing `_pieces` moves its strings, and the runs merely refer to them.
  for (size_t i = 0; i < runs.size(); ++i) runs[i].text = _pieces[i];
  return runs;
}

void RichLabel::Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) {
  // These are the label's own colours. The layout already contains `color`, so just the tint is
  // passed on.
  if (colors.topLeft == color * tint) return DrawText(batch, rect, GetLayout(), tint);
  // A shadow or outline has one colour.
  TextLayout silhouette = GetLayout();
  // White on a copy lets the given tone decide alone, while the kept layout retains its tag
  // colours.
  silhouette.SetColor(Color::White);
  DrawText(batch, rect, silhouette, colors.topLeft);
}

}  // namespace Engine
