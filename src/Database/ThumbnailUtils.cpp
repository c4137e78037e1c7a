#include "Database/ThumbnailUtils.h"

#include <cmath>

#include "Database/TrafficStats.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Sprite.h"
#include "Services/FileStore.h"
#include "Services/ServiceError.h"
#include "Services/WebRequests.h"
#include "Services/Worker.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Engine::Texture;
using Services::StorePath;

namespace {

// Pictures come from other players: no larger file is ever unpacked.
constexpr size_t maxPictureBytes = 8u << 20;

// Unpacks pictures, so that no frame has to wait for them.
struct PictureWorker {
  Services::Worker worker{Engine::App::Current().scheduler};
};

Task<TexturePointer> Decode(Services::Bytes bytes) {
  Engine::App& app = Engine::App::Current();
  PictureWorker* pictures = app.FindSystem<PictureWorker>();
  if (!pictures) pictures = &app.AddSystem<PictureWorker>();
  return pictures->worker.Run([bytes = std::move(bytes)] { return Engine::ImageFile::Decode(bytes); });
}

Services::FileStore& Files() { return Engine::App::Current().System<Services::FileStore>(); }

// The path that belongs to these GUIDs, which are checked one by one.
std::string PathOf(ThumbnailType type, const std::string& gameGuid, const std::string& assetGuid) {
  const std::string folder(CloudStoragePaths::GetThumbnailStorageUrl(type));
  const std::string image = ThumbnailUtils::GetImageName(StorePath{assetGuid}.Text());
  if (type == ThumbnailType::Model || type == ThumbnailType::BoxArt) return folder + image;
  return folder + StorePath{gameGuid}.Text() + "/" + image;
}

Task<> UploadPicture(TexturePointer texture, ThumbnailType type, std::string gameGuid,
                     std::string assetGuid) {
  const std::string path = PathOf(type, gameGuid, assetGuid);
  std::vector<uint8_t> bytes = ThumbnailUtils::Encode(*texture, type);
  TrafficStats::RecordImageWrite(int64_t(bytes.size()), path);
  const Task<> upload = Files().Upload(path, std::move(bytes));
  co_await upload;
}

}  // namespace

std::string ThumbnailUtils::GetImageName(const std::string& assetGuid) { return assetGuid + ".png"; }

std::vector<uint8_t> ThumbnailUtils::Encode(const Texture& texture, ThumbnailType type) {
  const bool isScreenshot = type == ThumbnailType::Game || type == ThumbnailType::Draft;
  return isScreenshot ? Engine::ImageFile::EncodeJpeg(texture, 75) : Engine::ImageFile::EncodePng(texture);
}

Task<> ThumbnailUtils::Upload(TexturePointer texture, ThumbnailType type, std::string gameGuid,
                              std::string assetGuid) {
  return UploadPicture(std::move(texture), type, std::move(gameGuid), std::move(assetGuid));
}

Task<> ThumbnailUtils::UploadModelThumbnail(TexturePointer texture, std::string guid) {
  return UploadPicture(std::move(texture), ThumbnailType::Model, "", std::move(guid));
}

Task<std::string> ThumbnailUtils::GetUrl(ThumbnailType type, std::string gameGuid, std::string assetGuid) {
  const std::string path = PathOf(type, gameGuid, assetGuid);
  std::string url;
  try {
    const Task<std::string> search = Files().GetUrl(path);
    url = co_await search;
  } catch (const Services::ServiceError&) {
    // Many things have no picture yet.
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
  co_return url;
}

Task<TexturePointer> ThumbnailUtils::GetThumbnail(ThumbnailType type, std::string gameGuid,
                                                  std::string assetGuid) {
  const Task<std::string> search = GetUrl(type, std::move(gameGuid), std::move(assetGuid));
  const std::string url = co_await search;
  if (url.empty()) co_return nullptr;
  const Task<TexturePointer> download = Texture2DUtils::Download(url);
  const TexturePointer texture = co_await download;
  co_return texture;
}

Task<TexturePointer> ThumbnailUtils::GetTextureAsync(ThumbnailData data) {
  if (data.sprite) return Engine::FinishedTask(data.sprite->texture);
  if (data.texture) return Engine::FinishedTask(data.texture);
  if (data.gameGuid.empty() || data.assetGuid.empty()) return Texture2DUtils::Download(data.url);
  return GetThumbnail(data.type, data.gameGuid, data.assetGuid);
}

static Task<TexturePointer> RequireTexture(ThumbnailData data) {
  const Task<TexturePointer> search = ThumbnailUtils::GetTextureAsync(std::move(data));
  const TexturePointer texture = co_await search;
  if (!Engine::Shown(texture)) throw Engine::MissingObjectError("There is no picture to encode.");
  co_return texture;
}

Task<std::vector<uint8_t>> ThumbnailUtils::GetPNGBytesAsync(ThumbnailData data) {
  const Task<TexturePointer> search = RequireTexture(std::move(data));
  const TexturePointer texture = co_await search;
  co_return Engine::ImageFile::EncodePng(*texture);
}

Task<std::vector<uint8_t>> ThumbnailUtils::GetJPGBytesAsync(ThumbnailData data) {
  const Task<TexturePointer> search = RequireTexture(std::move(data));
  const TexturePointer texture = co_await search;
  co_return Engine::ImageFile::EncodeJpeg(*texture);
}

Task<TexturePointer> Texture2DUtils::Download(std::string url) {
  TexturePointer texture;
  try {
    Services::WebRequest request;
    request.url = url;
    request.maxBytes = maxPictureBytes;
    const auto sending = Engine::App::Current().System<Services::WebRequests>().Send(std::move(request));
    Services::WebResponse response = co_await sending;
    TrafficStats::RecordImageRead(int64_t(response.body.size()), url);
    const auto decoding = Decode(std::move(response.body));
    texture = co_await decoding;
  } catch (const Engine::Error& error) {
    Engine::Log::Error(error.what());
  }
  co_return texture;
}

// A place beyond the edge, as the texture continues there.
static int Wrapped(int place, int size, Engine::TextureWrap wrap) {
  return wrap == Engine::TextureWrap::Repeat ? place % size : std::min(place, size - 1);
}

TexturePointer Texture2DUtils::ResizeTexture(const Texture& texture, int width, int height) {
  auto resized = std::make_shared<Texture>(width, height);
  resized->filter = texture.filter;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const int column = int(std::nearbyint(float(x) / float(width) * float(texture.Width())));
      const int row = int(std::nearbyint(float(y) / float(height) * float(texture.Height())));
      resized->SetPixel(x, y,
                        texture.GetPixel(Wrapped(column, texture.Width(), texture.wrap),
                                         Wrapped(row, texture.Height(), texture.wrap)));
    }
  resized->Apply();
  return resized;
}

// ---- Players

static std::string UserPicture(const std::string& guid, UserPictureLoader::PictureType type) {
  const std::string id = StorePath{guid}.Text();
  return type == UserPictureLoader::PictureType::Image ? "images/users/" + id + ".jpg"
                                                       : "thumbnails/users/" + id + ".png";
}

Task<TexturePointer> UserPictureLoader::GetTexture(std::string guid, PictureType type) {
  const std::string path = UserPicture(guid, type);
  TexturePointer texture;
  try {
    const auto download = Files().Download(path, maxPictureBytes);
    Services::Bytes bytes = co_await download;
    const auto decoding = Decode(std::move(bytes));
    texture = co_await decoding;
  } catch (const Services::ServiceError& error) {
    // Most players have no picture.
    if (error.kind != Services::ServiceError::Kind::NotFound) Engine::Log::Exception(error);
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
  co_return texture;
}

static Task<> StorePicture(std::string guid, std::vector<uint8_t> bytes,
                           UserPictureLoader::PictureType type) {
  const Task<> upload = Files().Upload(UserPicture(guid, type), std::move(bytes));
  co_await upload;
}

Task<> UserPictureLoader::StoreThumbnail(std::string guid, std::vector<uint8_t> bytes) {
  return StorePicture(std::move(guid), std::move(bytes), PictureType::Thumbnail);
}
Task<> UserPictureLoader::StoreImage(std::string guid, std::vector<uint8_t> bytes) {
  return StorePicture(std::move(guid), std::move(bytes), PictureType::Image);
}

}  // namespace Kelbo
