#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Vector3.h"

namespace Engine {
class Material;
class Mesh;
class Sprite;
}  // namespace Engine

namespace Kelbo {

struct PhotoOptions {
  Engine::Vector3 direction{-1, -0.9f, 1};  // from the viewer
  int size = 128;
};

// What a piece of a level looks like by itself, for palettes.
std::shared_ptr<Engine::Sprite> TakePhoto(const std::vector<std::shared_ptr<Engine::Mesh>>& meshes,
                                          const std::vector<std::shared_ptr<Engine::Material>>& materials,
                                          const PhotoOptions& options = {});

}  // namespace Kelbo
