#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

// The pictures that were shown last, by what they picture. It owns them: one that
// has to go is destroyed, also while somebody still shows it.
class ThumbnailCache : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ThumbnailCache>& f);
  int maxCount = 100;

  int Count() const { return int(_textures.Size()); }
  std::vector<std::shared_ptr<Engine::Texture>> Textures() const;
  // Null where there is none.
  std::shared_ptr<Engine::Texture> TryGetThumbnail(const std::string& assetId) const;
  // The one that came first makes room. A new picture keeps the place of the old one.
  void CacheThumbnail(const std::string& assetId, std::shared_ptr<Engine::Texture> texture);
  void Clear();

 private:
  Engine::OrderedMap<std::string, std::shared_ptr<Engine::Texture>> _textures;
};

}  // namespace Kelbo
