#pragma once

#include <vector>

#include "Engine/Interface/Graphic.h"

namespace Engine {
struct QuadVertex;
}

namespace Kelbo {

// Confetti or rain over its whole element, for as long as it is on.
class FallingPieces final : public Engine::Graphic {
 public:
  std::vector<Engine::Color> colors;
  Engine::Vector2 pieceSize{9, 14};
  float speed = 170;  // units per second
  float sway = 22;    // to the sides
  bool spins = true;
  int count = 90;

  void Draw(Engine::QuadBatch& batch, const Engine::Rect& rect, const Engine::QuadColors& tone) override;
  void OnEnabled() override;

 private:
  double _start = 0;
};

}  // namespace Kelbo
