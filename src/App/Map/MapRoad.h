#pragma once

#include <vector>

#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/Layout.h"

namespace Kelbo {

// Stops in the order in which they are passed: to the right, back again, and so on, as
// many beside each other as fit. Neighbours on the road are neighbours on the screen.
class MapRoad final : public Engine::LayoutGroup {
 public:
  float gap = 30;  // beside each other
  float rowGap = 12;
  float sway = 5;  // up and down along a row

  Engine::LayoutWish Measure(const Engine::LayoutNode& node, int axis) const override;
  void Arrange(Engine::LayoutNode& node, int axis) const override;

 private:
  struct Row {
    size_t start = 0, end = 0;
    Engine::Vector2 size;
  };
  std::vector<Row> RowsOf(const Engine::LayoutNode& node) const;
};

// Stones between one stop and the next; under them, names could not be read.
class RoadStones final : public Engine::Graphic {
 public:
  float size = 9, step = 15;

  void Draw(Engine::QuadBatch& batch, const Engine::Rect& rect, const Engine::QuadColors& colors) override;
};

}  // namespace Kelbo
