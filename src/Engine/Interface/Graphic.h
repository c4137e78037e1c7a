#pragma once

#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class GraphicEffect;
class QuadBatch;
struct QuadColors;

// What an element shows. Several on one object show in their order.
class Graphic : public Component {
 public:
  Color color = Color::White;
  // On top of the colour, for the states of controls.
  Color tint = Color::White;
  // Off: touches go through to what lies behind.
  bool catchesPointers = false;

  virtual void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) = 0;
  // Of an element with this rectangle.
  virtual Rect DrawnArea(const Rect& rect) const { return rect; }
  virtual Rect HitArea(const Rect& rect) const { return rect; }

  void DrawWithEffects(QuadBatch& batch, const Rect& rect);
  void SetEffects(std::vector<GraphicEffect*> effects) { _effects = std::move(effects); }

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  std::vector<GraphicEffect*> _effects;
};

// Changes the look of the graphics on its object.
class GraphicEffect : public Component {
 public:
  virtual void DrawBehind(Graphic&, QuadBatch&, const Rect&) {}
  virtual void ChangeColors(QuadColors&) const {}

  void OnEnabled() override;
  void OnDisabled() override;
};

class Shadow final : public GraphicEffect {
 public:
  Color color{0, 0, 0, 0.35f};
  Vector2 offset{0, -3};
  // Over how many units the edge of a plain shape fades; 0: a sharp copy.
  float softness = 0;
  void DrawBehind(Graphic& graphic, QuadBatch& batch, const Rect& rect) override;
};

class Outline final : public GraphicEffect {
 public:
  Color color = Color::Black;
  Vector2 offset{1, 1};
  void DrawBehind(Graphic& graphic, QuadBatch& batch, const Rect& rect) override;
};

// Two colours that run into each other, multiplied with the graphic's own.
class ColorGradient final : public GraphicEffect {
 public:
  Color first = Color::White, second = Color::White;
  // From the first at the top to the second at the bottom; else from left to right.
  bool vertical = true;
  void ChangeColors(QuadColors& colors) const override;
};

}  // namespace Engine
