#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Foundation/IDataProvider.h"

namespace Kelbo {

using TexturePointer = std::shared_ptr<Engine::Texture>;

// Pictures of what players made, in the cloud's file store. Those of a game itself
// have the game's GUID as both GUIDs.
namespace ThumbnailUtils {
Engine::Task<> Upload(TexturePointer texture, ThumbnailType type, std::string gameGuid,
                      std::string assetGuid);
Engine::Task<> UploadModelThumbnail(TexturePointer texture, std::string guid);
// Where to download it from; empty where there is none.
Engine::Task<std::string> GetUrl(ThumbnailType type, std::string gameGuid, std::string assetGuid);
// Null where there is none.
Engine::Task<TexturePointer> GetThumbnail(ThumbnailType type, std::string gameGuid, std::string assetGuid);

// An item's picture, wherever it comes from; null where there is none.
Engine::Task<TexturePointer> GetTextureAsync(ThumbnailData data);
// The same as a file. These fail where there is no picture.
Engine::Task<std::vector<uint8_t>> GetPNGBytesAsync(ThumbnailData data);
Engine::Task<std::vector<uint8_t>> GetJPGBytesAsync(ThumbnailData data);

// Screenshots of games are JPEG, all others PNG; both are named ".png".
std::vector<uint8_t> Encode(const Engine::Texture& texture, ThumbnailType type);
std::string GetImageName(const std::string& assetGuid);
}  // namespace ThumbnailUtils

namespace Texture2DUtils {
// Null, with a line in the log, where there is no sound picture.
Engine::Task<TexturePointer> Download(std::string url);
// A copy of another size, made of the nearest pixels.
TexturePointer ResizeTexture(const Engine::Texture& texture, int width, int height);
}  // namespace Texture2DUtils

// The pictures of the players themselves, by their user ids.
namespace UserPictureLoader {
enum class PictureType { Thumbnail, Image };
// Null where there is none.
Engine::Task<TexturePointer> GetTexture(std::string guid, PictureType type);
inline auto GetUserThumbnail(std::string guid) { return GetTexture(std::move(guid), PictureType::Thumbnail); }
inline auto GetUserImage(std::string guid) { return GetTexture(std::move(guid), PictureType::Image); }
// Takes PNG or JPEG files.
Engine::Task<> StoreThumbnail(std::string guid, std::vector<uint8_t> bytes);
Engine::Task<> StoreImage(std::string guid, std::vector<uint8_t> bytes);
}  // namespace UserPictureLoader

}  // namespace Kelbo
