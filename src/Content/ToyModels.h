#pragma once

#include <string>
#include <vector>

#include "Content/ToyShape.h"

namespace Kelbo {

// A model as it is described. It stands on the ground; scenery looks back, to the
// player, and what is held or shoots looks forward.
struct ToyModel {
  // What others bump into. Grass and flowers are walked through, crowns of trees are
  // walked under.
  enum class Touch { Box, Ball, Trunk, Soft };

  std::string key;  // stored games hold it: it may not change
  std::string title;
  std::vector<ToyPaint> paints;  // players may change them
  std::vector<ToyShape> shapes;
  Touch touch = Touch::Box;
  // Turns and floats, so that everyone wants to have it.
  bool isTreasure = false;
  std::string aura;  // an effect that never ends
  float auraHeight = 0;
};

std::vector<ToyModel> DescribeToyModels();

}  // namespace Kelbo
