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

  Bounds WorldBounds() const override;

 private:
  std::vector<std::shared_ptr<Material>> _own;  // by slot
  mutable Bounds _worldBounds;
  mutable uint32_t _seenPose = 0;
  mutable Bounds _seenBounds;
};

}  // namespace Engine
