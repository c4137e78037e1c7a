#pragma once

#include <cstdint>
#include <memory>

#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/Layout.h"

namespace Engine {

class Sprite;
class Texture;

enum class ImageKind : uint8_t { Simple, Sliced, Tiled, Filled };
enum class FillMethod : uint8_t { LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise };

// A sprite, or without one a plain shape with round corners. Catches pointers.
class Image final : public Graphic, public LayoutPart {
 public:
  Image() { catchesPointers = true; }

  std::shared_ptr<Sprite> sprite;
  ImageKind kind = ImageKind::Simple;
  // Of Filled, 0..1.
  float fillAmount = 1;
  FillMethod fillMethod = FillMethod::LeftToRight;
  // As large as fits, without distortion.
  bool keepsAspect = false;
  // How wide a pixel of tiles and sliced borders is.
  float pixelSize = 1;

  // At most half the shorter side, so a large one gives a circle or capsule.
  float radius = 0;
  float borderWidth = 0;
  Color borderColor = Color::Black;

  void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) override;
  // A sprite's own size.
  void AddWish(int axis, LayoutWish& wish) override;

 private:
  void DrawShape(QuadBatch& batch, const Rect& rect, const QuadColors& colors) const;
  void DrawClockwise(QuadBatch& batch, const Rect& rect, const QuadColors& colors, float amount) const;
};

// Any part of a texture.
class RawImage final : public Graphic {
 public:
  RawImage() { catchesPointers = true; }

  std::shared_ptr<Texture> texture;
  Rect texCoords{0, 0, 1, 1};
  float radius = 0;

  // Shows the middle of the texture, without distortion.
  void CropToFill();

  void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) override;
};

}  // namespace Engine
