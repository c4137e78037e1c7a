#include "Engine/Rendering/Texture.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/GpuDevice.h"

namespace Engine {
namespace {

size_t PixelCount(int width, int height) {
  if (width < 1 || height < 1 || width > Texture::MaxSize || height > Texture::MaxSize)
    throw ArgumentError("A texture cannot have " + std::to_string(width) + " x " + std::to_string(height) +
                        " pixels.");
  return size_t(width) * height;
}

void CheckCount(size_t given, size_t expected) {
  if (given != expected)
    throw ArgumentError(std::to_string(given) + " pixels were given for " + std::to_string(expected) + ".");
}

}  // namespace

Texture::Texture(int width, int height, Color32 color)
    : _width(width), _height(height), _pixels(PixelCount(width, height), color) {}

Texture::Texture(int width, int height, std::vector<Color32> pixels)
    : _width(width), _height(height), _pixels(std::move(pixels)) {
  CheckCount(_pixels.size(), PixelCount(width, height));
}

Texture::~Texture() = default;

size_t Texture::IndexOf(int x, int y) const {
  if (x < 0 || y < 0 || x >= _width || y >= _height)
    throw IndexError("The texture has no pixel at " + std::to_string(x) + ", " + std::to_string(y) + ".");
  return size_t(y) * _width + x;
}

void Texture::SetPixels(std::span<const Color32> pixels) {
  CheckCount(pixels.size(), _pixels.size());
  std::copy(pixels.begin(), pixels.end(), _pixels.begin());
}

void Texture::SetPixels(int x, int y, int width, int height, std::span<const Color32> pixels) {
  CheckCount(pixels.size(), PixelCount(width, height));
  IndexOf(x + width - 1, y + height - 1);
  for (int row = 0; row < height; ++row)
    std::copy_n(pixels.begin() + size_t(row) * width, width, _pixels.begin() + IndexOf(x, y + row));
}

std::vector<Color32> Texture::GetPixels(int x, int y, int width, int height) const {
  std::vector<Color32> pixels;
  pixels.reserve(PixelCount(width, height));
  IndexOf(x + width - 1, y + height - 1);
  for (int row = 0; row < height; ++row) {
    auto start = _pixels.begin() + IndexOf(x, y + row);
    pixels.insert(pixels.end(), start, start + width);
  }
  return pixels;
}

void Texture::Resize(int width, int height) {
  _pixels.assign(PixelCount(width, height), {0, 0, 0, 0});
  _width = width;
  _height = height;
  Apply();
}

void Texture::Destroy() {
  EndLife();
  _gpu.reset();
}

}  // namespace Engine
