#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace Engine {
class Mesh;
}

namespace Kelbo::VoxelLevelEditor {

// What all blocks of a set are shaped like.
struct PieceShape {
  static constexpr float plainBevel = 0.06f;

  // How much the edges are cut off; light runs softly around them.
  float bevel = plainBevel;
  // How far the top lies below the cell's, as a liquid's does.
  float drop = 0;
  // Every cell shows the texture that a player painted, with one picture for each
  // of top, bottom and side. Otherwise it is made like a `BlockPattern`.
  bool isPainted = false;
};

// The meshes for all ways in which eight cells can be filled. They lie between the
// middles of the cells, the lowest of which is their origin.
class Pieces {
 public:
  explicit Pieces(const PieceShape& shape) : _shape(shape) {}

  // Both have a bit for each cell: the set's own ones, and all that it joins without
  // a gap, its own included. Null where nothing shows.
  const Engine::Mesh* Find(uint8_t own, uint8_t joined) const;
  const PieceShape& Shape() const { return _shape; }

 private:
  const PieceShape _shape;
  mutable std::unordered_map<int, std::shared_ptr<Engine::Mesh>> _made;
};

// What a piece's other texture channels tell the level's builder. x: the cells that
// take light from the vertex, a bit for each; y: the axis across which the texture
// lies.
constexpr int ShadingChannel = 1;

// The parts of a block's texture.
enum class BlockFace { Top, Bottom, Side, Rim /* a side that ends at an open top */ };

}  // namespace Kelbo::VoxelLevelEditor
