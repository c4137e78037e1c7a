#include "Builders/Voxel/PieceSet.h"

#include "Builders/Voxel/LevelMesher.h"
#include "Builders/Voxel/Pieces.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo::VoxelLevelEditor {

bool PieceSet::IsOpaque() const { return isSolid && !materials.empty() && !materials[0]->IsTransparent(); }

bool PieceSet::IsPlain() const {
  return IsOpaque() && pieces && pieces->Shape().bevel == PieceShape::plainBevel;
}

ThumbnailData PieceSet::Icon() const {
  if (!icon && !_photo && pieces) _photo = TakePhoto();
  return ThumbnailData(icon ? icon : _photo);
}

// Of one block by itself.
std::shared_ptr<Engine::Sprite> PieceSet::TakePhoto() const {
  constexpr int Size = 128;
  VoxelGrid grid;
  grid.Set({0, 0, 0}, 1);
  const auto self = std::const_pointer_cast<Engine::Asset>(shared_from_this());
  const Palette palette{std::make_shared<PieceSet>(), std::dynamic_pointer_cast<PieceSet>(self)};
  Engine::SceneObject& object = Engine::App::Current().scenes.Active().Create("Block");
  for (const auto& [id, meshes] : LevelMesher(palette).Build(grid)) {
    auto& renderer = object.AddComponent<Engine::MeshRenderer>();
    renderer.mesh = meshes.At(1);
    renderer.materials = materials;
  }
  // Only counts where there is no sun yet.
  Engine::SceneObject& lamp = object.AddChild("Light");
  lamp.transform.SetEuler({50, -35, 0});
  lamp.AddComponent<Engine::Light>().castsShadows = false;
  Engine::PreviewRenderer camera;
  camera.direction = {-1, -0.9f, 1};
  auto photo = std::make_shared<Engine::Sprite>(camera.Render(object, Size));
  object.DestroyNow();
  return photo;
}

}  // namespace Kelbo::VoxelLevelEditor
