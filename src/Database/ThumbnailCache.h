#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/IDataProvider.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

// The pictures that were shown last, by what they picture. One that has to go is kept by
// whoever still shows it.
class ThumbnailCache : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ThumbnailCache>& f);
  int maxCount = 100;

  // Copies of a game keep the GUIDs of their worlds and things, but may look different.
  static std::string KeyOf(ThumbnailType type, const std::string& gameGuid, const std::string& assetGuid);

  int Count() const { return int(_textures.Size()); }
  std::vector<std::shared_ptr<Engine::Texture>> Textures() const;
  // Null where there is none.
  std::shared_ptr<Engine::Texture> TryGetThumbnail(const std::string& assetId) const;
  // The one that came first makes room. A new picture keeps the place of the old one.
  void CacheThumbnail(const std::string& assetId, std::shared_ptr<Engine::Texture> texture);
  // Drops one that was there before this time, and says whether there was one: somebody may have
  // taken another one since.
  bool ForgetOlder(const std::string& assetId, Engine::DateTime time);
  void Clear();

 private:
  struct Picture {
    std::shared_ptr<Engine::Texture> texture;
    Engine::DateTime time;
  };
  Engine::OrderedMap<std::string, Picture> _textures;
};

}  // namespace Kelbo
