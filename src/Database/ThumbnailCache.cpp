#include "Database/ThumbnailCache.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {

void ThumbnailCache::Describe(Engine::Fields<ThumbnailCache>& f) {
  f.Field("maxCount", &ThumbnailCache::maxCount);
}

std::vector<std::shared_ptr<Engine::Texture>> ThumbnailCache::Textures() const {
  std::vector<std::shared_ptr<Engine::Texture>> all;
  for (const auto& [id, texture] : _textures) all.push_back(texture);
  return all;
}

std::shared_ptr<Engine::Texture> ThumbnailCache::TryGetThumbnail(const std::string& assetId) const {
  const auto* found = _textures.Find(assetId);
  return found ? *found : nullptr;
}

void ThumbnailCache::CacheThumbnail(const std::string& assetId, std::shared_ptr<Engine::Texture> texture) {
  if (!_textures.Contains(assetId) && Count() >= maxCount && Count() > 0) {
    const auto [oldest, old] = *_textures.begin();
    old->Destroy();
    _textures.Erase(oldest);
  }
  _textures.Set(assetId, std::move(texture));
}

void ThumbnailCache::Clear() {
  for (const auto& [id, texture] : _textures) texture->Destroy();
  _textures.Clear();
}

}  // namespace Kelbo
