/*
 * Draws a sprite as one flat image or, while something pulls at it, as a bent grid of small
 * pieces. LocalRect() lays the picture around its pivot for both WorldBounds() and Draw(). Draw()
 * gathers texture coordinates and tint from sprite, material and overrides before it chooses
 * between the two ways.
 */
#include "Engine/Rendering/SpriteRenderer.h"

#include <array>

#include "Engine/Rendering/Mesh.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

Material& SpriteRenderer::OwnMaterial() {
  // Later calls find material equal to _own and copy nothing, until someone sets another material
  // or none.
  if (!material || material != _own)
    material = _own = material ? material->Copy() : std::make_shared<Material>(Color::White, Shader::Unlit);
  return *material;
}

Rect SpriteRenderer::LocalRect() const {
  if (!sprite) return {};
  const Vector2 size = sprite->Size();
  // A pivot of 0.2 becomes 0.8 when flipped, so the same point of the picture stays on the object.
  const Vector2 pivot(flipX ? 1 - sprite->pivot.x : sprite->pivot.x,
                      flipY ? 1 - sprite->pivot.y : sprite->pivot.y);
  return {-Vector2::Scale(pivot, size), size};
}

Bounds SpriteRenderer::WorldBounds() const {
  const Rect rect = LocalRect();
  return TransformBounds({Vector3(rect.Center()), Vector3(rect.Size())}, GetTransform().LocalToWorld());
}

void SpriteRenderer::Draw(QuadBatch& batch) {
  if (!sprite || !Shown(sprite->texture)) return;
  Rect uv = sprite->TexCoords();
  Color tint = color;
  if (material) {
    tint = tint * material->color;
    uv.x += material->textureOffset.x;
    uv.y += material->textureOffset.y;
    batch.SetBlend(material->IsTransparent() ? material->blend : BlendMode::Alpha);
  }
  tint = tint * overrides.GetColor("_BaseColor");
  // A part from 0.25 to 0.75 is read from 0.75 with width -0.5, which mirrors the picture but not
  // its rectangle.
  if (flipX) uv = {uv.Max().x, uv.y, -uv.width, uv.height};
  if (flipY) uv = {uv.x, uv.Max().y, uv.width, -uv.height};
  batch.SetTransform(GetTransform().LocalToWorld());
  const Rect rect = LocalRect();
  const Vector4* pull = overrides.Find("_SuckDirection");
  const float strength = pull ? Clamp01(overrides.GetFloat("_Strength")) : 0;
  if (strength == 0) return batch.AddImage(rect, sprite->texture, tint, uv);

  // The side towards the pull is drawn out and gets narrow.
  const Vector2 way = Vector2(pull->x, pull->y).Normalized();
  // With a full pull to the right, corner (1, 1) goes from (0.5, 0.5) to (1.3, 0.15), seen from
  // the center, while (0, 1) stays where it is.
  const auto corner = [&](float x, float y) {
    const Vector2 fromCenter(x - 0.5f, y - 0.5f);
    const float near = Clamp01(Vector2::Dot(fromCenter, way) + 0.5f) * strength;
    const Vector2 across = fromCenter - way * Vector2::Dot(fromCenter, way);
    const Vector2 moved = fromCenter + way * near * 0.8f - across * near * 0.7f;
    return QuadVertex{Vector3(rect.Center() + Vector2::Scale(moved, rect.Size())),
                      {uv.x + x * uv.width, uv.y + y * uv.height},
                      tint.ToColor32()};
  };
  // Quarters are exact in floats, so neighbouring pieces compute the same corners and leave no
  // gaps.
  constexpr int Steps = 4;
  for (int row = 0; row < Steps; ++row)
    for (int column = 0; column < Steps; ++column) {
      const float x = column / float(Steps), y = row / float(Steps), step = 1.0f / Steps;
      batch.AddPolygon(
          std::array{corner(x, y), corner(x, y + step), corner(x + step, y + step), corner(x + step, y)},
          sprite->texture);
    }
}

}  // namespace Engine
