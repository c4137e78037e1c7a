#pragma once

#include <cstdint>
#include <limits>

#include "Foundation/CellUtils.h"

// What the tools that cut models into pieces ask about the codes of dual cells.
// Corner i lies at bit i; `Cell` says whether there are four or eight.
namespace Kelbo::Slicers::DualUtils {

template <class Cell>
constexpr int CornerCount = requires(Cell cell) {
  cell.z;
}
? 8 : 4;

constexpr bool HasCorner(int dual, int corner) { return dual >> corner & 1; }
constexpr bool HasFlag(int dual, int flag) { return (dual & flag) == flag; }

template <class Cell>
constexpr Cell CornerToVertex(int corner) {
  Cell vertex;
  vertex.x = corner & 1;
  vertex.y = corner >> 1 & 1;
  if constexpr (CornerCount<Cell> == 8) vertex.z = corner >> 2 & 1;
  return vertex;
}

// Squared; `scale` weighs the axes.
template <class Cell>
constexpr int CalculateVertexDistance(Cell a, Cell b, Cell scale) {
  const auto square = [](int from, int to, int weight) {
    return (from - to) * weight * (from - to) * weight;
  };
  int distance = square(a.x, b.x, scale.x) + square(a.y, b.y, scale.y);
  if constexpr (CornerCount<Cell> == 8) distance += square(a.z, b.z, scale.z);
  return distance;
}
template <class Cell>
constexpr int CalculateCornerDistance(int a, int b, Cell scale) {
  return CalculateVertexDistance(CornerToVertex<Cell>(a), CornerToVertex<Cell>(b), scale);
}
// Between the nearest two corners that are set; the largest number if one has none.
template <class Cell>
constexpr int CalculateDualDistance(int dualA, int dualB, Cell scale) {
  int nearest = std::numeric_limits<int>::max();
  for (int a = 0; a < CornerCount<Cell>; ++a)
    for (int b = 0; b < CornerCount<Cell>; ++b)
      if (HasCorner(dualA, a) && HasCorner(dualB, b))
        nearest = std::min(nearest, CalculateCornerDistance(a, b, scale));
  return nearest;
}

}  // namespace Kelbo::Slicers::DualUtils
