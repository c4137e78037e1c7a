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

// Half of the band's width. Its outermost pixel fades out, which keeps it smooth.
struct Side {
  Vector3 inner, outer;

  Side(const QuadBatch& batch, const Vector3& point, const Vector3& way, float width) {
    const float fade = 0.5f / batch.View().PixelsPerUnit(point);
    inner = way * std::max(width / 2 - fade, 0.0f);
    outer = way * (width / 2 + fade);
  }
  Side Turned(const Vector3& forward, float angle) const {
    Side turned = *this;
    for (Vector3* each : {&turned.inner, &turned.outer})
      *each = *each * std::cos(angle) + forward * (each->Length() * std::sin(angle));
    return turned;
  }
};

Color32 Clear(Color32 color) { return {color.r, color.g, color.b, 0}; }

// What fades beside the line from one point to the next.
void AddRim(QuadBatch& batch, const Vector3& a, const Side& sideA, Color32 colorA, const Vector3& b,
            const Side& sideB, Color32 colorB, float sign) {
  batch.AddPolygon(std::array<QuadVertex, 4>{{{a + sideA.inner * sign, {}, colorA},
                                              {a + sideA.outer * sign, {}, Clear(colorA)},
                                              {b + sideB.outer * sign, {}, Clear(colorB)},
                                              {b + sideB.inner * sign, {}, colorB}}});
}

void AddCap(QuadBatch& batch, const Vector3& center, const Side& side, const Vector3& outwards,
            Color32 color) {
  constexpr int Steps = 6;
  std::array<QuadVertex, Steps + 1> corners;
  for (int i = 0; i <= Steps; ++i)
    corners[i] = {center + side.Turned(outwards, Pi * i / Steps).inner, {}, color};
  batch.AddPolygon(corners);
  for (int i = 0; i < Steps; ++i)
    AddRim(batch, center, side.Turned(outwards, Pi * i / Steps), color, center,
           side.Turned(outwards, Pi * (i + 1) / Steps), color, 1);
}

}  // namespace

void DrawBand(QuadBatch& batch, std::span<const Vector3> points, const std::function<float(float)>& widthAt,
              const std::function<Color(float)>& colorAt) {
  const int last = int(points.size()) - 1;
  if (last < 1) return;
  Vector3 previousWay;
  for (int i = 0; i <= last; ++i) {
    const float t = i / float(last);
    const Vector3 along = (points[std::min(i + 1, last)] - points[std::max(i - 1, 0)]).Normalized();
    Vector3 way = Vector3::Cross(along, TowardsViewer(batch.View(), points[i])).Normalized();
    // A sharp bend must not twist the band.
    if (i > 0 && Vector3::Dot(way, previousWay) < 0) way = -way;
    const Side side(batch, points[i], way, widthAt(t));
    const Color32 color = colorAt(t).ToColor32();
    if (i > 0) {
      const float before = (i - 1) / float(last);
      const Vector3& from = points[i - 1];
      const Side fromSide(batch, from, previousWay, widthAt(before));
      const Color32 fromColor = colorAt(before).ToColor32();
      batch.AddPolygon(std::array<QuadVertex, 4>{{{from - fromSide.inner, {}, fromColor},
                                                  {from + fromSide.inner, {}, fromColor},
                                                  {points[i] + side.inner, {}, color},
                                                  {points[i] - side.inner, {}, color}}});
      for (float sign : {-1.0f, 1.0f}) AddRim(batch, from, fromSide, fromColor, points[i], side, color, sign);
    }
    if (i == 0 || i == last) AddCap(batch, points[i], side, i == 0 ? -along : along, color);
    previousWay = way;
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
