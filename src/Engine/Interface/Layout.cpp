/*
 * Measures and places the children of layout groups, one axis at a time. `Measure` turns a node's
 * children into a wish for the node, and `Arrange` divides the size the node then got among them.
 * A stack works from its children's wishes, which have to be filled in before; a grid uses its own
 * cell size and their number. A grid's rows follow from its width, so the horizontal axis has to
 * be arranged before the vertical one is measured.
 */
#include "Engine/Interface/Layout.h"

#include <algorithm>
#include <cmath>

#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"

namespace Engine {
namespace {

// The part of the free room that goes in front.
float ShareOf(Align align) { return align == Align::Start ? 0 : align == Align::Center ? 0.5f : 1; }

}  // namespace

void LayoutElement::SetIgnored(bool ignored) {
  if (ignored == _ignored) return;
  _ignored = ignored;
  // Marks the parent, since the siblings move when this one joins or leaves the group.
  InterfaceSystem::MarkLayoutAround(Object());
}
void LayoutElement::OnEnabled() { InterfaceSystem::MarkLayoutAround(Object()); }
void LayoutElement::OnDisabled() { InterfaceSystem::MarkLayoutAround(Object()); }

void SizeFitter::OnEnabled() { InterfaceSystem::MarkLayout(Object()); }

void LayoutGroup::OnCreated() {
  RectTransform::GetOrAdd(Object()).onResized.Add(*this, [this] { MarkChanged(); });
}

void LayoutGroup::MarkChanged() { InterfaceSystem::MarkLayout(Object()); }

// Adds up along the stack and takes the largest across it. Children of 40 and 60 with a spacing of
// 12 and a padding of 16 on each side prefer 144 along, and 60 + 32 = 92 across if those are their
// sizes there.
LayoutWish StackLayout::Measure(const LayoutNode& node, int axis) const {
  LayoutWish sum;
  for (const LayoutNode& child : node.children) {
    const LayoutWish& wish = child.wishes[axis];
    if (axis == _direction) {
      sum.min += wish.min;
      sum.preferred += wish.preferred;
      sum.flexible += wish.flexible;
    } else {
      sum.min = std::max(sum.min, wish.min);
      sum.preferred = std::max(sum.preferred, wish.preferred);
      sum.flexible = std::max(sum.flexible, wish.flexible);
    }
  }
  float around = padding.Sum(axis);
  // The test for children also keeps the unsigned `size() - 1` from wrapping around.
  if (axis == _direction && !node.children.empty()) around += spacing * float(node.children.size() - 1);
  sum.min += around;
  sum.preferred += around;
  return sum;
}

void StackLayout::Arrange(LayoutNode& node, int axis) const {
  float inner = node.rect->Size()[axis] - padding.Sum(axis);
  float start = padding.Start(axis);
  if (axis != _direction) {
    for (LayoutNode& child : node.children) {
      const LayoutWish& wish = child.wishes[axis];
      // A fixed child ignores `stretches`, but a flexible wish still makes it fill the room.
      bool isStretched = stretches && !wish.isFixed;
      float size = isStretched || wish.flexible > 0 ? inner : std::min(inner, wish.preferred);
      // The least size wins over the room, so such a child may stick out.
      size = std::max(size, wish.min);
      child.rect->SetInset(axis, start + (inner - size) * ShareOf(crossAlign), size);
    }
    return;
  }

  LayoutWish sum;
  for (const LayoutNode& child : node.children) {
    sum.min += child.wishes[axis].min;
    sum.preferred += child.wishes[axis].preferred;
    sum.flexible += child.wishes[axis].flexible;
  }
  if (!node.children.empty()) inner -= spacing * float(node.children.size() - 1);
  float rest = std::max(inner - sum.preferred, 0.0f);
  // Where the room is short, all give way alike, down to their least size.
  float room = InverseLerp(sum.min, sum.preferred, inner);
  // With sums of 40 and 100 and an inner room of 70, `room` is 0.5, and a child of 10 to 50 gets
  // 30. Setting 1 here also covers equal sums, which leave no range to measure in.
  if (sum.preferred <= inner) room = 1;
  if (sum.flexible == 0) start += rest * ShareOf(align);
  for (LayoutNode& child : node.children) {
    const LayoutWish& wish = child.wishes[axis];
    float size = Lerp(wish.min, wish.preferred, room);
    // Flexible values of 1 and 3 share a rest of 100 as 25 and 75. A sum below 1 leaves some over:
    // a lone 0.5 takes 50.
    if (wish.flexible > 0) size += rest * wish.flexible / std::max(sum.flexible, 1.0f);
    child.rect->SetInset(axis, start, size);
    start += size + spacing;
  }
}

int GridLayout::ColumnsIn(float width, size_t count) const {
  if (columns > 0) return columns;
  // A row has one gap less than it has cells, so one spacing is added to the width. An inner width
  // of 300 with cells of 90 and gaps of 12 gives 312 / 102, so 3 columns. The small extra absorbs
  // rounding.
  int fitting =
      FloorToInt((width - padding.Sum(0) + spacing.x + 0.01f) / std::max(cellSize.x + spacing.x, 0.01f));
  return Clamp(fitting, 1, std::max(int(count), 1));
}

LayoutWish GridLayout::Measure(const LayoutNode& node, int axis) const {
  int count = int(node.children.size());
  int across = axis == 0 && columns == 0 ? count : ColumnsIn(node.rect->Width(), node.children.size());
  // Rows are rounded up: 7 children in 3 columns need (7 + 2) / 3 = 3.
  int cells = axis == 0 ? std::min(across, count) : (count + across - 1) / std::max(across, 1);
  LayoutWish wish;
  wish.preferred =
      padding.Sum(axis) + float(cells) * cellSize[axis] + float(std::max(cells - 1, 0)) * spacing[axis];
  // With free columns the grid can shrink to a single column; otherwise it doesn't go below what
  // it prefers.
  wish.min = axis == 0 && columns == 0 ? padding.Sum(0) + (count ? cellSize.x : 0) : wish.preferred;
  return wish;
}

void GridLayout::Arrange(LayoutNode& node, int axis) const {
  int across = ColumnsIn(node.rect->Width(), node.children.size());
  float inner = node.rect->Width() - padding.Sum(0) - spacing.x * float(across - 1);
  float cell = cellSize[axis];
  float start = padding.Start(axis);
  if (axis == 0 && stretches) cell = std::max(inner / float(across), 0.0f);
  if (axis == 0) start += std::max(inner - cell * float(across), 0.0f) * ShareOf(align);
  const int count = int(node.children.size()), inLast = count % across;
  for (int i = 0; i < count; ++i) {
    float place = float(axis == 0 ? i % across : i / across);
    // Shifts an incomplete last row: with 7 children in 3 columns, centred, the last one moves by
    // (3 - 1) * 0.5 = 1 cell into the middle. A full last row has an `inLast` of 0 and stays.
    if (axis == 0 && i >= count - inLast) place += float(across - inLast) * ShareOf(align);
    node.children[size_t(i)].rect->SetInset(axis, start + place * (cell + spacing[axis]), cell);
  }
}

}  // namespace Engine
