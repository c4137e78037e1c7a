#include "Runtime/LayerData.h"

#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"

namespace Kelbo::LayerData {

int GetLayer(InstanceLayer layer) {
  switch (layer) {
    case InstanceLayer::Blockout:
      return Blockout;
    case InstanceLayer::Outline:
      return Outline;
    case InstanceLayer::Player:
      return Player;
    case InstanceLayer::UI:
      return UI;
    default:
      return Instances;
  }
}

uint32_t GetMask(RaycastMask mask) {
  constexpr uint32_t instances = MaskOf(Instances) | MaskOf(Blockout) | MaskOf(Outline) | MaskOf(Player);
  switch (mask) {
    case RaycastMask::Instance:
      return instances;
    case RaycastMask::Terrain:
      return MaskOf(Terrain);
    case RaycastMask::Obstacles:
      return MaskOf(Terrain) | MaskOf(Walls) | MaskOf(Instances);
    default:
      return instances | MaskOf(Terrain);
  }
}

void SetLayer(Engine::SceneObject& object, InstanceLayer layer) { object.SetLayer(GetLayer(layer)); }

void SetLayer(const std::vector<Engine::Ref<Instance>>& instances, InstanceLayer layer) {
  for (const auto& instance : instances)
    if (instance) SetLayer(instance->Object(), layer);
}

}  // namespace Kelbo::LayerData
