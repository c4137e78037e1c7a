#include "Editor/Bounds.h"

#include <algorithm>

#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceInterfaces.h"
#include "Storage/PropertyState.h"
#include "Storage/RuleBase.h"

namespace Kelbo {

using Engine::Vector3;

namespace {

// A ball whose halves were pulled apart.
std::shared_ptr<Engine::Mesh> MakeCapsule(Vector3 size) {
  auto mesh = Engine::Mesh::Sphere();
  const float shift = std::max(size.y - size.x, 0.0f) / 2;
  for (Vector3& position : mesh->positions) {
    const float side = position.y < 0 ? -1.0f : 1.0f;
    position = position * size.x + Vector3::Up * (side * shift);
  }
  mesh->Apply();
  return mesh;
}

}  // namespace

// ---- BoundsRenderer

Vector3 BoundsRenderer::GetSize(DynamicBounds type, Vector3 boundsSize, Vector3 scale) {
  const float diameter = boundsSize.x * 2;
  if (type == DynamicBounds::SphereOverride) return Vector3::One * (diameter * scale.x);
  if (type == DynamicBounds::CapsuleOverride)
    boundsSize = {diameter, std::max(boundsSize.y, diameter), diameter};
  return Vector3::Scale(boundsSize, scale);
}

void BoundsRenderer::Clear() { container->DestroyChildren(); }

void BoundsRenderer::RenderBounds(const IBoundsProvider& provider, const Instance& instance) {
  Clear();
  const DynamicBounds type = provider.BoundsType();
  const Engine::Transform* skin = provider.SkinTransform();
  const bool hasShape = type == DynamicBounds::BoxOverride || type == DynamicBounds::SphereOverride ||
                        type == DynamicBounds::CapsuleOverride;
  if (!skin || !hasShape) return;
  Engine::SceneObject& place = container->AddChild(instance.Name());
  place.transform.SetPose(instance.GetTransform().Position(), instance.GetTransform().Rotation());
  place.transform.SetLocalScale(instance.GetTransform().LocalScale());

  Engine::SceneObject& shape = place.AddChild("Shape");
  shape.transform.SetPose(skin->Position(), skin->Rotation());
  auto& renderer = shape.AddComponent<Engine::MeshRenderer>();
  renderer.castsShadow = false;
  renderer.materials = {material};
  const Vector3 size = GetSize(type, provider.BoundsSize(), skin->LocalScale());
  if (type == DynamicBounds::CapsuleOverride) {
    renderer.mesh = MakeCapsule(size);
  } else {
    renderer.mesh = type == DynamicBounds::SphereOverride ? Engine::Mesh::Sphere() : Engine::Mesh::Box();
    shape.transform.SetLocalScale(size);
  }
}

// ---- BoundsSelectionListener

BoundsSelectionListener::BoundsSelectionListener()
    : _selectedInstance(Engine::App::Current().assets.Get<SelectedInstanceData>()) {}

const IBoundsProvider* BoundsSelectionListener::GetBoundsProvider(const Instance* instance) {
  return instance ? instance->GetProperty<IBoundsProvider>() : nullptr;
}

void BoundsSelectionListener::Show() {
  Clear();
  const auto rule = std::dynamic_pointer_cast<PropertyRule>(_selectedInstance->SelectedRule());
  if (!rule || std::ranges::find(allowedRules, rule->State()->GetProperty()) == allowedRules.end()) return;
  const Instance* instance = _selectedInstance->GetInstance();
  if (const IBoundsProvider* provider = GetBoundsProvider(instance))
    boundsRenderer->RenderBounds(*provider, *instance);
}

}  // namespace Kelbo
