#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Matrix4.h"

namespace Engine {

class RenderWorld;

// All changes of colour that a world asks for, baked into one table: any number
// of them costs one look-up per pixel.
struct GradingTable {
  static constexpr int Size = 32;

  // Red runs fastest, then green, then blue.
  std::vector<Color32> colors;
  // Sets the colours anew if something changed since; false if nothing did.
  bool Update(const RenderWorld& world);
  // Nothing changes any colour.
  bool IsNeutral() const { return colors.empty(); }
  // Most tables do no more than this matrix, which costs less than looking up.
  std::optional<Matrix4> matrix;

 private:
  void FindMatrix(const RenderWorld& world);

  std::vector<float> _settings;
};

// What the world's settings make of one colour of the picture.
Color Grade(const RenderWorld& world, Color color);

}  // namespace Engine
