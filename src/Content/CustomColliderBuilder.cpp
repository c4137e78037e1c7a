#include "Content/CustomColliderBuilder.h"

#include <optional>

#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Foundation/SceneObjectUtils.h"
#include "Runtime/InstanceInterfaces.h"

namespace Kelbo::CustomColliderBuilder {

using Engine::Bounds;
using Engine::SceneObject;
using Engine::Vector3;

namespace {

void CreateBoxCollider(SceneObject& object, const Bounds& bounds) {
  auto& box = object.AddComponent<Engine::BoxCollider>();
  box.SetCenter(bounds.center);
  box.SetSize(bounds.Size());
}

// Things that notice no touch have a solid part all the same.
void Remove(SceneObject& object, IColliderProvider* provider) {
  if (provider)
    provider->DestroyCollider(object);
  else if (auto* collider = object.GetComponent<Engine::Collider>())
    collider->Destroy();
}

}  // namespace

bool SetOverrideCollider(SceneObject& object, DynamicBounds bounds, Vector3 size, Vector3 offset,
                         IColliderProvider* provider) {
  if (bounds < DynamicBounds::BoxOverride) return false;
  Remove(object, provider);
  if (bounds == DynamicBounds::BoxOverride) {
    CreateBoxCollider(object, {offset, size});
  } else if (bounds == DynamicBounds::SphereOverride) {
    auto& ball = object.AddComponent<Engine::SphereCollider>();
    ball.SetCenter(offset);
    ball.SetRadius(size.x);
  } else if (bounds == DynamicBounds::CapsuleOverride) {
    auto& capsule = object.AddComponent<Engine::CapsuleCollider>();
    capsule.SetCenter(offset);
    capsule.SetRadius(size.x);
    capsule.SetHeight(size.y);
  }
  return true;
}

void ClearColliders(const Objects& shapes, SceneObject& root, IColliderProvider* provider) {
  for (const auto& shape : shapes) Remove(*shape, provider);
  Remove(root, provider);
}

void ValidateBoxColliderEnvelope(const Objects& shapes, SceneObject& root, IColliderProvider* provider) {
  ClearColliders(shapes, root, provider);
  std::optional<Bounds> bounds;
  for (const auto& shape : shapes) {
    const auto* renderer = shape->GetInChildren<Engine::MeshRenderer>(true);
    if (!renderer) continue;
    if (!bounds) bounds = renderer->WorldBounds();
    bounds->Encapsulate(renderer->WorldBounds());
  }
  if (bounds) CreateBoxCollider(root, ToLocal(*bounds, root.transform));
}

bool ValidateBoxCollider(SceneObject& shape, IColliderProvider* provider) {
  if (shape.GetComponent<Engine::BoxCollider>()) return false;
  const auto* renderer = shape.GetInChildren<Engine::MeshRenderer>(true);
  if (!renderer || !renderer->ShownMesh()) return false;
  Remove(shape, provider);
  CreateBoxCollider(shape, renderer->ShownMesh()->GetBounds());
  return true;
}

}  // namespace Kelbo::CustomColliderBuilder
