/*
 * Gives the colour of a block's face at a point, one function for each look. They share one
 * signature, so the table of default blocks can hold them as plain values and hand them to the
 * painter of textures. Which function a block holds also matters, as Lava and Water are compared
 * by it when materials are made.
 */
#pragma once

#include "Builders/Voxel/BlockPattern.h"

// The looks of the blocks that come with the app; each is a `BlockPattern`.
namespace Kelbo::VoxelLevelEditor::BlockPatterns {

using Engine::Color;
using Engine::Vector2;

Color Grass(BlockFace face, Vector2 point);
Color Soil(BlockFace face, Vector2 point);
Color Sand(BlockFace face, Vector2 point);
Color Snow(BlockFace face, Vector2 point);
Color Rock(BlockFace face, Vector2 point);
Color DarkRock(BlockFace face, Vector2 point);
Color Path(BlockFace face, Vector2 point);
Color Brick(BlockFace face, Vector2 point);
Color Planks(BlockFace face, Vector2 point);
Color Log(BlockFace face, Vector2 point);
Color Leaves(BlockFace face, Vector2 point);
Color Tiles(BlockFace face, Vector2 point);
Color Candy(BlockFace face, Vector2 point);
Color Metal(BlockFace face, Vector2 point);
Color Gold(BlockFace face, Vector2 point);
Color Cloud(BlockFace face, Vector2 point);
Color Ice(BlockFace face, Vector2 point);
Color Water(BlockFace face, Vector2 point);
Color Lava(BlockFace face, Vector2 point);

}  // namespace Kelbo::VoxelLevelEditor::BlockPatterns
