#include "Engine/Interface/RectTweens.h"

#include "Engine/Interface/Image.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"

namespace Engine {

Tween RectTweens::Move(RectTransform& rect, const Vector2& anchoredPosition, float seconds) {
  return Tween::To<Vector2>(
      rect, [&rect] { return rect.AnchoredPosition(); },
      [&rect](const Vector2& position) { rect.SetAnchoredPosition(position); }, anchoredPosition, seconds);
}

Tween RectTweens::MoveBy(RectTransform& rect, const Vector2& offset, float seconds) {
  return Move(rect, rect.AnchoredPosition() + offset, seconds);
}

Tween RectTweens::Size(RectTransform& rect, const Vector2& size, float seconds) {
  return Tween::To<Vector2>(
      rect, [&rect] { return rect.Size(); }, [&rect](const Vector2& now) { rect.SetSize(now); }, size,
      seconds);
}

Tween RectTweens::Height(RectTransform& rect, float height, float seconds) {
  return Tween::To<float>(
      rect, [&rect] { return rect.Height(); }, [&rect](float now) { rect.SetHeight(now); }, height, seconds);
}

Tween RectTweens::Fade(OpacityGroup& group, float alpha, float seconds) {
  return Tween::Field(group, &OpacityGroup::alpha, alpha, seconds);
}

Tween RectTweens::Color(Graphic& graphic, const Engine::Color& color, float seconds) {
  return Tween::Field(graphic, &Graphic::color, color, seconds);
}

Tween RectTweens::Fill(Image& image, float amount, float seconds) {
  return Tween::Field(image, &Image::fillAmount, amount, seconds);
}

}  // namespace Engine
