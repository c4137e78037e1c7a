#include "Engine/Rendering/MeshRenderer.h"

#include "Engine/Core/Errors.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

Material& MeshRenderer::OwnMaterial(int slot) {
  auto& shown = materials.at(slot);
  if (!shown) throw MissingObjectError("The renderer has no material to copy.");
  _own.resize(materials.size());
  if (_own[slot] != shown) shown = _own[slot] = shown->Copy();
  return *shown;
}

Bounds MeshRenderer::WorldBounds() const {
  const Transform& transform = GetTransform();
  if (!mesh) return {transform.Position(), Vector3::Zero};
  const uint32_t pose = transform.Version();
  const Bounds& local = mesh->GetBounds();
  if (pose == _seenPose && local == _seenBounds) return _worldBounds;
  _seenPose = pose;
  _seenBounds = local;
  return _worldBounds = TransformBounds(local, transform.LocalToWorld());
}

}  // namespace Engine
