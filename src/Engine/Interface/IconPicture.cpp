/*
 * Paints an icon into a new texture, pixel by pixel. ReadIcon feeds the shapes to Strokes, which
 * turns them into lines with a width and filled polygons; PaintIcon then asks for each pixel how
 * far it lies from the nearest of them and mixes ink and ground by that. Each call does all of
 * this anew.
 */
#include "Engine/Interface/IconPicture.h"

#include <algorithm>
#include <vector>

#include "Engine/Math/Functions.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Rendering/Sprite.h"

namespace Engine {
namespace {

constexpr float Field = 24;
// How much of the picture the drawing takes.
constexpr float Share = 0.62f;

// Lines, discs and filled shapes on the field, y down.
struct Strokes {
  struct Line {
    Vector2 from, to;
    float width;
  };
  std::vector<Line> lines;
  std::vector<std::vector<Vector2>> fills;

  void Add(char kind, std::span<const float> n) {
    if (kind == 'L')
      for (size_t i = 0; i + 3 < n.size(); i += 2) AddLine({n[i], n[i + 1]}, {n[i + 2], n[i + 3]});
    if (kind == 'O') AddArc({n[0], n[1]}, n[2], 0, 360);
    if (kind == 'A') AddArc({n[0], n[1]}, n[2], n[3], n[4]);
    // A line without length, as wide as the disc.
    if (kind == 'D') lines.push_back({{n[0], n[1]}, {n[0], n[1]}, n[2] * 2});
    if (kind == 'R') AddFrame(n[0], n[1], n[0] + n[2], n[1] + n[3], n[4]);
    if (kind == 'F') {
      auto& corners = fills.emplace_back();
      for (size_t i = 0; i + 1 < n.size(); i += 2) corners.push_back({n[i], n[i + 1]});
    }
  }

  // How far the point lies outside; below 0 within.
  float DistanceTo(const Vector2& point) const {
    float nearest = Field;
    for (const Line& line : lines) {
      const Vector2 way = line.to - line.from, from = point - line.from;
      const float length = Vector2::Dot(way, way);
      // The length is squared here, and 0 for a disc, which then measures from its middle.
      const float along = length > 0 ? Clamp(Vector2::Dot(from, way) / length, 0.0f, 1.0f) : 0;
      nearest = std::min(nearest, (from - way * along).Length() - line.width / 2);
    }
    for (const auto& corners : fills) {
      float outside = -Field;
      for (size_t i = 0; i < corners.size(); ++i) {
        const Vector2 edge = corners[(i + 1) % corners.size()] - corners[i], from = point - corners[i];
        // Below 0 on the inner side of an edge when the corners run clockwise on the field, as in
        // play. The largest value counts, which suits convex shapes only.
        outside = std::max(outside, (edge.y * from.x - edge.x * from.y) / std::max(edge.Length(), 0.01f));
      }
      nearest = std::min(nearest, outside);
    }
    return nearest;
  }

 private:
  void AddLine(const Vector2& from, const Vector2& to) { lines.push_back({from, to, 2}); }
  void AddArc(const Vector2& center, float radius, float from, float to) {
    const int steps = std::max(int((to - from) / 15), 2);
    const auto point = [&](int i) {
      const float angle = (from + (to - from) * float(i) / float(steps)) * RadiansPerDegree;
      return center + Vector2(std::cos(angle), std::sin(angle)) * radius;
    };
    for (int i = 0; i < steps; ++i) AddLine(point(i), point(i + 1));
  }
  void AddFrame(float left, float top, float right, float bottom, float radius) {
    AddLine({left + radius, top}, {right - radius, top});
    AddLine({left + radius, bottom}, {right - radius, bottom});
    AddLine({left, top + radius}, {left, bottom - radius});
    AddLine({right, top + radius}, {right, bottom - radius});
    // 0 is right and 90 is down, so the arcs go clockwise from the lower right corner.
    AddArc({right - radius, bottom - radius}, radius, 0, 90);
    AddArc({left + radius, bottom - radius}, radius, 90, 180);
    AddArc({left + radius, top + radius}, radius, 180, 270);
    AddArc({right - radius, top + radius}, radius, 270, 360);
  }
};

}  // namespace

std::shared_ptr<Sprite> PaintIcon(std::string_view name, const Color& ink, const Color& ground, int size) {
  Strokes strokes;
  ReadIcon(name, [&](char kind, std::span<const float> numbers) { strokes.Add(kind, numbers); });
  const auto picture = std::make_shared<Texture>(size, size);
  // Pixels for one unit of the field: 96 * 0.62 / 24 = 2.48.
  const float scale = float(size) * Share / Field;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const float right = (float(x) + 0.5f - float(size) / 2) / scale;
      // Row 0 is the bottom of the picture, while the field runs down; the 0.5 takes the pixel's
      // middle.
      const float down = (float(size) / 2 - float(y) - 0.5f) / scale;
      const float distance = strokes.DistanceTo({right + Field / 2, down + Field / 2});
      // In pixels: an edge through the pixel's middle covers half of it, one half a pixel away all
      // or nothing, which smooths the outline.
      const float covered = Clamp(0.5f - distance * scale, 0.0f, 1.0f);
      picture->SetPixel(x, y, Color::Lerp(ground, ink, covered).ToColor32());
    }
  return std::make_shared<Sprite>(picture);
}

}  // namespace Engine
