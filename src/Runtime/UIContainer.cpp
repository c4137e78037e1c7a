#include "Runtime/UIContainer.h"

#include <algorithm>

#include "Behaviours/InstanceSkinUI.h"
#include "Engine/Interface/OpacityGroup.h"

namespace Kelbo {

// ---- UIView

void UIView::SetUIInstanceLayer(Instance& instance, int layerIndex) {
  Engine::SceneObject& layer = *layers.at(size_t(std::clamp(layerIndex, 0, int(layers.size()) - 1)));
  const Engine::Vector3 scale = instance.GetTransform().LocalScale();
  instance.Object().SetParent(&layer);
  instance.GetTransform().SetLocalScale(scale);
  instance.SetDefaultParent(layer);
}

void UIView::ResetView() {
  SetAlpha(1);
  SetRotation(0);
  SetOffset({});
  SetScale(Engine::Vector3::One);
}

Number UIView::Alpha() const { return canvasGroup->alpha; }
void UIView::SetAlpha(Number alpha) { canvasGroup->alpha = alpha; }
Number UIView::Rotation() const { return GetTransform().LocalEuler().z; }
void UIView::SetRotation(Number degrees) {
  const Engine::Vector3 angles = GetTransform().LocalEuler();
  GetTransform().SetLocalEuler({angles.x, angles.y, degrees});
}

// ---- UIContainer

UIView& UIContainer::GetUIView(int index) const {
  return *views.at(size_t(std::clamp(index, 0, int(views.size()) - 1)));
}

void UIContainer::SetUIInstanceLayer(Instance& instance, int viewIndex, int layerIndex) {
  GetUIView(viewIndex).SetUIInstanceLayer(instance, layerIndex);
}

void UIContainer::RegisterInstance(InstanceSkinUI& skin, int viewIndex) {
  for (auto& [index, skins] : _uiInstancesByViewIndex)
    std::erase_if(skins, [&](const auto& each) { return !each || each == &skin; });
  _uiInstancesByViewIndex[viewIndex].emplace_back(&skin);
  skin.SetIsInActiveGroup(IsViewEnabled(viewIndex));
}

void UIContainer::ResetView() {
  SetCurrentView(0);
  for (const auto& view : views) view->ResetView();
}

void UIContainer::SetCurrentView(int viewIndex) {
  _currentViewIndices = {viewIndex};
  UpdateInstancesEnabled();
}

void UIContainer::SetViewEnabled(int viewIndex, bool enabled) {
  if (enabled)
    _currentViewIndices.insert(viewIndex);
  else
    _currentViewIndices.erase(viewIndex);
  UpdateInstancesEnabled();
}

void UIContainer::UpdateInstancesEnabled() {
  for (const auto& [index, skins] : _uiInstancesByViewIndex)
    for (const auto& skin : skins)
      if (skin) skin->SetIsInActiveGroup(IsViewEnabled(index));
}

}  // namespace Kelbo
