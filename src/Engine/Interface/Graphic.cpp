/*
 * Draws a graphic together with its effects: each effect in turn draws what lies behind and
 * changes the corner colours, and the graphic itself comes last, on top. Switching a graphic or an
 * effect on or off tells the interface system that the structure has changed. The effects are
 * plain pointers that the graphic does not own.
 */
#include "Engine/Interface/Graphic.h"

#include "Engine/Interface/Image.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Rendering/QuadBatch.h"

namespace Engine {

void Graphic::OnEnabled() { InterfaceSystem::MarkStructureChanged(); }
void Graphic::OnDisabled() { InterfaceSystem::MarkStructureChanged(); }
void GraphicEffect::OnEnabled() { InterfaceSystem::MarkStructureChanged(); }
void GraphicEffect::OnDisabled() { InterfaceSystem::MarkStructureChanged(); }

void Graphic::DrawWithEffects(QuadBatch& batch, const Rect& rect) {
  QuadColors colors(color * tint);
  for (GraphicEffect* effect : _effects) {
    effect->DrawBehind(*this, batch, rect);
    effect->ChangeColors(colors);
  }
  Draw(batch, rect, colors);
}

namespace {

void DrawMoved(Graphic& graphic, QuadBatch& batch, const Rect& rect, const Vector2& by, Color color) {
  // Fades with the graphic: a shadow of 0.35 behind a graphic of 0.5 gets 0.175.
  color.a *= graphic.color.a * graphic.tint.a;
  graphic.Draw(batch, Rect(rect.Min() + by, rect.Size()), color);
}

}  // namespace

void Shadow::DrawBehind(Graphic& graphic, QuadBatch& batch, const Rect& rect) {
  // What is switched off lies flat.
  if (graphic.tint.a < 1) return;
  // Only an Image without a sprite gets the soft shape; everything else gets a sharp copy.
  const auto* shape = softness > 0 ? dynamic_cast<const Image*>(&graphic) : nullptr;
  if (!shape || shape->sprite) return DrawMoved(graphic, batch, rect, offset, color);
  const Color tone = color.WithAlpha(color.a * graphic.color.a);
  batch.AddSoftRounded({rect.Min() + offset, rect.Size()}, shape->radius, softness, tone);
}

void Outline::DrawBehind(Graphic& graphic, QuadBatch& batch, const Rect& rect) {
  // Eight copies around the middle place, which is left to the graphic.
  for (int x = -1; x <= 1; ++x)
    for (int y = -1; y <= 1; ++y)
      if (x || y) DrawMoved(graphic, batch, rect, Vector2::Scale(offset, {float(x), float(y)}), color);
}

void ColorGradient::ChangeColors(QuadColors& colors) const {
  colors.topLeft = colors.topLeft * first;
  colors.bottomRight = colors.bottomRight * second;
  // Vertical: both upper corners take the first colour; else both left ones do.
  colors.topRight = colors.topRight * (vertical ? first : second);
  colors.bottomLeft = colors.bottomLeft * (vertical ? second : first);
}

}  // namespace Engine
