/*
 * Provides iteration, arithmetic and boxes for integer grid cells in two and three dimensions.
 * CellRange walks the cells between two corners, and the Range functions build it from corners or
 * from a size, which they first turn into an inclusive maximum. CellBox stores a position and a
 * signed size, and its other operations go through Min and Max, which put the corners in order.
 * Templates serve both cell types by testing whether the cell has a z.
 */
#pragma once

#include <cstddef>
#include <iterator>
#include <vector>

#include "Engine/Math/Bounds.h"
#include "Foundation/MathUtils.h"
#include "Foundation/VectorUtils.h"

// Cells of grids. A size counts from 0 and ends before itself; from a minimum to
// a maximum, both belong to the range.
namespace Kelbo {

// All cells between two corners: x turns slowest, the last axis fastest.
//   for (Vector3Int cell : Vector3IntUtils::Range(size))
template <class Cell>
class CellRange {
 public:
  constexpr CellRange(Cell min, Cell max) : _min(min), _max(max) {}

  struct End {};
  class Iterator {
   public:
    using value_type = Cell;
    using difference_type = std::ptrdiff_t;
    using reference = const Cell&;
    using pointer = const Cell*;
    using iterator_category = std::input_iterator_tag;

    // A range whose minimum exceeds its maximum on some axis is done from the start and gives no
    // cells.
    constexpr Iterator(Cell min, Cell max) : _min(min), _max(max), _cell(min), _done(!IsInside()) {}
    constexpr const Cell& operator*() const { return _cell; }
    constexpr Iterator& operator++() {
      // Works like an odometer: an axis at its end returns to its start and passes the step on to
      // the next slower one. From (0,0,0) to (1,0,1) the order is (0,0,0), (0,0,1), (1,0,0),
      // (1,0,1).
      if constexpr (hasZ)
        if (Step(&Cell::z)) return *this;
      // When x has no next place either, all cells have been visited.
      if (!Step(&Cell::y)) _done = !Step(&Cell::x);
      return *this;
    }
    constexpr bool operator==(End) const { return _done; }

   private:
    static constexpr bool hasZ = requires(Cell cell) { cell.z; };
    // To the next place on the axis; back to its start if there is none.
    constexpr bool Step(int Cell::*axis) {
      // Comparing before the increment lets a maximum be the largest int without overflow.
      if (_cell.*axis == _max.*axis) {
        _cell.*axis = _min.*axis;
        return false;
      }
      ++(_cell.*axis);
      return true;
    }
    constexpr bool IsInside() const {
      if constexpr (hasZ)
        if (_min.z > _max.z) return false;
      return _min.x <= _max.x && _min.y <= _max.y;
    }

    // The order of these members matters: _done is initialised through IsInside, which reads _min
    // and _max.
    Cell _min, _max, _cell;
    bool _done;
  };
  constexpr Iterator begin() const { return Iterator(_min, _max); }
  constexpr End end() const { return {}; }

 private:
  Cell _min, _max;
};

// The cell's y becomes z, so XZ undoes this.
constexpr Vector3Int CombineY(Vector2Int cell, int y) { return {cell.x, y, cell.y}; }
constexpr Vector2Int XZ(Vector3Int cell) { return {cell.x, cell.z}; }
constexpr Vector2Int XY(Vector3Int cell) { return {cell.x, cell.y}; }
constexpr Vector2Int YZ(Vector3Int cell) { return {cell.y, cell.z}; }

// Sums and products of cells wrap around instead of overflowing.
namespace Vector3IntUtils {

// The remainder keeps the sign of the value: -1 modulo 4 gives -1, not 3. The modulus must not be
// 0.
constexpr Vector3Int Modulo(Vector3Int v, int modulus) {
  return {v.x % modulus, v.y % modulus, v.z % modulus};
}
constexpr int Dot(Vector3Int a, Vector3Int b) {
  // Unsigned arithmetic wraps by definition, where signed overflow would be undefined.
  return int(uint32_t(a.x) * uint32_t(b.x) + uint32_t(a.y) * uint32_t(b.y) + uint32_t(a.z) * uint32_t(b.z));
}
constexpr int SqrDistance(Vector3Int a, Vector3Int b) {
  const uint32_t x = uint32_t(a.x) - uint32_t(b.x), y = uint32_t(a.y) - uint32_t(b.y),
                 z = uint32_t(a.z) - uint32_t(b.z);
  // The result can turn negative when it wraps, as it does for 46341 cells along one axis, so
  // compare only distances known to be shorter.
  return int(x * x + y * y + z * z);
}
// Along the axes.
inline int RectilinearDistance(Vector3Int a, Vector3Int b) {
  // From (0,0,0) to (1,-2,3) this gives 6.
  return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.z - b.z);
}
constexpr bool IsInRange(Vector3Int min, Vector3Int max, Vector3Int cell) {
  return min.x <= cell.x && cell.x <= max.x && min.y <= cell.y && cell.y <= max.y && min.z <= cell.z &&
         cell.z <= max.z;
}
constexpr bool IsInRange(Vector3Int size, Vector3Int cell) {
  // A size of 3 allows 0 to 2. A size of 0 on an axis makes the maximum -1, so no cell is in
  // range.
  return IsInRange({}, size - Vector3Int::One, cell);
}
constexpr CellRange<Vector3Int> Range(Vector3Int min, Vector3Int max) { return {min, max}; }
constexpr CellRange<Vector3Int> Range(Vector3Int size) { return {{}, size - Vector3Int::One}; }

}  // namespace Vector3IntUtils

namespace Vector2IntUtils {

constexpr Vector2Int Modulo(Vector2Int v, int modulus) { return {v.x % modulus, v.y % modulus}; }
// The added z of 0 contributes nothing to the sum.
constexpr int Dot(Vector2Int a, Vector2Int b) { return Vector3IntUtils::Dot({a.x, a.y, 0}, {b.x, b.y, 0}); }
constexpr int SqrDistance(Vector2Int a, Vector2Int b) {
  return Vector3IntUtils::SqrDistance({a.x, a.y, 0}, {b.x, b.y, 0});
}
constexpr Vector2Int Uniform(int v) { return {v, v}; }
constexpr Vector2Int CeilDiv(Vector2Int v, int denominator) {
  return {IntUtils::CeilDiv(v.x, denominator), IntUtils::CeilDiv(v.y, denominator)};
}
constexpr bool IsInRange(Vector2Int min, Vector2Int max, Vector2Int cell) {
  return min.x <= cell.x && cell.x <= max.x && min.y <= cell.y && cell.y <= max.y;
}
constexpr bool IsInRange(Vector2Int size, Vector2Int cell) {
  return IsInRange({}, size - Vector2Int::One, cell);
}
constexpr CellRange<Vector2Int> Range(Vector2Int min, Vector2Int max) { return {min, max}; }
// Here y turns fastest, while AllPositionsWithinInclusive turns x fastest; code that pairs the two
// by index would mix up cells.
constexpr CellRange<Vector2Int> Range(Vector2Int size) { return {{}, size - Vector2Int::One}; }

}  // namespace Vector2IntUtils

// A rectangle or box of cells. A negative size means the same cells, seen from
// the other corner.
template <class Cell>
struct CellBox {
  Cell position, size;

  // The size is the difference of the corners, not the number of cells: from 0 to 2 it is 2,
  // though three cells lie in the inclusive range.
  static constexpr CellBox CreateMinMax(Cell min, Cell max) { return {min, max - min}; }
  // An even size has its extra cell on the minimum's side.
  static constexpr CellBox CreateCenterSize(Cell center, Cell size) {
    // Around 5, a size of 4 starts at 3 and a size of 5 also starts at 3, since the half is
    // rounded toward zero.
    return {center - Map(size, size, [](int a, int) { return a / 2; }), size};
  }

  // Position 5 with size -2 has its minimum at 3 and its maximum at 5.
  constexpr Cell Min() const { return Lower(position, position + size); }
  constexpr Cell Max() const { return Upper(position, position + size); }
  // Grown to hold the point, or by so much on each side.
  constexpr CellBox Encapsulate(Cell point) const {
    return CreateMinMax(Lower(Min(), point), Upper(Max(), point));
  }
  // A negative amount shrinks the box. Past the middle the corners swap: 0 to 2 shrunk by 2
  // becomes 2 to 0, which Min and Max read as 0 to 2 again.
  constexpr CellBox Expand(Cell amount) const { return CreateMinMax(Min() - amount, Max() + amount); }
  constexpr bool ContainsInclusive(Cell point) const {
    // The point is inside if including it would move neither corner.
    return Lower(Min(), point) == Min() && Upper(Max(), point) == Max();
  }
  // Compares the stored fields, so the same cells described from opposite corners are not equal.
  constexpr bool operator==(const CellBox&) const = default;

 private:
  template <class Operation>
  static constexpr Cell Map(Cell a, Cell b, Operation operation) {
    Cell result;
    result.x = operation(a.x, b.x);
    result.y = operation(a.y, b.y);
    // Discarded for cells without a z, which lets the one template compile for both.
    if constexpr (requires { a.z; }) result.z = operation(a.z, b.z);
    return result;
  }
  static constexpr Cell Lower(Cell a, Cell b) {
    return Map(a, b, [](int x, int y) { return x < y ? x : y; });
  }
  static constexpr Cell Upper(Cell a, Cell b) {
    return Map(a, b, [](int x, int y) { return x > y ? x : y; });
  }
};
using RectInt = CellBox<Vector2Int>;
using BoundsInt = CellBox<Vector3Int>;

// Without the edges.
constexpr bool ContainsExclusive(const RectInt& rect, Vector2Int point) {
  const Vector2Int min = rect.Min(), max = rect.Max();
  // From 0 to 2 on both axes only (1,1) is left.
  return min.x < point.x && point.x < max.x && min.y < point.y && point.y < max.y;
}
// Row by row, the maximum included.
inline std::vector<Vector2Int> AllPositionsWithinInclusive(const RectInt& rect) {
  std::vector<Vector2Int> cells;
  const Vector2Int min = rect.Min(), max = rect.Max();
  // Both ends belong to the loop, so a box of size 0 still gives one cell.
  for (int y = min.y; y <= max.y; ++y)
    for (int x = min.x; x <= max.x; ++x) cells.push_back({x, y});
  return cells;
}
constexpr RectInt XZ(const BoundsInt& bounds) { return {XZ(bounds.position), XZ(bounds.size)}; }

}  // namespace Kelbo
