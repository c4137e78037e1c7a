#pragma once

#include <memory>
#include <string>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Mesh;
}

namespace Kelbo {

// The generated meshes of shapes, by the shapes' GUIDs and sizes. Whoever shows a mesh keeps it
// when the cache lets go of it.
class MeshCache : public StatefulObject {
 public:
  int maxCount = 1000;

  // Null if there is none.
  std::shared_ptr<Engine::Mesh> GetData(std::string_view key) const {
    const auto* mesh = _cache.Find(key);
    return mesh ? *mesh : nullptr;
  }
  // Drops the one that came first when there are too many.
  void CacheData(const std::string& key, std::shared_ptr<Engine::Mesh> mesh) {
    _cache.Set(key, std::move(mesh));
    if (int(_cache.Size()) > maxCount) InvalidateData(std::string(_cache.begin()->first));
  }
  void InvalidateData(const std::string& key) { _cache.Erase(key); }
  void Clear() { _cache.Clear(); }

 private:
  Engine::OrderedMap<std::string, std::shared_ptr<Engine::Mesh>> _cache;
};

}  // namespace Kelbo
