#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Core/Ref.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class Instance;

// The layers of a game's scene, and which of them rays hit.
namespace LayerData {

enum class InstanceLayer { Normal, Blockout, Outline, Player, UI };
enum class RaycastMask { Normal, Instance, Terrain, Obstacles };

enum Layer {
  Default = 0,
  UI = 5,
  Instances = 8,
  Blockout = 9,
  Outline = 10,
  Player = 11,
  Terrain = 12,
  Walls = 13  // at the edge of levels: solid, but no ray hits them
};
constexpr uint32_t MaskOf(int layer) { return 1u << layer; }

int GetLayer(InstanceLayer layer);
uint32_t GetMask(RaycastMask mask);
// With all that is below it.
void SetLayer(Engine::SceneObject& object, InstanceLayer layer);
void SetLayer(const std::vector<Engine::Ref<Instance>>& instances, InstanceLayer layer);

}  // namespace LayerData

}  // namespace Kelbo
