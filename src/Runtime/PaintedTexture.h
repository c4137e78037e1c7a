#pragma once

#include <memory>
#include <span>
#include <vector>

#include "Engine/Math/Color.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

// A square canvas of pixels that players paint. Row 0 is at the bottom; painters
// count rows from the top.
class PaintedTexture {
 public:
  PaintedTexture(int textureSize, Engine::Color defaultColor);
  static std::shared_ptr<Engine::Texture> CreatePaintedTexture(int dimension);

  // Shows the bitmap.
  std::shared_ptr<Engine::Texture> texture;

  int TextureSize() const { return _textureSize; }
  const std::vector<Engine::Color>& Bitmap() const { return _bitmap; }

  void ClearBitmap();
  // Painting many points, apply only once.
  void SetPoint(int x, int y, Engine::Color color, bool applyTexture = true);
  void ApplyTexture();
  // Of the same size.
  void ReadTexture(const Engine::Texture& source);
  void ReadBitmap(std::span<const Engine::Color> colors);
  void SizeUp();
  void SizeDown();
  // A power of two; any other throws ArgumentError.
  void ClearAndSetSize(int dimension);
  void Rotate();  // clockwise
  void FlipHorizontal();
  void FlipVertical();

 private:
  void Show(int textureSize, std::vector<Engine::Color> bitmap);
  Engine::Color At(int x, int row) const;

  int _textureSize;
  Engine::Color _defaultColor;
  std::vector<Engine::Color> _bitmap;
};

}  // namespace Kelbo
