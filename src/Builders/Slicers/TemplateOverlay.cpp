/*
 * Turns a template's grid into coloured lines and dots, with one template for blocks and tiles
 * alike. For each dual cell it gathers a code from the cells that meet there, and the dual layer
 * and the outline are both drawn from that code. Type 1 counts as filled, and any other as empty.
 */
#include "Builders/Slicers/TemplateOverlay.h"

#include <array>

#include "Builders/Slicers/DualUtils.h"
#include "Builders/TopDown/TileGrids.h"
#include "Builders/Voxel/VoxelGrids.h"

namespace Kelbo::Slicers {
namespace {

using Engine::Color;
using Engine::Vector3;

Vector3 ToWorld(Vector3Int cell) { return Vector3(cell); }
Vector3 ToWorld(Vector2Int cell) { return Vector3(CombineY(cell, 0)); }

// One colour for each axis of an edge; tiles have none.
template <class Cell>
constexpr float GreenOf(int axis) {
  constexpr std::array greens{0.0f, 0.4f, 1.0f};
  return DualUtils::CornerCount<Cell> == 8 ? greens[size_t(axis)] : 0;
}

// By the corners of a face: whether it lies between what is filled and what is not.
constexpr bool IsOutline(int face, int corners) {
  // Bit `face - 1` tells whether a face of four corners is shown. Face 3, two corners side by
  // side, reads bit 2, which is 0; face 6, two across from each other, reads bit 5, which is 1.
  constexpr int shownFaces = 13803;
  if (corners == 2) return face == 1 || face == 2;
  return face > 0 && face < 15 && (shownFaces >> (face - 1) & 1);
}

template <class Grid, class Cell>
class Drawer {
 public:
  // The grid is kept by reference and must outlive the drawer.
  explicit Drawer(const Grid& grid) : _grid(grid) {}

  TemplateOverlay Draw(OverlayLayers layers) {
    if (layers.primalGrid)
      for (const Cell& cell : _grid.GetCells(1)) {
        AddEdges(cell, [](int, int, int) { return Color::White; });
        _overlay.dots.push_back(ToWorld(cell) + _half);
      }
    for (const Cell& cell : CellRange<Cell>({}, _grid.Size())) {
      const int code = CodeOf(cell);
      // Blocks skip dual cells that are all empty or all filled. Tiles keep them, so their dual
      // grid has no gaps.
      if (Corners == 8 && (code == 0 || code == 255)) continue;
      if (layers.dualGrid) AddDual(cell, code);
      if (layers.outline) AddOutline(cell, code);
    }
    // The overlay is moved out, so a drawer is good for one call.
    return std::move(_overlay);
  }

 private:
  static constexpr int Corners = DualUtils::CornerCount<Cell>;
  static constexpr int Axes = Corners == 8 ? 3 : 2;

  // Of the cells that meet at a corner of this one.
  int CodeOf(Cell cell) const {
    // Corner 0 is the cell one step back on all axes, the last corner is `cell` itself. If (0, 0)
    // is the one filled tile, dual cell (0, 0) gets code 8 and dual cell (1, 0) gets code 4.
    int code = 0;
    for (int corner = 0; corner < Corners; ++corner)
      code |= int(_grid.Get(cell - Cell::One + DualUtils::CornerToVertex<Cell>(corner)) == 1) << corner;
    return code;
  }

  // `colorOf` gets both corners and the axis.
  template <class ColorOf>
  void AddEdges(Cell cell, ColorOf colorOf, Vector3 offset = {}) {
    for (int axis = 0; axis < Axes; ++axis)
      for (int corner = 0; corner < Corners; ++corner) {
        // An edge starts where the bit of its axis is 0, so each is added once: along axis 1,
        // corner 1 leads to corner 3.
        if (corner >> axis & 1) continue;
        const int end = corner | 1 << axis;
        const Color color = colorOf(corner, end, axis);
        if (color.a == 0) continue;
        const Vector3 place = ToWorld(cell) + offset;
        _overlay.lines.push_back({place + ToWorld(DualUtils::CornerToVertex<Cell>(corner)),
                                  place + ToWorld(DualUtils::CornerToVertex<Cell>(end)), color});
      }
  }

  void AddDual(Cell cell, int code) {
    const auto colorOf = [&](int from, int to, int axis) {
      // Red stands for a filled start and blue for a filled end. Alpha 0 makes `AddEdges` leave
      // out block edges between two empty corners.
      const bool isFrom = DualUtils::HasCorner(code, from), isTo = DualUtils::HasCorner(code, to);
      const bool isShown = Corners == 4 || isFrom || isTo;
      return Color(float(isFrom), GreenOf<Cell>(axis), float(isTo), float(isShown));
    };
    // Half a cell back, the corners fall on the middles of the cells they stand for.
    AddEdges(cell, colorOf, -_half);
  }

  void AddOutline(Cell cell, int code) {
    for (int axis = 0; axis < Axes; ++axis)
      for (int side = 0; side < 2; ++side) {
        // The corners on this side are packed into the low bits in rising order: for axis 0 and
        // side 1 of a block, corners 1, 3, 5 and 7 become bits 0 to 3.
        int face = 0, bit = 0;
        for (int corner = 0; corner < Corners; ++corner)
          if ((corner >> axis & 1) == side) face |= int(DualUtils::HasCorner(code, corner)) << bit++;
        if (!IsOutline(face, Corners / 2)) continue;
        // Runs from the middle of the dual cell to that of the face, half a cell back for side 0
        // and forth for side 1. The neighbour across the face adds the other half.
        const Vector3 way = ToWorld(DualUtils::CornerToVertex<Cell>(1 << axis)) * (float(side) - 0.5f);
        _overlay.lines.push_back({ToWorld(cell), ToWorld(cell) + way, Color::White});
      }
  }

  const Grid& _grid;
  const Vector3 _half = ToWorld(Cell::One) * 0.5f;
  TemplateOverlay _overlay;
};

}  // namespace

TemplateOverlay DrawTemplate(const VoxelLevelEditor::ArrayGrid& primalGrid, OverlayLayers layers) {
  return Drawer<VoxelLevelEditor::ArrayGrid, Vector3Int>(primalGrid).Draw(layers);
}
TemplateOverlay DrawTemplate(const TopDownLevelEditor::ArrayGrid& primalGrid, OverlayLayers layers) {
  return Drawer<TopDownLevelEditor::ArrayGrid, Vector2Int>(primalGrid).Draw(layers);
}

}  // namespace Kelbo::Slicers
