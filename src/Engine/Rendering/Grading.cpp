#include "Engine/Rendering/Grading.h"

#include <algorithm>

#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Texture.h"

namespace Engine {
namespace {

float Luma(const Color& c) { return c.r * 0.3f + c.g * 0.59f + c.b * 0.11f; }

Color Clamped(const Color& c) { return {Clamp01(c.r), Clamp01(c.g), Clamp01(c.b)}; }

Color Saturate(const Color& color, float amount) {
  const float grey = Luma(color);
  return Color(grey, grey, grey) + (color - Color(grey, grey, grey)) * amount;
}

Color Adjust(const ColorGrading& grading, Color color) {
  color = color * std::exp2(grading.postExposure);
  const Color middle(0.5f, 0.5f, 0.5f);
  color = middle + (color - middle) * (1 + grading.contrast / 100);
  color = Clamped(color * grading.filter);
  if (grading.hueShift != 0) {
    Hsv hsv = color.ToHsv();
    hsv.h = Repeat(hsv.h + grading.hueShift / 360, 1);
    color = Color::FromHsv(hsv);
  }
  return Clamped(Saturate(color, 1 + grading.saturation / 100));
}

// Between the eight nearest colours of the strip.
Color LookUp(const Texture& strip, const Color& color) {
  const int size = strip.Height();
  const float place[] = {color.r * (size - 1), color.g * (size - 1), color.b * (size - 1)};
  Color sum(0, 0, 0, 0);
  for (int corner = 0; corner < 8; ++corner) {
    int cell[3];
    float weight = 1;
    for (int axis = 0; axis < 3; ++axis) {
      const int low = std::min(int(place[axis]), size - 1);
      const float share = place[axis] - low;
      const bool next = corner >> axis & 1;
      cell[axis] = std::min(low + next, size - 1);
      weight *= next ? share : 1 - share;
    }
    if (weight > 0) sum = sum + Color(strip.GetPixel(cell[2] * size + cell[0], cell[1])) * weight;
  }
  return sum;
}

const Texture* StripOf(const RenderWorld& world) {
  const Texture* strip = Shown(world.grading.lookup);
  return strip && strip->Width() == strip->Height() * strip->Height() ? strip : nullptr;
}

}  // namespace

Color Grade(const RenderWorld& world, Color color) {
  if (world.grading.adjusts) color = Adjust(world.grading, color);
  if (const Texture* strip = StripOf(world)) color = LookUp(*strip, color);
  for (const auto& pass : world.screenPasses)
    if (pass->enabled && pass->material)
      color =
          Clamped(Saturate(color, 1 - pass->material->values.GetFloat("_Greyscale")) * pass->material->color);
  return color;
}

bool GradingTable::Update(const RenderWorld& world) {
  const ColorGrading& grading = world.grading;
  std::vector<float> settings;
  if (grading.adjusts)
    settings = {1,
                grading.postExposure,
                grading.contrast,
                grading.filter.r,
                grading.filter.g,
                grading.filter.b,
                grading.hueShift,
                grading.saturation};
  if (const Texture* strip = StripOf(world))
    settings.insert(settings.end(), {2, float(uintptr_t(strip) >> 4 & 0xFFFFFF), float(strip->Version())});
  for (const auto& pass : world.screenPasses)
    if (pass->enabled && pass->material)
      settings.insert(settings.end(),
                      {3, pass->material->values.GetFloat("_Greyscale"), pass->material->color.r,
                       pass->material->color.g, pass->material->color.b});
  if (settings == _settings) return false;
  _settings = std::move(settings);
  colors.clear();
  matrix.reset();
  if (_settings.empty()) return true;
  colors.reserve(Size * Size * Size);
  constexpr float Step = 1.0f / (Size - 1);
  for (int blue = 0; blue < Size; ++blue)
    for (int green = 0; green < Size; ++green)
      for (int red = 0; red < Size; ++red)
        colors.push_back(Grade(world, {red * Step, green * Step, blue * Step}).ToColor32());
  FindMatrix(world);
  return true;
}

void GradingTable::FindMatrix(const RenderWorld& world) {
  const auto grade = [&](Vector3 color) {
    const Color graded = Grade(world, {color.x, color.y, color.z});
    return Vector3(graded.r, graded.g, graded.b);
  };
  // Far from where colours are cut off.
  constexpr float Reach = 0.25f;
  const Vector3 middle = Vector3::One / 2;
  Matrix4 found;
  Vector3 rest = grade(middle);
  for (int axis = 0; axis < 3; ++axis) {
    Vector3 way;
    way[axis] = Reach;
    const Vector3 change = (grade(middle + way) - grade(middle - way)) / (2 * Reach);
    for (int row = 0; row < 3; ++row) found.At(row, axis) = change[row];
    rest -= change / 2;
  }
  for (int row = 0; row < 3; ++row) found.At(row, 3) = rest[row];
  // Nobody sees a difference of two steps.
  constexpr float Tolerance = 2.01f;
  constexpr float Step = 1.0f / (Size - 1);
  for (size_t i = 0; i < colors.size(); ++i) {
    const Vector3 color(float(i % Size) * Step, float(i / Size % Size) * Step, float(i / Size / Size) * Step);
    const Vector3 linear = found.MultiplyPoint(color);
    const uint8_t wanted[] = {colors[i].r, colors[i].g, colors[i].b};
    for (int row = 0; row < 3; ++row)
      if (std::abs(Clamp01(linear[row]) * 255 - float(wanted[row])) > Tolerance) return;
  }
  matrix = found;
}

}  // namespace Engine
