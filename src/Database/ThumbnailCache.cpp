#include "Database/ThumbnailCache.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {

void ThumbnailCache::Describe(Engine::Fields<ThumbnailCache>& f) {
  f.Field("maxCount", &ThumbnailCache::maxCount);
}

std::string ThumbnailCache::KeyOf(ThumbnailType type, const std::string& gameGuid,
                                  const std::string& assetGuid) {
  const bool isOfGame = type == ThumbnailType::Room || type == ThumbnailType::Entity;
  return isOfGame ? gameGuid + "/" + assetGuid : assetGuid;
}

std::vector<std::shared_ptr<Engine::Texture>> ThumbnailCache::Textures() const {
  std::vector<std::shared_ptr<Engine::Texture>> all;
  for (const auto& [id, picture] : _textures) all.push_back(picture.texture);
  return all;
}

std::shared_ptr<Engine::Texture> ThumbnailCache::TryGetThumbnail(const std::string& assetId) const {
  const auto* found = _textures.Find(assetId);
  return found ? found->texture : nullptr;
}

void ThumbnailCache::CacheThumbnail(const std::string& assetId, std::shared_ptr<Engine::Texture> texture) {
  if (!_textures.Contains(assetId) && Count() >= maxCount && Count() > 0) {
    // Whoever still shows it keeps it.
    const std::string oldest = (*_textures.begin()).first;
    _textures.Erase(oldest);
  }
  _textures.Set(assetId, {std::move(texture), Engine::DateTime::UtcNow()});
}

bool ThumbnailCache::ForgetOlder(const std::string& assetId, Engine::DateTime time) {
  const auto* found = _textures.Find(assetId);
  return found && found->time < time && _textures.Erase(assetId);
}

void ThumbnailCache::Clear() { _textures.Clear(); }

}  // namespace Kelbo
