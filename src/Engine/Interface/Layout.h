#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class LayoutGroup;
class RectTransform;
class SizeFitter;

// How long an element would like to be, along one axis.
struct LayoutWish {
  float min = 0, preferred = 0;
  // Its share of what is left over; 0: none.
  float flexible = 0;
  // Said by hand, so it is not stretched across a row or column.
  bool isFixed = false;
};

// What in an element takes part in layout: texts, pictures, groups.
class LayoutPart {
 public:
  virtual ~LayoutPart() = default;
  // Raises what other parts of the element wish.
  virtual void AddWish(int /*axis*/, LayoutWish&) {}
};

// An element and its layout children, while they are laid out.
struct LayoutNode {
  RectTransform* rect;
  LayoutGroup* group = nullptr;
  SizeFitter* fitter = nullptr;
  std::vector<LayoutNode> children;
  LayoutWish wishes[2];
};

// Says what the element wishes, whatever its parts say. Below 0: not said.
class LayoutElement final : public Component {
 public:
  Vector2 min{-1, -1}, preferred{-1, -1}, flexible{-1, -1};

  // Keeps its place and size; groups leave no room for it.
  bool IsIgnored() const { return _ignored; }
  void SetIgnored(bool ignored);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  bool _ignored = false;
};

// Makes a layout root as large as its contents, on the axes that are on.
class SizeFitter final : public Component {
 public:
  bool horizontal = false, vertical = true;
  void OnEnabled() override;
};

struct Margins {
  float left = 0, bottom = 0, right = 0, top = 0;
  Margins() = default;
  Margins(float all) : Margins(all, all) {}
  Margins(float sides, float ends) : left(sides), bottom(ends), right(sides), top(ends) {}
  Margins(float left, float bottom, float right, float top)
      : left(left), bottom(bottom), right(right), top(top) {}
  float Start(int axis) const { return axis == 0 ? left : top; }
  float Sum(int axis) const { return axis == 0 ? left + right : bottom + top; }
};

enum class Align : uint8_t { Start, Center, End };

// Places its object's active children. What is set later than the frame in which
// the group appeared needs `MarkChanged`.
class LayoutGroup : public Component {
 public:
  Margins padding;

  void MarkChanged();

  virtual LayoutWish Measure(const LayoutNode& node, int axis) const = 0;
  virtual void Arrange(LayoutNode& node, int axis) const = 0;

  void OnCreated() override;
  void OnEnabled() override { MarkChanged(); }
  void OnChildrenChanged() override { MarkChanged(); }
};

// One after the other. Those that wish for it share what is left over.
class StackLayout : public LayoutGroup {
 public:
  float spacing = 0;
  // Of all children together along the stack, and of each one across it.
  Align align = Align::Start, crossAlign = Align::Center;
  // Across the stack, children without a fixed size take all the room.
  bool stretches = true;

  LayoutWish Measure(const LayoutNode& node, int axis) const override;
  void Arrange(LayoutNode& node, int axis) const override;

 protected:
  explicit StackLayout(int direction) : _direction(direction) {}

 private:
  int _direction;
};

// From left to right.
class RowLayout final : public StackLayout {
 public:
  RowLayout() : StackLayout(0) {}
};

// From top to bottom.
class ColumnLayout final : public StackLayout {
 public:
  ColumnLayout() : StackLayout(1) {}
};

// Cells of one size, row after row.
class GridLayout final : public LayoutGroup {
 public:
  Vector2 cellSize{100, 100};
  Vector2 spacing;
  // 0: as many as fit.
  int columns = 0;
  // Of the cells in what is left over of the width.
  Align align = Align::Start;
  // Widens the cells to fill the width.
  bool stretches = false;

  LayoutWish Measure(const LayoutNode& node, int axis) const override;
  void Arrange(LayoutNode& node, int axis) const override;

 private:
  int ColumnsIn(float width, size_t count) const;
};

}  // namespace Engine
