#pragma once

#include <memory>
#include <vector>

#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Mesh.h"
#include "Engine/Rendering/Visual.h"

namespace Engine {

// Shows a mesh; material n belongs to sub-mesh n.
class MeshRenderer : public Visual {
 public:
  MeshRenderer() : Visual(Kind::Mesh) {}

  std::shared_ptr<Mesh> mesh;
  // Shared with other renderers.
  std::vector<std::shared_ptr<Material>> materials;
  bool castsShadow = true;

  // A copy of a material that only this renderer uses; made at the first call.
  Material& OwnMaterial(int slot = 0);

  // The geometry as it shows now, in the object's coordinates.
  virtual const Mesh* ShownMesh() const { return mesh.get(); }
  Bounds WorldBounds() const override;

 private:
  std::vector<std::shared_ptr<Material>> _own;  // by slot
  mutable Bounds _worldBounds;
  mutable uint32_t _seenPose = 0;
  mutable Bounds _seenBounds;
};

// Shows a mesh that the bones of a skeleton move.
class SkinnedMeshRenderer : public MeshRenderer {
 public:
  // In the order in which the mesh's weights and bind poses name them.
  std::vector<Ref<SceneObject>> bones;
  Ref<SceneObject> rootBone;

  const Mesh* ShownMesh() const override;

 private:
  uint64_t PoseStamp() const;

  mutable std::unique_ptr<Mesh> _posed;
  mutable uint64_t _posedStamp = 0;
};

}  // namespace Engine
