/*
 * Tells whether a block type hides, adjoins or carries others, and pictures it by meshing a grid
 * that holds a single block.
 */
#include "Builders/Voxel/PieceSet.h"

#include "Builders/Photo.h"
#include "Builders/Voxel/LevelMesher.h"
#include "Builders/Voxel/Pieces.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo::VoxelLevelEditor {

bool PieceSet::IsOpaque() const { return isSolid && !materials.empty() && !materials[0]->IsTransparent(); }

bool PieceSet::IsPlain() const {
  return IsOpaque() && !hasHoles && pieces && pieces->Shape().bevel == PieceShape::plainBevel;
}

ThumbnailData PieceSet::Icon() const {
  // Taken once and then kept, so later changes to `pieces` or `materials` do not show in it.
  if (!icon && !_photo && pieces) _photo = TakePhoto();
  return ThumbnailData(icon ? icon : _photo);
}

std::shared_ptr<Engine::Sprite> PieceSet::TakePhoto(const PhotoOptions& options) const {
  VoxelGrid grid;
  grid.Set({0, 0, 0}, 1);
  const auto self = std::const_pointer_cast<Engine::Asset>(shared_from_this());
  // A type is a place in this list: an empty set fills place 0, so this one is type 1, as set in
  // the grid and asked of the meshes.
  const Palette palette{std::make_shared<PieceSet>(), std::dynamic_pointer_cast<PieceSet>(self)};
  std::vector<std::shared_ptr<Engine::Mesh>> shown;
  for (const auto& [id, meshes] : LevelMesher(palette).Build(grid)) shown.push_back(meshes.At(1));
  return Kelbo::TakePhoto(shown, materials, options);
}

bool IsLand(int type, const std::vector<std::shared_ptr<PieceSet>>& sets) {
  return type > 0 && size_t(type) < sets.size() && sets[size_t(type)]->isSolid;
}

}  // namespace Kelbo::VoxelLevelEditor
