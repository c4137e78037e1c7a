#pragma once

#include <vector>

#include "Builders/Voxel/PieceSet.h"

namespace Kelbo::VoxelLevelEditor {

// What all blocks of a set are shaped like.
struct PieceShape {
  // How much the edges are cut off; light runs softly around them.
  float bevel = 0.07f;
  // How far the top lies below the cell's, as a liquid's does.
  float drop = 0;
  // Every cell shows the texture that a player painted, with one picture for each
  // of top, bottom and side. Otherwise it is made like a `BlockPattern`.
  bool isPainted = false;

  bool operator==(const PieceShape&) const = default;
};

// The pieces for all 256 ways in which eight cells can be filled. A piece lies
// between their middles, the lowest of which is its origin.
//
// Texture channel `ShadingChannel` tells the level's builder about each vertex: x
// has a bit for each of the eight cells that can take the light from it, y is the
// axis across which the texture lies.
std::vector<Piece> CreatePieces(const PieceShape& shape);

constexpr int ShadingChannel = 1;

// The parts of a block's texture.
enum class BlockFace { Top, Bottom, Side, Rim /* a side that ends at an open top */ };

}  // namespace Kelbo::VoxelLevelEditor
