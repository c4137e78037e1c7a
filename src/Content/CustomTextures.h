#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Task.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

enum class CustomTextureType { Block, Sprite };

// What players painted, as PNG files in the cloud's file store.
namespace CustomTextureUtils {
using TexturePointer = std::shared_ptr<Engine::Texture>;

// The folder. Throws ArgumentError for any other type.
std::string_view GetRootURL(CustomTextureType type);
std::string GetImageReference(const std::string& guid, CustomTextureType type);
// Replaces an earlier one.
Engine::Task<> Upload(TexturePointer texture, std::string guid, CustomTextureType type);
// Empty, with a line in the log, where there is none.
Engine::Task<std::string> GetUrl(std::string guid, CustomTextureType type);
// Whether there is none, as far as the cloud can say it now.
Engine::Task<bool> IsGone(std::string guid, CustomTextureType type);
// Null where there is none.
Engine::Task<TexturePointer> GetTexture(std::string guid, CustomTextureType type);
}  // namespace CustomTextureUtils

// Asks for each picture once in a run, and again when it was painted anew. What did not come is asked for
// again the next time: the player may have been offline.
class CustomTextureDownloads {
 public:
  using TexturePointer = CustomTextureUtils::TexturePointer;
  explicit CustomTextureDownloads(CustomTextureType type) : _type(type) {}

  // As its document says that it was painted last. While that can't be had, the one before; null for none.
  Engine::Task<TexturePointer> Get(std::string guid, Engine::DateTime paintedAt);
  // It was painted here, so nobody has to ask for it.
  void Put(const std::string& guid, Engine::DateTime paintedAt, TexturePointer texture);

 private:
  struct Picture {
    TexturePointer texture;
    Engine::DateTime paintedAt;
    Engine::Task<TexturePointer> download;  // the last one
  };

  CustomTextureType _type;
  std::map<std::string, Picture> _pictures;
};

}  // namespace Kelbo
