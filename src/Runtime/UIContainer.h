#pragma once

#include <map>
#include <set>
#include <vector>

#include "Engine/Scene/SceneObject.h"
#include "Storage/Number.h"

namespace Engine {
class OpacityGroup;
}

namespace Kelbo {

class Instance;
class InstanceSkinUI;

// One of the screens that a game can show: its layers hold the interface instances.
class UIView final : public Engine::Component {
 public:
  std::vector<Engine::Ref<Engine::SceneObject>> layers;  // at least one
  Engine::Ref<Engine::OpacityGroup> canvasGroup;
  int viewIndex = 0;

  // Clamped to the layers there are; the size stays.
  void SetUIInstanceLayer(Instance& instance, int layerIndex);
  void ResetView();

  Number Alpha() const;
  void SetAlpha(Number alpha);
  Number Rotation() const;  // degrees
  void SetRotation(Number degrees);
  Engine::Vector3 Offset() const { return GetTransform().LocalPosition(); }
  void SetOffset(Engine::Vector3 offset) { GetTransform().SetLocalPosition(offset); }
  Engine::Vector3 Scale() const { return GetTransform().LocalScale(); }
  void SetScale(Engine::Vector3 scale) { GetTransform().SetLocalScale(scale); }
};

// All screens of a stage, and which of them show. Interface skins look for it
// above their instance, so it stands on the stage's instance root or above it.
class UIContainer final : public Engine::Component {
 public:
  std::vector<Engine::Ref<UIView>> views;  // at least one

  // Clamped to the views there are.
  UIView& GetUIView(int index) const;
  void SetUIInstanceLayer(Instance& instance, int viewIndex, int layerIndex);
  // Each skin belongs to one view.
  void RegisterInstance(InstanceSkinUI& skin, int viewIndex);

  // Only the first view, as it was.
  void ResetView();
  void SetCurrentView(int viewIndex);
  void SetViewEnabled(int viewIndex, bool enabled);
  // For checkpoints. What is there is told by the next `UpdateInstancesEnabled`.
  const std::set<int>& CurrentViews() const { return _currentViewIndices; }
  void SetCurrentViews(std::set<int> indices) { _currentViewIndices = std::move(indices); }
  bool IsViewEnabled(int viewIndex) const { return _currentViewIndices.contains(viewIndex); }
  void UpdateInstancesEnabled();

 private:
  std::set<int> _currentViewIndices{0};
  std::map<int, std::vector<Engine::Ref<InstanceSkinUI>>> _uiInstancesByViewIndex;
};

}  // namespace Kelbo
