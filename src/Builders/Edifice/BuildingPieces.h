#pragma once

#include <memory>
#include <vector>

#include "Builders/Edifice/PieceTemplate.h"

// What the pieces of our buildings look like.
namespace Kelbo::EdificeLevelEditor {

enum class BlockKind { Air, Cottage, Castle, Hall };
inline constexpr int blockKindCount = 4;

// What lies at the foot of a block, which also depends on the block below.
enum class Foot { Open, Tiles, Terrace, Hall, CottageStorey, CottageBase, CastleStorey, CastleBase };
inline constexpr int footCount = 8;

using Shape = std::shared_ptr<const PieceTemplate>;
struct Variant {
  Shape shape;  // null: nothing shows
  float weight = 1;
};
using Variants = std::vector<Variant>;

// ---- The middle layer of a block
Variants DrawWalls(BlockKind kind, bool isOnGround);
Shape DrawWallCorner(BlockKind kind, Joints joints);
Variants DrawVolume(BlockKind kind);

// ---- Its foot
Shape DrawFootEdge(Foot foot, bool isJoined);
Shape DrawFootCorner(Foot foot, Joints joints);
// What lies between two blocks, and under the lowest one.
Variants DrawFloor(BlockKind kind, BlockKind below);
Variants DrawGround(BlockKind kind);

}  // namespace Kelbo::EdificeLevelEditor
