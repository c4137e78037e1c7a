#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Rendering/TextLayout.h"

namespace Engine {

enum class VerticalAlign : uint8_t { Top, Middle, Bottom };

// How a label's text looks. Part of it may differ in a rich label.
struct LabelStyle {
  float size = 16;
  FontStyle font;
  TextAlign align = TextAlign::Left;
  VerticalAlign verticalAlign = VerticalAlign::Middle;
  bool wraps = true;
  // What does not fit into so many lines ends in "…"; 0: any number.
  int maxLines = 0;
  float lineSpacing = 1;
  // Makes the letters smaller, down to this size, until the text fits; 0: never.
  float smallestSize = 0;
  bool operator==(const LabelStyle&) const = default;
};

// Shows its text as it stands, whatever is in it.
class Label : public Graphic, public LayoutPart {
 public:
  const std::string& Text() const { return _text; }
  void SetText(std::string text);

  const LabelStyle& Style() const { return _style; }
  void SetStyle(const LabelStyle& style);
  void SetSize(float size);
  void SetBold(bool bold);
  void SetAlign(TextAlign align);

  // For texts that appear letter by letter; tags don't count. Below 0: all.
  int maxVisibleCharacters = -1;
  int CharacterCount() const;

  // All of these are right at once, without waiting for a layout.
  float PreferredWidth() const;
  float PreferredHeight() const;
  // What the text covers, in the element's coordinates.
  Rect TextBounds() const;
  const TextLayout& GetLayout() const;
  // Of the layout's origin, in the element's coordinates.
  Vector2 TopLeft() const;

  void AddWish(int axis, LayoutWish& wish) override;
  void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) override;
  Rect DrawnArea(const Rect& rect) const override;
  void OnCreated() override;

 protected:
  // The colour that is part of the layout; the rest is given when it is drawn.
  virtual Color LayoutColor() const { return Color::White; }
  // The runs refer to the text, or to what the label keeps.
  virtual std::vector<TextRun> MakeRuns(float size) const;
  void MarkChanged();
  void DrawText(QuadBatch& batch, const Rect& rect, const TextLayout& layout, const Color& tone) const;

 private:
  TextLayout Arrange(float width, float size) const;

  std::string _text;
  LabelStyle _style;
  mutable TextLayout _layout;
  mutable Vector2 _layoutSize{-1, -1};
  mutable Color _layoutColor;
};

// Reads tags: <b> <i> <s> <u> <br> <size=18> <color=#RRGGBB> <color=#RRGGBBAA>, each
// until its closing tag. Everything else appears as typed. Text from players has
// to pass through `EscapeMarkup` first.
class RichLabel final : public Label {
 public:
  void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) override;

 protected:
  // Tags replace the label's colour.
  Color LayoutColor() const override { return color; }
  std::vector<TextRun> MakeRuns(float size) const override;

 private:
  mutable std::vector<std::string> _pieces;
};

}  // namespace Engine
