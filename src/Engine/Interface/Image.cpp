/*
 * Draws pictures and plain shapes into an element's rectangle. Image first fits the picture and
 * works out the fill: a full one goes straight to DrawShape, a straight one draws the whole shape
 * under a clip, and a clockwise one is built from triangles. DrawShape picks the batch call by
 * kind, corners and sprite. RawImage shows a texture, or the part of it that CropToFill chose.
 */
#include "Engine/Interface/Image.h"

#include <algorithm>
#include <array>

#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/Sprite.h"

namespace Engine {
namespace {

Rect PartOf(const Rect& whole, const Rect& part) {
  return {whole.x + part.x * whole.width, whole.y + part.y * whole.height, part.width * whole.width,
          part.height * whole.height};
}

// What a straight fill shows, as a part of 0..1.
Rect FilledPart(FillMethod method, float amount) {
  switch (method) {
    case FillMethod::RightToLeft:
      return {1 - amount, 0, amount, 1};
    case FillMethod::BottomToTop:
      // y points up, so 0 is the bottom.
      return {0, 0, 1, amount};
    case FillMethod::TopToBottom:
      return {0, 1 - amount, 1, amount};
    default:
      return {0, 0, amount, 1};
  }
}

Rect KeepAspect(const Rect& rect, const Vector2& picture) {
  if (picture.x <= 0 || picture.y <= 0) return rect;
  // The smaller factor fits both ways: 50 x 50 in 200 x 100 becomes 100 x 100 in the middle.
  Vector2 size = picture * std::min(rect.width / picture.x, rect.height / picture.y);
  return {rect.Center() - size / 2, size};
}

}  // namespace

void Image::AddWish(int axis, LayoutWish& wish) {
  // Only a simple picture asks for its own size; sliced and tiled ones leave the wish as it is.
  if (sprite && kind == ImageKind::Simple)
    wish.preferred = std::max(wish.preferred, sprite->rect.Size()[axis]);
}

void Image::Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) {
  if (rect.width <= 0 || rect.height <= 0) return;
  Rect area = sprite && keepsAspect ? KeepAspect(rect, sprite->rect.Size()) : rect;
  // 0/0 is a usual fill, of a bar whose maximum is 0.
  float amount = kind == ImageKind::Filled ? (fillAmount > 0 ? std::min(fillAmount, 1.0f) : 0) : 1;
  // NaN is not above 0, so it has become 0 and ends here too.
  if (amount <= 0) return;
  if (amount < 1 && fillMethod == FillMethod::Clockwise) return DrawClockwise(batch, area, colors, amount);
  // The clip cuts the picture off, where a narrower rectangle would squeeze it.
  if (amount < 1) batch.PushClip(PartOf(area, FilledPart(fillMethod, amount)));
  DrawShape(batch, area, colors);
  if (amount < 1) batch.PopClip();
}

void Image::DrawShape(QuadBatch& batch, const Rect& rect, const QuadColors& colors) const {
  float round = std::min({radius, rect.width / 2, rect.height / 2});
  bool isClear = colors.topLeft.a <= 0 && colors.bottomRight.a <= 0;
  if (isClear)
    ;  // Only there to be touched, or for its border.
  else if (sprite && kind == ImageKind::Sliced)
    batch.AddSliced(rect, *sprite, colors, pixelSize);
  else if (sprite && kind == ImageKind::Tiled)
    batch.AddTiled(rect, *sprite, colors, pixelSize);
  else if (round > 0)
    batch.AddRounded(rect, round, colors, sprite ? sprite->texture : nullptr,
                     sprite ? sprite->TexCoords() : Rect(0, 0, 1, 1));
  else if (sprite)
    batch.AddSprite(rect, *sprite, colors);
  else
    batch.AddRect(rect, colors);
  // Takes the tint but not the colour, so a clear image can have a border that still follows the
  // control's state.
  if (borderWidth > 0) batch.AddRoundedFrame(rect, round, borderWidth, borderColor * tint);
}

// Slices from the middle, from the top on.
void Image::DrawClockwise(QuadBatch& batch, const Rect& rect, const QuadColors& colors, float amount) const {
  Rect source = sprite ? sprite->TexCoords() : Rect(0, 0, 1, 1);
  Color32 tone = colors.topLeft.ToColor32();
  auto vertex = [&](const Vector2& at) {
    // From -1..1 around the middle to 0..1: (0, 1) becomes (0.5, 1), the middle of the upper edge.
    Vector2 share = at / 2 + Vector2(0.5f, 0.5f);
    Rect place = PartOf(rect, {share, {}}), pixel = PartOf(source, {share, {}});
    return QuadVertex{Vector3(place.Min()), pixel.Min(), tone};
  };
  // The square's edge, or the circle's where corners are round.
  bool isRound = radius * 2 >= std::min(rect.width, rect.height);
  auto edge = [&](float turn) {
    Vector2 way(std::sin(turn * 2 * Pi), std::cos(turn * 2 * Pi));
    // An eighth of a turn is about (0.71, 0.71), which grows to (1, 1), the corner of the square.
    return isRound ? way : way / std::max(std::abs(way.x), std::abs(way.y));
  };
  constexpr int Slices = 48;  // a multiple of 8, so that corners stay sharp
  for (int i = 0; i < Slices && float(i) / Slices < amount; ++i) {
    // At 0.3 the 15th slice is the last and ends at 0.3 instead of 15/48 = 0.3125.
    float end = std::min(float(i + 1) / Slices, amount);
    std::array corners{vertex({}), vertex(edge(float(i) / Slices)), vertex(edge(end))};
    batch.AddPolygon(corners, sprite ? sprite->texture : nullptr);
  }
}

void RawImage::CropToFill() {
  const Texture* shown = Shown(texture);
  Vector2 size = RectTransform::Of(Object())->Size();
  if (!shown || size.x <= 0 || size.y <= 0) return;
  // A 200 x 100 texture in a 100 x 100 element gives (0.5, 1), so the middle half of its width
  // shows. The element's size is taken as it is now; after a change of size or texture this has to
  // run again.
  Vector2 part(size.x / float(shown->Width()), size.y / float(shown->Height()));
  part /= std::max(part.x, part.y);
  texCoords = {(Vector2::One - part) / 2, part};
}

void RawImage::Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) {
  if (!Shown(texture)) return;
  float round = std::min({radius, rect.width / 2, rect.height / 2});
  if (round > 0)
    batch.AddRounded(rect, round, colors, texture, texCoords);
  else
    batch.AddImage(rect, texture, colors, texCoords);
}

}  // namespace Engine
