#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Rendering/Texture.h"

namespace Engine {

// PNG and JPEG pictures, which may come from strangers.
class ImageFile {
 public:
  // Throws a FormatError for anything that is no sound picture, and before it
  // unpacks one that has more pixels on a side.
  static std::shared_ptr<Texture> Decode(std::span<const uint8_t> bytes, int maxSide = 4096);
  static std::shared_ptr<Texture> Load(const std::string& path);

  // Keeps every pixel, also the colours of clear ones.
  static std::vector<uint8_t> EncodePng(const Texture& texture);
  static std::vector<uint8_t> EncodeJpeg(const Texture& texture, int quality = 75);
  static void SavePng(const Texture& texture, const std::string& path);
};

}  // namespace Engine
