#pragma once

#include <vector>

#include "Content/ToyModels.h"

namespace Kelbo::Scenes {

// What only the catch world has: the ship, its wares, the gun.
struct CatchModel {
  ToyModel model;
  float frame;  // how many units a picture of it holds
};

std::vector<CatchModel> DescribeCatchModels();

// How many looks the ship has, from a wreck on: "catch/ship-0" and so on.
inline constexpr int ShipLooks = 3;

}  // namespace Kelbo::Scenes
