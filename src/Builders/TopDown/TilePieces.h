#pragma once

#include <vector>

#include "Builders/TopDown/PieceSet.h"

namespace Kelbo {
struct ToyShape;
}

namespace Kelbo::TopDownLevelEditor {

// What all tiles of a set are shaped like: ground with round corners. Its parts have
// materials of their own, in the order of `TilePart`.
struct TileShape {
  float top = 0;
  // Of a liquid that stands on it.
  float surface = -100;
  // The slope around a level, instead of ground.
  bool isShore = false;
  // What may stand on a tile, each as likely as nothing at all.
  std::vector<std::vector<ToyShape>> ornaments;

  bool HasSurface() const { return surface > top; }
};

enum class TilePart { Top, Side, Surface, Ornament };

// For all ways in which four cells can be filled.
std::vector<Piece> MakeTilePieces(const TileShape& shape);

}  // namespace Kelbo::TopDownLevelEditor
