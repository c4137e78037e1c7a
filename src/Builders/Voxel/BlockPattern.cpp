#include "Builders/Voxel/BlockPattern.h"

#include "Engine/Rendering/Texture.h"

namespace Kelbo::VoxelLevelEditor {

std::shared_ptr<Engine::Texture> PaintBlocks(BlockPattern pattern) {
  constexpr int Tile = 32, Quarter = 2 * Tile;
  // Neighbouring tiles share what lies on their border.
  const auto pointOf = [](int pixel) {
    return float(pixel / Tile) + float(pixel % Tile) / float(Tile - 1) + 0.5f;
  };
  auto texture = std::make_shared<Engine::Texture>(2 * Quarter, 2 * Quarter);
  for (int y = 0; y < 2 * Quarter; ++y)
    for (int x = 0; x < 2 * Quarter; ++x) {
      const auto face = BlockFace(x / Quarter + y / Quarter * 2);
      texture->SetPixel(x, y, pattern(face, {pointOf(x % Quarter), pointOf(y % Quarter)}).ToColor32());
    }
  texture->Apply();
  return texture;
}

}  // namespace Kelbo::VoxelLevelEditor
