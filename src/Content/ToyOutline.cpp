/*
 * Computes the points of flat shapes. The round ones share Around, which walks once around the
 * origin and asks a function for the point at each angle; the others are fixed or simply derived
 * corner lists. The last point is not a repeat of the first, so the closing edge is implied.
 */
#include "Content/ToyOutline.h"

#include "Engine/Math/Functions.h"

namespace Kelbo {
namespace {

// A round line: where it is at so many degrees.
template <class Point>
ToyOutline Around(int count, Point point) {
  // Starts at 90 degrees, the top, and goes counter-clockwise, so point 0 of a star is its upper
  // tip.
  ToyOutline outline;
  for (int i = 0; i < count; ++i)
    outline.push_back(point(i, (90 + 360.0f * i / count) * Engine::RadiansPerDegree));
  return outline;
}

}  // namespace

ToyOutline CircleOutline(int sides) {
  return Around(sides,
                [](int, float angle) { return Engine::Vector2(std::cos(angle), std::sin(angle)) / 2; });
}

ToyOutline SquareOutline(float cutX, float cutY) {
  // With cuts of 0.1, the corners lie at 0.4 and 0.5. If both cuts are 0, each corner is there
  // twice.
  const float x = 0.5f - cutX, y = 0.5f - cutY;
  return {{0.5f, -y}, {0.5f, y}, {x, 0.5f}, {-x, 0.5f}, {-0.5f, y}, {-0.5f, -y}, {-x, -0.5f}, {x, -0.5f}};
}

ToyOutline StarOutline(int points, float inner) {
  // Even points are tips and odd ones notches; an inner of 0.55 puts these at radius 0.275.
  return Around(points * 2, [&](int i, float angle) {
    return Engine::Vector2(std::cos(angle), std::sin(angle)) * (i % 2 ? inner / 2 : 0.5f);
  });
}

ToyOutline FlowerOutline(int petals) {
  return Around(petals * 4, [](int i, float angle) {
    // Tip, shoulder, notch, shoulder: four points for each petal, which is why the count is petals
    // * 4.
    constexpr float Reach[] = {0.5f, 0.45f, 0.27f, 0.45f};
    return Engine::Vector2(std::cos(angle), std::sin(angle)) * Reach[i % 4];
  });
}

ToyOutline HeartOutline() {
  return Around(20, [](int, float angle) {
    const float t = Engine::Pi / 2 - angle, s = std::sin(t);
    // The well-known heart curve, moved and scaled to size 1. At the top t is 0 and y is 5, the
    // notch at 7.5 / 29, about 0.26; at the bottom y is -17, which gives -0.5.
    const float y = 13 * std::cos(t) - 5 * std::cos(2 * t) - 2 * std::cos(3 * t) - std::cos(4 * t);
    return Engine::Vector2(16 * s * s * s / 32, (y + 2.5f) / 29);
  });
}

ToyOutline DropOutline() {
  return Around(16, [](int, float angle) {
    const float height = std::sin(angle), width = std::cos(angle);
    // The upper half narrows towards the tip, the lower one stays round. At height 0 both have the
    // factor 1 and y = -0.12, so they join without a step. Top and bottom come to 0.5 and -0.5.
    return Engine::Vector2(width * (height > 0 ? (1 - height) * 0.9f + 0.1f : 1) * 0.4f,
                           height > 0 ? height * 0.62f - 0.12f : height * 0.38f - 0.12f);
  });
}

ToyOutline LeafOutline() {
  return {{0, -0.5f}, {0.18f, -0.3f},  {0.27f, 0},  {0.18f, 0.28f},
          {0, 0.5f},  {-0.18f, 0.28f}, {-0.27f, 0}, {-0.18f, -0.3f}};
}

ToyOutline ShieldOutline() {
  return {{0, -0.5f}, {0.26f, -0.3f},  {0.42f, 0},      {0.44f, 0.36f}, {0.24f, 0.42f},
          {0, 0.5f},  {-0.24f, 0.42f}, {-0.44f, 0.36f}, {-0.42f, 0},    {-0.26f, -0.3f}};
}

ToyOutline ArrowOutline() {
  return {{0.17f, -0.5f},  {0.17f, 0.02f},  {0.45f, 0.02f}, {0, 0.5f},
          {-0.45f, 0.02f}, {-0.17f, 0.02f}, {-0.17f, -0.5f}};
}

ToyOutline BoltOutline() {
  // The inner corners at 0.07 and -0.05 lie on either side of the origin; moving one across it
  // would hide points from it.
  return {{-0.12f, -0.5f}, {0.34f, 0.12f},   {0.07f, 0.12f},  {0.2f, 0.5f},
          {-0.2f, 0.5f},   {-0.34f, -0.08f}, {-0.05f, -0.08f}};
}

ToyOutline CrossOutline(float width) {
  const float w = width / 2;
  return {{w, -0.5f}, {w, -w}, {0.5f, -w}, {0.5f, w},   {w, w},   {w, 0.5f},
          {-w, 0.5f}, {-w, w}, {-0.5f, w}, {-0.5f, -w}, {-w, -w}, {-w, -0.5f}};
}

ToyOutline TriangleOutline() {
  return {{0.42f, -0.5f},  {0.5f, -0.36f},  {0.07f, 0.46f}, {0, 0.5f},
          {-0.07f, 0.46f}, {-0.5f, -0.36f}, {-0.42f, -0.5f}};
}

ToyOutline BladeOutline() {
  return {{0.42f, -0.5f}, {0.5f, 0.22f},  {0.3f, 0.4f},   {0, 0.5f},
          {-0.3f, 0.4f},  {-0.5f, 0.22f}, {-0.42f, -0.5f}};
}

}  // namespace Kelbo
