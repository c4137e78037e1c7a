#include "Content/CustomTextures.h"

#include "Database/ThumbnailUtils.h"
#include "Database/TrafficStats.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Texture.h"
#include "Services/FileStore.h"
#include "Services/ServiceError.h"
#include "Services/StorePath.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;

static Services::FileStore& Files() { return Engine::App::Current().System<Services::FileStore>(); }

std::string_view CustomTextureUtils::GetRootURL(CustomTextureType type) {
  if (type == CustomTextureType::Block) return CloudStoragePaths::BlockTextureUrl;
  if (type == CustomTextureType::Sprite) return CloudStoragePaths::SpriteTextureUrl;
  throw Engine::ArgumentError("Invalid type passed to CustomTextureUtils.GetRootURL()");
}

std::string CustomTextureUtils::GetImageReference(const std::string& guid, CustomTextureType type) {
  return std::string(GetRootURL(type)) + Services::StorePath{guid}.Text() + ".png";
}

static Task<> UploadFile(std::string path, std::vector<uint8_t> bytes) {
  TrafficStats::RecordImageWrite(int64_t(bytes.size()), path);
  return Files().Upload(path, std::move(bytes));
}

Task<> CustomTextureUtils::Upload(TexturePointer texture, std::string guid, CustomTextureType type) {
  return UploadFile(GetImageReference(guid, type), Engine::ImageFile::EncodePng(*texture));
}

Task<std::string> CustomTextureUtils::GetUrl(std::string guid, CustomTextureType type) {
  std::string url;
  try {
    const Task<std::string> search = Files().GetUrl(GetImageReference(guid, type));
    url = co_await search;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const Engine::Error& error) {
    Engine::Log::Error(error.what());
  }
  co_return url;
}

Task<bool> CustomTextureUtils::IsGone(std::string guid, CustomTextureType type) {
  try {
    const Task<std::string> search = Files().GetUrl(GetImageReference(guid, type));
    co_await search;
  } catch (const Services::ServiceError& error) {
    co_return error.kind == Services::ServiceError::Kind::NotFound;
  }
  co_return false;
}

Task<CustomTextureUtils::TexturePointer> CustomTextureUtils::GetTexture(std::string guid,
                                                                        CustomTextureType type) {
  const Task<std::string> search = GetUrl(guid, type);
  const std::string url = co_await search;
  if (url.empty()) co_return nullptr;
  const Task<TexturePointer> download = Texture2DUtils::Download(url);
  const TexturePointer texture = co_await download;
  // Painted pixels stay sharp.
  if (texture) texture->filter = Engine::TextureFilter::Point;
  co_return texture;
}

Task<CustomTextureDownloads::TexturePointer> CustomTextureDownloads::Get(std::string guid,
                                                                         Engine::DateTime paintedAt) {
  Picture& known = _pictures[guid];
  const Task<TexturePointer> earlier = known.download;
  if (earlier.IsSet() && !earlier.IsDone()) co_await earlier;
  if (known.texture && known.paintedAt == paintedAt) co_return known.texture;
  const TexturePointer before = known.texture;
  const Task<TexturePointer> download = CustomTextureUtils::GetTexture(guid, _type);
  known.download = download;
  const TexturePointer texture = co_await download;
  // It may have been painted here meanwhile.
  if (texture && known.texture == before) {
    known.texture = texture;
    known.paintedAt = paintedAt;
  }
  co_return known.texture;
}

void CustomTextureDownloads::Put(const std::string& guid, Engine::DateTime paintedAt,
                                 TexturePointer texture) {
  _pictures[guid] = {std::move(texture), paintedAt, {}};
}

}  // namespace Kelbo
