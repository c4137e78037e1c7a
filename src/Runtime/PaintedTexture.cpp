#include "Runtime/PaintedTexture.h"

#include <algorithm>
#include <bit>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {

// The colour at each place of a square of this size.
template <class Pick>
static std::vector<Engine::Color> Compose(int size, Pick pick) {
  std::vector<Engine::Color> bitmap;
  bitmap.reserve(size_t(size) * size_t(size));
  for (int row = 0; row < size; ++row)
    for (int x = 0; x < size; ++x) bitmap.push_back(pick(x, row));
  return bitmap;
}

PaintedTexture::PaintedTexture(int textureSize, Engine::Color defaultColor)
    : texture(CreatePaintedTexture(textureSize)), _textureSize(textureSize), _defaultColor(defaultColor) {
  ClearBitmap();
}

std::shared_ptr<Engine::Texture> PaintedTexture::CreatePaintedTexture(int dimension) {
  auto texture = std::make_shared<Engine::Texture>(dimension, dimension);
  texture->filter = Engine::TextureFilter::Point;
  return texture;
}

void PaintedTexture::Show(int textureSize, std::vector<Engine::Color> bitmap) {
  _textureSize = textureSize;
  _bitmap = std::move(bitmap);
  if (texture->Width() != textureSize) texture->Resize(textureSize, textureSize);
  std::vector<Engine::Color32> pixels;
  pixels.reserve(_bitmap.size());
  for (const Engine::Color& color : _bitmap) pixels.push_back(color.ToColor32());
  texture->SetPixels(pixels);
  texture->Apply();
}

Engine::Color PaintedTexture::At(int x, int row) const {
  return _bitmap[size_t(x) + size_t(row) * size_t(_textureSize)];
}

void PaintedTexture::ClearBitmap() {
  Show(_textureSize, Compose(_textureSize, [&](int, int) { return _defaultColor; }));
}

void PaintedTexture::SetPoint(int x, int y, Engine::Color color, bool applyTexture) {
  const int row = _textureSize - 1 - y;
  texture->SetPixel(x, row, color.ToColor32());  // throws outside the canvas
  _bitmap[size_t(x) + size_t(row) * size_t(_textureSize)] = color;
  if (applyTexture) ApplyTexture();
}

void PaintedTexture::ApplyTexture() { texture->Apply(); }

void PaintedTexture::ReadTexture(const Engine::Texture& source) {
  const auto pixels = source.Pixels();
  ReadBitmap(std::vector<Engine::Color>(pixels.begin(), pixels.end()));
}

void PaintedTexture::ReadBitmap(std::span<const Engine::Color> colors) {
  if (colors.size() < _bitmap.size()) throw Engine::ArgumentError("The picture is smaller than the canvas.");
  Show(_textureSize, {colors.begin(), colors.begin() + std::ptrdiff_t(_bitmap.size())});
}

void PaintedTexture::SizeUp() {
  const int size = _textureSize * 2;
  Show(size, Compose(size, [&](int x, int row) { return At(x / 2, row / 2); }));
}

void PaintedTexture::SizeDown() {
  if (_textureSize < 2) throw Engine::ArgumentError("The canvas cannot be smaller.");
  const int size = _textureSize / 2;
  Show(size, Compose(size, [&](int x, int row) { return At(x * 2, row * 2); }));
}

void PaintedTexture::ClearAndSetSize(int dimension) {
  if (dimension < 1 || !std::has_single_bit(unsigned(dimension)))
    throw Engine::ArgumentError("PaintedTexture.ClearAndSetSize: dimension must be a power of two");
  _textureSize = dimension;
  ClearBitmap();
}

void PaintedTexture::Rotate() {
  const int last = _textureSize - 1;
  Show(_textureSize, Compose(_textureSize, [&](int x, int row) { return At(last - row, x); }));
}

void PaintedTexture::FlipHorizontal() {
  const int last = _textureSize - 1;
  Show(_textureSize, Compose(_textureSize, [&](int x, int row) { return At(last - x, row); }));
}

void PaintedTexture::FlipVertical() {
  const int last = _textureSize - 1;
  Show(_textureSize, Compose(_textureSize, [&](int x, int row) { return At(x, last - row); }));
}

}  // namespace Kelbo
