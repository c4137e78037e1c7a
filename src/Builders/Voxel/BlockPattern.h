#pragma once

#include <memory>

#include "Builders/Voxel/Pieces.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector2.h"

namespace Engine {
class Texture;
}

namespace Kelbo::VoxelLevelEditor {

// What a face looks like at a point in cells. It must repeat after two.
using BlockPattern = Engine::Color (*)(BlockFace face, Engine::Vector2 point);

// Holds the faces one above the other, each two by two cells large. It goes on to
// the right without end.
std::shared_ptr<Engine::Texture> PaintBlocks(BlockPattern pattern);

// Where a point of a dual cell lies on the texture, for cells with even numbers.
Engine::Vector2 PatternPlace(BlockFace face, Engine::Vector2 point);
// To the next cell; upwards it is two steps and then back again.
constexpr Engine::Vector2 PatternStep{1 / 2.0f, 1 / 8.0f};

}  // namespace Kelbo::VoxelLevelEditor
