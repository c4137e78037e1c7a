#include "App/Map/MapRoad.h"

#include <algorithm>

#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

using Engine::Vector2;

std::vector<MapRoad::Row> MapRoad::RowsOf(const Engine::LayoutNode& node) const {
  const float room = node.rect->Width() - padding.Sum(0) + 0.01f;
  std::vector<Row> rows;
  for (size_t i = 0; i < node.children.size(); ++i) {
    const auto& wishes = node.children[i].wishes;
    const float width = wishes[0].preferred;
    if (rows.empty() || rows.back().size.x + gap + width > room) rows.push_back({i, i, {-gap, 0}});
    Row& row = rows.back();
    row.end = i + 1;
    row.size.x += gap + width;
    row.size.y = std::max(row.size.y, wishes[1].preferred + 2 * sway);
  }
  return rows;
}

Engine::LayoutWish MapRoad::Measure(const Engine::LayoutNode& node, int axis) const {
  Engine::LayoutWish wish;
  if (axis == 0) {
    for (const auto& child : node.children) {
      wish.min = std::max(wish.min, child.wishes[0].preferred);
      wish.preferred += child.wishes[0].preferred + gap;
    }
  } else {
    for (const Row& row : RowsOf(node)) wish.preferred += row.size.y + rowGap;
    wish.min = wish.preferred = std::max(wish.preferred - rowGap, 0.0f);
  }
  wish.min += padding.Sum(axis);
  wish.preferred += padding.Sum(axis);
  return wish;
}

void MapRoad::Arrange(Engine::LayoutNode& node, int axis) const {
  const std::vector<Row> rows = RowsOf(node);
  float top = padding.Start(1);
  for (size_t r = 0; r < rows.size(); ++r) {
    const Row& row = rows[r];
    float left = padding.Start(0) + (node.rect->Width() - padding.Sum(0) - row.size.x) / 2;
    for (size_t place = row.start; place < row.end; ++place) {
      // Every other row leads back.
      const size_t i = r % 2 == 0 ? place : row.start + row.end - 1 - place;
      const float size = node.children[i].wishes[axis].preferred;
      const float lift = i % 2 == 0 ? sway : -sway;
      node.children[i].rect->SetInset(axis, axis == 0 ? left : top + (row.size.y - size) / 2 + lift, size);
      left += node.children[i].wishes[0].preferred + gap;
    }
    top += row.size.y + rowGap;
  }
}

static Vector2 MiddleOf(const Engine::RectTransform& stop) {
  return stop.GetTransform().LocalPosition().XY() + stop.GetRect().Center();
}

// How much of a way from its middle lies within a stop.
static float ShareWithin(const Engine::RectTransform& stop, const Vector2& way) {
  const Vector2 half = stop.Size() / 2;
  return std::min(half.x / std::max(std::abs(way.x), 1.0f), half.y / std::max(std::abs(way.y), 1.0f));
}

void RoadStones::Draw(Engine::QuadBatch& batch, const Engine::Rect&, const Engine::QuadColors& colors) {
  const Engine::RectTransform* last = nullptr;
  for (const Engine::SceneObject* stop : Object().Children()) {
    const auto* next = Engine::RectTransform::Of(*stop);
    if (!next || !stop->IsActive()) continue;
    if (last) {
      const Vector2 way = MiddleOf(*next) - MiddleOf(*last);
      const float start = ShareWithin(*last, way), share = 1 - ShareWithin(*next, way) - start;
      const int stones = std::max(int(share * way.Length() / step), 1);
      for (int i = 0; i < stones; ++i) {
        const Vector2 place = MiddleOf(*last) + way * (start + share * (float(i) + 0.5f) / float(stones));
        batch.AddRounded({place.x - size / 2, place.y - size / 2, size, size}, size / 2, colors);
      }
    }
    last = next;
  }
}

}  // namespace Kelbo
