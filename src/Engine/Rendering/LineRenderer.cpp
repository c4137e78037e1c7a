#include "Engine/Rendering/LineRenderer.h"

#include <algorithm>
#include <array>

#include "Engine/Core/App.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

Bounds Around(std::span<const Vector3> points, float width) {
  if (points.empty()) return {};
  Vector3 low = points[0], high = points[0];
  for (const Vector3& point : points) {
    low = Vector3::Min(low, point);
    high = Vector3::Max(high, point);
  }
  const Vector3 rim = Vector3::One * (width / 2);
  return Bounds::FromMinMax(low - rim, high + rim);
}

Vector3 TowardsViewer(const QuadView& view, const Vector3& point) {
  return view.orthographic ? -view.forward : (view.position - point).Normalized();
}

void AddCap(QuadBatch& batch, const Vector3& center, const Vector3& side, const Vector3& outwards,
            Color32 color) {
  constexpr int Steps = 6;
  std::array<QuadVertex, Steps + 1> corners;
  for (int i = 0; i <= Steps; ++i) {
    const float angle = Pi * i / Steps;
    corners[i] = {center + side * std::cos(angle) + outwards * std::sin(angle), {}, color};
  }
  batch.AddPolygon(corners);
}

}  // namespace

void DrawBand(QuadBatch& batch, std::span<const Vector3> points, const std::function<float(float)>& widthAt,
              const std::function<Color(float)>& colorAt) {
  const int last = int(points.size()) - 1;
  if (last < 1) return;
  Vector3 previousSide;
  for (int i = 0; i <= last; ++i) {
    const float t = i / float(last);
    const Vector3 along = (points[std::min(i + 1, last)] - points[std::max(i - 1, 0)]).Normalized();
    Vector3 side =
        Vector3::Cross(along, TowardsViewer(batch.View(), points[i])).Normalized() * (widthAt(t) / 2);
    if (i > 0) {
      // A sharp bend must not twist the band.
      if (Vector3::Dot(side, previousSide) < 0) side = -side;
      const float before = (i - 1) / float(last);
      const Color32 from = colorAt(before).ToColor32(), to = colorAt(t).ToColor32();
      batch.AddPolygon(std::array<QuadVertex, 4>{{{points[i - 1] - previousSide, {}, from},
                                                  {points[i - 1] + previousSide, {}, from},
                                                  {points[i] + side, {}, to},
                                                  {points[i] - side, {}, to}}});
    }
    if (i == 0 || i == last)
      AddCap(batch, points[i], side, along * (side.Length() * (i == 0 ? -1 : 1)), colorAt(t).ToColor32());
    previousSide = side;
  }
}

std::vector<Vector3> LineRenderer::WorldPoints() const {
  std::vector<Vector3> shown = points;
  if (!usesWorldSpace)
    for (Vector3& point : shown) point = GetTransform().TransformPoint(point);
  if (isClosed && shown.size() > 2) shown.push_back(shown.front());
  return shown;
}

Bounds LineRenderer::WorldBounds() const {
  return Around(WorldPoints(), std::max(startWidth, endWidth) * widthMultiplier);
}

void LineRenderer::Draw(QuadBatch& batch) {
  const Color tint = overrides.GetColor("_BaseColor");
  DrawBand(
      batch, WorldPoints(), [&](float t) { return Lerp(startWidth, endWidth, t) * widthMultiplier; },
      [&](float t) { return Color::Lerp(startColor, endColor, t) * tint; });
}

void TrailRenderer::OnLateUpdate() {
  const double now = App::Current().clock.Time();
  std::erase_if(_points, [&](const Point& point) { return now - point.time > lifetime; });
  if (!isEmitting) return;
  const Vector3 position = GetTransform().TransformPoint(offset);
  if (_points.empty() || Vector3::Distance(_points.back().position, position) >= minDistance)
    _points.push_back({position, now});
}

Bounds TrailRenderer::WorldBounds() const {
  std::vector<Vector3> points{GetTransform().TransformPoint(offset)};
  for (const Point& point : _points) points.push_back(point.position);
  return Around(points, std::max(startWidth, endWidth));
}

void TrailRenderer::Draw(QuadBatch& batch) {
  std::vector<Vector3> points;
  if (isEmitting) points.push_back(GetTransform().TransformPoint(offset));
  for (size_t i = _points.size(); i-- > 0;)
    if (points.empty() || _points[i].position != points.back()) points.push_back(_points[i].position);
  DrawBand(
      batch, points, [&](float t) { return Lerp(startWidth, endWidth, t); },
      [&](float t) { return Color::Lerp(startColor, endColor, t); });
}

}  // namespace Engine
