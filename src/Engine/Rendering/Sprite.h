#pragma once

#include <memory>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Rect.h"
#include "Engine/Rendering/Texture.h"

namespace Engine {

// Widths of the edges that keep their size when a picture is stretched, in
// pixels.
struct SpriteBorder {
  float left = 0, bottom = 0, right = 0, top = 0;
  bool operator==(const SpriteBorder&) const = default;
};

// A part of a texture that is shown as one picture.
class Sprite : public Asset {
 public:
  Sprite() = default;
  // The whole texture.
  explicit Sprite(std::shared_ptr<Texture> texture, float pixelsPerUnit = 100);
  Sprite(std::shared_ptr<Texture> texture, const Rect& rect, const Vector2& pivot = {0.5f, 0.5f},
         float pixelsPerUnit = 100, const SpriteBorder& border = {});

  std::shared_ptr<Texture> texture;
  // Pixels, from the bottom left.
  Rect rect;
  // 0..1 within the rectangle: the point that stands on the object's position.
  Vector2 pivot{0.5f, 0.5f};
  float pixelsPerUnit = 100;
  SpriteBorder border;

  // In world units.
  Vector2 Size() const { return rect.Size() / pixelsPerUnit; }
  // The rectangle in texture coordinates, 0..1.
  Rect TexCoords() const;
};

}  // namespace Engine
