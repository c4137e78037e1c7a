#pragma once

#include <unordered_set>

#include "Foundation/CellUtils.h"

// Levels are made in parts, so that an edit touches only what is near.
namespace Kelbo::VoxelLevelEditor {

using ChunkIds = std::unordered_set<Vector3Int>;

// In dual cells. Most levels lie between the lowest and the highest of one chunk.
constexpr Vector3Int ChunkSize{16, 32, 16}, FirstChunk{-1, -8, -1};

constexpr Vector3Int ChunkOf(Vector3Int dual) {
  constexpr auto divide = [](int a, int b) { return a >= 0 ? a / b : -((b - 1 - a) / b); };
  const Vector3Int place = dual - FirstChunk;
  return {divide(place.x, ChunkSize.x), divide(place.y, ChunkSize.y), divide(place.z, ChunkSize.z)};
}
// Its first dual cell.
constexpr Vector3Int StartOf(Vector3Int chunk) {
  return {chunk.x * ChunkSize.x + FirstChunk.x, chunk.y * ChunkSize.y + FirstChunk.y,
          chunk.z * ChunkSize.z + FirstChunk.z};
}

// The one to which a cell itself belongs.
constexpr Vector3Int ChunkOfCell(Vector3Int cell) { return ChunkOf(cell - Vector3Int::One); }
// All that change with it.
ChunkIds ChunksAround(Vector3Int cell);
// A few chunks ask for each of their places; for more it is quicker to go through the level's cells.
inline bool AreFew(const ChunkIds* wanted) { return wanted && wanted->size() <= 8; }

}  // namespace Kelbo::VoxelLevelEditor
