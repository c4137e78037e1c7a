#pragma once

#include <memory>

#include "Builders/Voxel/PieceMaker.h"
#include "Engine/Math/Color.h"

namespace Engine {
class Texture;
}

namespace Kelbo::VoxelLevelEditor {

// What a face looks like at a point in cells. It must repeat after two.
using BlockPattern = Engine::Color (*)(BlockFace face, Engine::Vector2 point);

// Holds two by two cells of each face. A tile reaches from the middle of one cell
// to that of the next, as pieces do.
std::shared_ptr<Engine::Texture> PaintBlocks(BlockPattern pattern);
// From tile to tile.
constexpr float BlockTextureStep = 0.25f;

}  // namespace Kelbo::VoxelLevelEditor
