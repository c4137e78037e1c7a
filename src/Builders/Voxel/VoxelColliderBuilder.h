#pragma once

#include <unordered_map>
#include <vector>

#include "Builders/Voxel/Chunks.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Foundation/CellUtils.h"
#include "Storage/Grids.h"

namespace Engine {
class BoxCollider;
}

namespace Kelbo::VoxelLevelEditor {

// Covers the cells of a grid with few boxes on its object. Types that are not
// solid get triggers.
class VoxelColliderBuilder : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Vector3 colliderOffset;

  // By cell type. Types that it does not know are not solid.
  void SetSolidityData(std::vector<bool> solidityByType) { _solidityByType = std::move(solidityByType); }
  bool IsSolid(int type) const {
    return type >= 0 && size_t(type) < _solidityByType.size() && _solidityByType[size_t(type)];
  }

  // All chunks, or those wanted. Boxes that stay the same keep their colliders, so
  // that what touches them goes on doing so.
  void Rebuild(const IGrid3& grid, const ChunkIds* wanted = nullptr);
  void Clear();

 private:
  struct Box {
    Vector3Int min, size;
    bool isSolid;
    bool operator==(const Box&) const = default;
    struct Hash {
      size_t operator()(const Box& box) const {
        return std::hash<Vector3Int>()(box.min) * 31 + std::hash<Vector3Int>()(box.size) + box.isSolid;
      }
    };
  };
  using Colliders = std::unordered_map<Box, Engine::Ref<Engine::BoxCollider>, Box::Hash>;

  using Cells = std::vector<Vector3Int>;
  std::vector<Box> FindBoxes(const IGrid3& grid, const Cells& filled) const;
  void RebuildChunk(const IGrid3& grid, Vector3Int id, const Cells& filled);
  Engine::BoxCollider& AddCollider(const Box& box);

  std::unordered_map<Vector3Int, Colliders> _colliders;  // by chunk
  std::vector<bool> _solidityByType;
};

}  // namespace Kelbo::VoxelLevelEditor
