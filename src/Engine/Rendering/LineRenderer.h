#pragma once

#include <functional>
#include <span>
#include <vector>

#include "Engine/Rendering/Visual.h"

namespace Engine {

// Draws a band along points that always turns its broad side to the viewer.
// Width and colour are asked for 0..1 along the points; ends are round.
void DrawBand(QuadBatch& batch, std::span<const Vector3> points, const std::function<float(float)>& widthAt,
              const std::function<Color(float)>& colorAt);

class LineRenderer : public QuadVisual {
 public:
  // In world coordinates, or in the object's own.
  std::vector<Vector3> points;
  bool usesWorldSpace = true;
  bool isClosed = false;
  float startWidth = 0.1f, endWidth = 0.1f, widthMultiplier = 1;
  Color startColor = Color::White, endColor = Color::White;

  void SetWidth(float width) { startWidth = endWidth = width; }
  void SetColor(const Color& color) { startColor = endColor = color; }

  Bounds WorldBounds() const override;
  void Draw(QuadBatch& batch) override;

 private:
  std::vector<Vector3> WorldPoints() const;
};

// Leaves a fading band behind its object.
class TrailRenderer : public QuadVisual {
 public:
  bool isEmitting = true;
  float lifetime = 0.5f;  // of each point, scaled seconds
  float minDistance = 0.05f;
  Vector3 offset;  // of the trail's start, in the object's coordinates
  float startWidth = 0.2f, endWidth = 0;
  Color startColor = Color::White, endColor = Color::White.WithAlpha(0);

  void Clear() { _points.clear(); }
  int PointCount() const { return int(_points.size()); }

  void OnLateUpdate() override;
  void OnDisabled() override { Clear(); }
  Bounds WorldBounds() const override;
  void Draw(QuadBatch& batch) override;

 private:
  struct Point {
    Vector3 position;
    double time;
  };
  std::vector<Point> _points;  // the oldest first
};

}  // namespace Engine
