#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Color.h"

namespace Engine {

class GpuTexture;

enum class TextureFilter : uint8_t { Point, Linear };
enum class TextureWrap : uint8_t { Clamp, Repeat };

// A picture of 8-bit colours. Its pixels stay readable; row 0 is the bottom
// row. What is drawn changes with `Apply`. No mipmaps.
class Texture : public Asset {
 public:
  explicit Texture(int width = 1, int height = 1, Color32 color = {255, 255, 255, 255});
  Texture(int width, int height, std::vector<Color32> pixels);
  ~Texture() override;

  TextureFilter filter = TextureFilter::Linear;
  TextureWrap wrap = TextureWrap::Clamp;

  int Width() const { return _width; }
  int Height() const { return _height; }

  // Row after row, the bottom one first.
  std::span<const Color32> Pixels() const { return _pixels; }
  // Throws outside the picture.
  Color32 GetPixel(int x, int y) const { return _pixels[IndexOf(x, y)]; }
  void SetPixel(int x, int y, Color32 color) { _pixels[IndexOf(x, y)] = color; }
  // Whole pictures and blocks; throws if the sizes do not fit.
  void SetPixels(std::span<const Color32> pixels);
  void SetPixels(int x, int y, int width, int height, std::span<const Color32> pixels);
  std::vector<Color32> GetPixels(int x, int y, int width, int height) const;
  // Shows the pixels as they are now.
  void Apply() { ++_version; }
  // Grows with each `Apply`.
  uint32_t Version() const { return _version; }
  // Keeps the texture's identity, so its views go on showing it. All pixels
  // become clear.
  void Resize(int width, int height);

  // Whoever still holds it sees no picture from here on, and `Ref`s read absent.
  void Destroy();
  bool IsDestroyed() const { return !GetLife().IsAlive(); }

  static constexpr int MaxSize = 8192;

 protected:
  friend class GpuDevice;
  size_t IndexOf(int x, int y) const;

  int _width, _height;
  std::vector<Color32> _pixels;
  uint32_t _version = 1;
  // Made when first drawn.
  mutable std::shared_ptr<GpuTexture> _gpu;
};

// The picture if there is one to show.
inline const Texture* Shown(const std::shared_ptr<Texture>& texture) {
  return texture && !texture->IsDestroyed() ? texture.get() : nullptr;
}

}  // namespace Engine
