#pragma once

#include <vector>

#include "Engine/Math/Color.h"

namespace Engine {

// Colours over 0..1, with the alpha keyed by itself. The alpha of colour keys does not count.
class Gradient {
 public:
  struct ColorKey {
    Color color;
    float time = 0;
  };
  struct AlphaKey {
    float alpha = 1;
    float time = 0;
  };

  Gradient() = default;  // white
  explicit Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas = {});

  Color Evaluate(float time) const;
  const std::vector<ColorKey>& Colors() const { return _colors; }  // by time
  const std::vector<AlphaKey>& Alphas() const { return _alphas; }

 private:
  std::vector<ColorKey> _colors;
  std::vector<AlphaKey> _alphas;
};

}  // namespace Engine
