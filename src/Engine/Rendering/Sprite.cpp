/*
 * Checks a sprite's scale when it is made and turns its pixel rectangle into texture coordinates.
 */
#include "Engine/Rendering/Sprite.h"

#include "Engine/Core/Errors.h"

namespace Engine {

Sprite::Sprite(std::shared_ptr<Texture> whole, float unitPixels)
    : Sprite(whole, Rect(0, 0, whole->Width(), whole->Height()), {0.5f, 0.5f}, unitPixels) {}

Sprite::Sprite(std::shared_ptr<Texture> source, const Rect& part, const Vector2& pivotPoint, float unitPixels,
               const SpriteBorder& edges)
    : texture(std::move(source)), rect(part), pivot(pivotPoint), pixelsPerUnit(unitPixels), border(edges) {
  // Put this way round, the check refuses NaN, too.
  if (!(unitPixels > 0)) throw ArgumentError("A sprite needs more than 0 pixels per unit.");
}

// A rectangle 64 pixels wide at x 128 in a texture 256 wide gives x 0.5 and width 0.25.
Rect Sprite::TexCoords() const {
  if (!texture) return {0, 0, 1, 1};
  const float width = texture->Width(), height = texture->Height();
  return {rect.x / width, rect.y / height, rect.width / width, rect.height / height};
}

}  // namespace Engine
