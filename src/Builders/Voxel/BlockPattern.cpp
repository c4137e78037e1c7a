#include "Builders/Voxel/BlockPattern.h"

#include "Engine/Rendering/Texture.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

constexpr int Cell = 32;  // pixels

}  // namespace

std::shared_ptr<Engine::Texture> PaintBlocks(BlockPattern pattern) {
  auto texture = std::make_shared<Engine::Texture>(2 * Cell, 8 * Cell);
  texture->wrap = Engine::TextureWrap::Repeat;
  for (int y = 0; y < texture->Height(); ++y) {
    // Rows of cells share what lies on their border: neighbours in the texture need
    // not be neighbours in the level.
    const float height = float(y / Cell % 2) + float(y % Cell) / float(Cell - 1);
    for (int x = 0; x < texture->Width(); ++x) {
      const Engine::Vector2 point((float(x) + 0.5f) / Cell, height);
      const Engine::Color color = pattern(BlockFace(y / Cell / 2), point + Engine::Vector2::One / 2);
      texture->SetPixel(x, y, color.ToColor32());
    }
  }
  texture->Apply();
  return texture;
}

Engine::Vector2 PatternPlace(BlockFace face, Engine::Vector2 point) {
  const float height = (point.y * (Cell - 1) + 0.5f) / Cell;
  return {point.x * PatternStep.x, (float(face) * 2 + height) * PatternStep.y};
}

}  // namespace Kelbo::VoxelLevelEditor
