#include "Builders/WalkableGround.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "Runtime/LevelBase.h"
#include "Runtime/PortalLinks.h"
#include "Storage/Grids.h"

namespace Kelbo {

using Engine::Vector2Int;
using Engine::Vector3;

WalkableGround::WalkableGround(const LevelBase& level, std::optional<float> line) {
  const LevelGround ground = level.FindGround();
  _size = ground.size;
  _middle = ground.middle;
  const bool isFlat = level.type && level.type->traits.isUpright;  // there is only one line
  _isUpright = line || isFlat;
  for (const Cell& cell : ground.cells) {
    const bool isOnWay = !line || isFlat || cell.z == Engine::FloorToInt((*line - _middle.z) / _size + 0.5f);
    if (isOnWay && _known.insert(cell).second) _cells.push_back(cell);
  }
  if (ground.walls && !line) FindHidden(*ground.walls);
}

// Cameras look down at some forty degrees.
void WalkableGround::FindHidden(const VoxelGrid& walls) {
  constexpr int farthest = 6;
  for (const Cell& cell : _cells)
    for (int away = 1; away <= farthest; ++away)
      if (walls.Get(cell + Cell(0, away - 1, -away))) _hidden.insert(cell);
}

void WalkableGround::Close(Vector3 door) {
  const float reach = _isUpright ? 1.6f : 0.6f;  // on a line one would jump from beside it
  const auto isInDoor = [&](Cell cell) {
    const Vector3 way = PlaceOf(cell) - door;
    return std::abs(way.x) < reach * _size && std::abs(way.z) < 0.6f * _size && std::abs(way.y) < 2;
  };
  std::erase_if(_cells, isInDoor);
  std::erase_if(_known, isInDoor);
  _hasDoors = true;
}

Vector3 WalkableGround::FindNear(Vector3 point) const {
  if (_cells.empty()) return point;
  return PlaceOf(
      *std::ranges::min_element(_cells, {}, [&](Cell cell) { return (PlaceOf(cell) - point).Length(); }));
}

// ---- Areas

std::vector<WalkableGround::Cells> WalkableGround::FindLargeAreas() const {
  // A step up or down; upright levels are made for jumps, as high as heroes usually get.
  const Cell reach = _isUpright ? Cell(3, 2, 0) : Cell(1, 1, 1);
  std::vector<Cells> areas;
  std::unordered_set<Cell> left = _known;
  size_t largest = 0;
  for (const Cell& first : _cells) {
    if (!left.erase(first)) continue;
    Cells& area = areas.emplace_back(1, first);
    for (size_t i = 0; i < area.size(); ++i)
      for (const Cell& step : Vector3IntUtils::Range(Cell() - reach, reach))
        if (const Cell next = area[i] + step; (step.x == 0 || step.z == 0) && left.erase(next))
          area.push_back(next);
    largest = std::max(largest, area.size());
  }
  if (!_hasDoors) std::erase_if(areas, [&](const Cells& area) { return area.size() * 10 < largest; });
  return areas;
}

WalkableGround::Cells WalkableGround::FindAreaAt(Vector3 start) const {
  const auto distance = [&](const Cells& area) {
    float shortest = INFINITY;
    for (const Cell& cell : area) shortest = std::min(shortest, (PlaceOf(cell) - start).Length());
    return shortest;
  };
  const std::vector<Cells> areas = FindLargeAreas();
  return areas.empty() ? Cells() : *std::ranges::min_element(areas, {}, distance);
}

int WalkableGround::CountNeighbors(Cell cell) const {
  int count = 0;
  for (const Cell& next : Vector3IntUtils::Range(cell - Cell(1, 0, 1), cell + Cell(1, 0, 1)))
    count += next != cell && _known.contains(next);
  return count;
}

bool WalkableGround::HasRoom(Cell cell, Vector3 way, std::span<const Vector3> taken) const {
  constexpr float body = 0.3f;
  const Cell step(int(way.x), 0, int(way.z));
  for (int i = 1; float(i) * _size - _size / 2 < PortalLinks::stepBeside + body; ++i)
    if (!_known.contains(cell + step * i)) return false;
  const Vector3 place = PlaceOf(cell) + way * PortalLinks::stepBeside;
  return std::ranges::none_of(taken, [&](Vector3 other) { return (other - place).Length() < 1; });
}

float WalkableGround::DangerAt(Vector3 place) const {
  constexpr float reach = 6;
  float danger = 0;
  for (const Vector3& each : _dangers) danger += std::max(reach - Vector3::Distance(each, place), 0.0f);
  return danger;
}

bool WalkableGround::IsBrink(Cell cell, Vector3 way) const {
  constexpr int runUp = 2, farthest = 5, highest = 2, deepest = 3;  // jumps
  const auto isGround = [&](int far, int lowest, int top) {
    for (int y = lowest; y <= top; ++y)
      if (_known.contains(cell + Cell(int(way.x) * far, y, 0))) return true;
    return false;
  };
  int end = 1;
  while (end <= runUp && isGround(end, -1, 1)) ++end;
  if (end > runUp) return false;
  // Nobody jumps off at a wall, nor where the ground ends for good.
  for (int far = end; far < end + farthest; ++far)
    if (isGround(far, -deepest, highest)) return true;
  return false;
}

// ---- Portals

Vector3 WalkableGround::CalculatePortalPosition(Vector2Int direction, Vector3 start,
                                                std::span<const Vector3> taken) const {
  constexpr float fromEdge = 2;
  const float room = _isUpright ? 1 : 1.5f;  // low ones stand on lines
  const Cells area = FindAreaAt(start);
  if (area.empty()) return start;
  // One line has only two ends.
  const Vector3 way(_isUpright ? Cell(direction.x + direction.y, 0, 0) : CombineY(direction, 0));
  const Vector3 side(way.z, 0, way.x);
  float edge = -INFINITY, left = INFINITY, right = -INFINITY;
  for (const Cell& cell : area) {
    edge = std::max(edge, Vector3::Dot(PlaceOf(cell), way));
    left = std::min(left, Vector3::Dot(PlaceOf(cell), side));
    right = std::max(right, Vector3::Dot(PlaceOf(cell), side));
  }
  edge -= fromEdge;

  // Whoever comes out may stand where he began.
  std::vector<Vector3> others(taken.begin(), taken.end());
  if (_isUpright) std::erase(others, start);

  constexpr float poor = 20;
  // Whatever comes first in the result counts more than all that follows.
  return PlaceOf(*std::ranges::min_element(area, {}, [&](Cell cell) {
    const Vector3 place = PlaceOf(cell);
    const auto isNear = [&](Vector3 other) {
      return std::hypot(other.x - place.x, other.z - place.z) < room && std::abs(other.y - place.y) < 2;
    };
    const Vector3 arrival = place - way * PortalLinks::stepBeside;
    const auto hurts = [&](Vector3 danger) {
      return Vector3::Distance(danger, place) < 1.5f || Vector3::Distance(danger, arrival) < 1;
    };
    const bool isTaken = std::ranges::any_of(taken, isNear) || std::ranges::any_of(_dangers, hurts),
               hasRoom = HasRoom(cell, -way, others);
    float cost = 2 * std::abs(Vector3::Dot(place, way) - edge) +
                 0.5f * std::abs(Vector3::Dot(place, side) - (left + right) / 2) -
                 0.5f * float(CountNeighbors(cell)) + (hasRoom ? 0 : poor) +
                 (_hidden.contains(cell) ? poor : 0) + 2 * DangerAt(place);
    if (!_isUpright) return std::tuple(isTaken && isNear(start), isTaken, cost);

    // On a line it stands in the way: not of the first steps, unless they lead to its own side.
    const float ahead = Vector3::Dot(place - start, way), rise = std::abs(place.y - start.y);
    const bool isAtStart = rise < 2 && ahead > -3 && ahead < (hasRoom ? 2 : 3);
    cost += rise + poor * float(IsBrink(cell, way) + IsBrink(cell, -way)) + (ahead < 0 ? poor / 2 : 0);
    return std::tuple(isAtStart, isTaken, cost);
  }));
}

}  // namespace Kelbo
