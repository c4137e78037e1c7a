#pragma once

#include "Engine/Animation/Tween.h"
#include "Engine/Math/Vector2.h"

namespace Engine {

class Graphic;
class Image;
class OpacityGroup;
class RectTransform;

// Tweens of elements. Like all others they start now, ease out, and can be killed.
struct RectTweens {
  static Tween Move(RectTransform& rect, const Vector2& anchoredPosition, float seconds);
  static Tween MoveBy(RectTransform& rect, const Vector2& offset, float seconds);
  static Tween Size(RectTransform& rect, const Vector2& size, float seconds);
  static Tween Height(RectTransform& rect, float height, float seconds);
  static Tween Fade(OpacityGroup& group, float alpha, float seconds);
  static Tween Color(Graphic& graphic, const Engine::Color& color, float seconds);
  static Tween Fill(Image& image, float amount, float seconds);
};

}  // namespace Engine
