#pragma once

#include <memory>
#include <vector>

namespace Engine {
class Material;
class Mesh;
class Sprite;
}  // namespace Engine

namespace Kelbo {

// What a piece of a level looks like by itself, for palettes.
std::shared_ptr<Engine::Sprite> TakePhoto(const std::vector<std::shared_ptr<Engine::Mesh>>& meshes,
                                          const std::vector<std::shared_ptr<Engine::Material>>& materials);

}  // namespace Kelbo
