#pragma once

#include <unordered_map>

#include "Builders/Voxel/LevelMesher.h"
#include "Engine/Core/Ref.h"

namespace Engine {
class MeshRenderer;
class SceneObject;
}  // namespace Engine

namespace Kelbo::VoxelLevelEditor {

// Shows the blocks of a grid below an object.
class LevelView {
 public:
  Engine::Ref<Engine::SceneObject> root;

  // All chunks, or those wanted.
  void Rebuild(const Palette& palette, const IGrid3& grid, const ChunkIds* wanted = nullptr);
  void Clear();

 private:
  void ShowChunk(Vector3Int id, const LevelMesher::TypeMeshes& meshes, const Palette& palette);

  std::unordered_map<Vector3Int, Engine::OrderedMap<int, Engine::Ref<Engine::MeshRenderer>>> _renderers;
};

}  // namespace Kelbo::VoxelLevelEditor
