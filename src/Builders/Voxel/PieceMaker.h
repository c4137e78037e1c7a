#pragma once

#include <vector>

#include "Builders/Voxel/PieceSet.h"

namespace Kelbo::VoxelLevelEditor {

// What all blocks of a set are shaped like.
struct PieceShape {
  // How much the edges are cut off; light runs softly around them. Sets with more
  // than this are round.
  float bevel = 0.06f;
  // How far the top lies below the cell's, as a liquid's does.
  float drop = 0;
  // Every cell shows the texture that a player painted, with one picture for each
  // of top, bottom and side. Otherwise it is made like a `BlockPattern`.
  bool isPainted = false;

  bool operator==(const PieceShape&) const = default;
};

// The pieces for all 256 ways in which eight cells can be filled. A piece lies
// between their middles, the lowest of which is its origin.
std::vector<Piece> CreatePieces(const PieceShape& shape);

// What a piece's other texture channels tell the level's builder, with a bit for
// each of the eight cells. x: the cells that hide the face if all are filled; y: the
// axis across which its texture lies.
constexpr int HidingChannel = 1;
// x: the cells that take light from the vertex.
constexpr int ShadingChannel = 2;

// The parts of a block's texture.
enum class BlockFace { Top, Bottom, Side, Rim /* a side that ends at an open top */ };

}  // namespace Kelbo::VoxelLevelEditor
