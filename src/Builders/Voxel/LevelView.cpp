/*
 * Keeps a renderer for each chunk and type, and gives them the meshes that `LevelMesher` builds.
 * An edit rebuilds only the wanted chunks, and renderers whose type is still there are used again.
 */
#include "Builders/Voxel/LevelView.h"

#include <utility>

#include "Builders/Voxel/PieceSet.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LayerData.h"

namespace Kelbo::VoxelLevelEditor {

void LevelView::Clear() {
  for (const auto& [id, renderers] : std::exchange(_renderers, {}))
    for (const auto& [type, renderer] : renderers) renderer->Object().Destroy();
}

void LevelView::Rebuild(const Palette& palette, const IGrid3& grid, const ChunkIds* wanted) {
  const auto chunks = LevelMesher(palette).Build(grid, wanted);
  for (const auto& [id, meshes] : chunks) ShowChunk(id, meshes, palette);
  if (!wanted) return;
  // Wanted chunks that are now empty are missing from the result, so their old renderers are
  // removed here.
  for (const Vector3Int& id : *wanted)
    if (!chunks.Contains(id)) ShowChunk(id, {}, palette);
}

void LevelView::ShowChunk(Vector3Int id, const LevelMesher::TypeMeshes& meshes, const Palette& palette) {
  // What is still in `old` after the loop belongs to types that have gone from the chunk.
  auto old = std::exchange(_renderers[id], {});
  for (const auto& [type, mesh] : meshes) {
    auto& renderer = _renderers[id][type];
    if (const auto* kept = old.Find(type)) {
      renderer = *kept;
      old.Erase(type);
    } else {
      Engine::SceneObject& object = root->AddChild("Type" + std::to_string(type));
      object.SetLayer(LayerData::Terrain);
      renderer = &object.AddComponent<Engine::MeshRenderer>();
    }
    renderer->materials = palette[size_t(type)]->materials;
    renderer->mesh = mesh;
  }
  for (const auto& [type, renderer] : old) renderer->Object().Destroy();
  // The lookup above made an entry even for an empty chunk.
  if (meshes.IsEmpty()) _renderers.erase(id);
}

}  // namespace Kelbo::VoxelLevelEditor
