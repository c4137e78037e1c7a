#include "Editor/Bounds.h"

#include <algorithm>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Builders/Meshing/Model/Resizable.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuleBase.h"

namespace Kelbo {

using Engine::Vector3;

// ---- BoundsRenderer

BoundsRenderer::Measures BoundsRenderer::Measure(DynamicBounds type, Vector3 size, Vector3 scale) {
  const float diameter = size.x * 2;
  if (type == DynamicBounds::SphereOverride) return {Vector3::One * diameter, Vector3::One * scale.x};
  if (type == DynamicBounds::CapsuleOverride) size = {diameter, std::max(size.y, diameter), diameter};
  return {size, scale};
}

void BoundsRenderer::Clear() { container->DestroyChildren(); }

// From the settings: a painting gets its collider only when the game starts.
static Vector3 MiddleOf(const IBoundsProvider& provider) {
  if (const auto* painting = dynamic_cast<const InstanceSkinSprite*>(&provider))
    return painting->overrideBoundsOffset.Value();
  const auto* model = dynamic_cast<const InstancePropertyModel*>(&provider);
  return model ? model->overrideBoundsOffset.Value() : Vector3();
}

void BoundsRenderer::RenderBounds(const IBoundsProvider& provider, const Instance& instance) {
  Clear();
  const DynamicBounds type = provider.BoundsType();
  const Engine::Transform* skin = provider.SkinTransform();
  const auto data = std::ranges::find(boundsData, type, &BoundsData::boundsType);
  if (!skin || data == boundsData.end()) return;
  Engine::SceneObject& place = container->AddChild(instance.Name());
  place.transform.SetPose(instance.GetTransform().Position(), instance.GetTransform().Rotation());
  place.transform.SetLocalScale(instance.GetTransform().LocalScale());
  Engine::SceneObject& shape = data->shape->Instantiate(&place);
  shape.transform.SetPose(skin->TransformPoint(MiddleOf(provider)), skin->Rotation());
  place.SetLayer(container->Layer());
  const auto [size, scale] = Measure(type, provider.BoundsSize(), skin->LocalScale());
  shape.Require<Meshing::Resizable>().SetSize(size, scale, "");
}

// ---- BoundsSelectionListener

const IBoundsProvider* BoundsSelectionListener::GetBoundsProvider(const Instance* instance) {
  return instance ? instance->GetProperty<IBoundsProvider>() : nullptr;
}

void BoundsSelectionListener::Show() {
  Clear();
  const auto ability = std::dynamic_pointer_cast<PropertyRule>(_selectedInstance->SelectedAbility());
  if (!ability ||
      std::ranges::find(allowedAbilities, ability->State()->GetProperty()) == allowedAbilities.end())
    return;
  const Instance* instance = _selectedInstance->GetInstance();
  if (const IBoundsProvider* provider = GetBoundsProvider(instance))
    boundsRenderer->RenderBounds(*provider, *instance);
}

}  // namespace Kelbo
