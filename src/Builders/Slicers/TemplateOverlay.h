#pragma once

#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Vector3.h"

namespace Kelbo::TopDownLevelEditor {
class ArrayGrid;
}
namespace Kelbo::VoxelLevelEditor {
class ArrayGrid;
}

namespace Kelbo::Slicers {

// What shows the cells of a template and their dual codes.
struct TemplateOverlay {
  struct Line {
    Engine::Vector3 from, to;
    Engine::Color color;
  };
  std::vector<Line> lines;
  std::vector<Engine::Vector3> dots;  // in the middle of what is filled
};

struct OverlayLayers {
  bool primalGrid = true, dualGrid = true, outline = true;
};

TemplateOverlay DrawTemplate(const VoxelLevelEditor::ArrayGrid& primalGrid, OverlayLayers layers = {});
// Lies on the ground.
TemplateOverlay DrawTemplate(const TopDownLevelEditor::ArrayGrid& primalGrid, OverlayLayers layers = {});

}  // namespace Kelbo::Slicers
