/*
 * Finds the next point to walk to when obstacles stand across a planned way. Each live obstacle
 * near the agent becomes a Footprint, a box on the ground widened by the agent's radius, so that
 * the agent counts as a point. If the line to the first corner is free, that corner is the answer.
 * Otherwise a Dijkstra search runs over the agent's position, the next turns and the footprints'
 * corners, and gives the first step of the shortest way. The surface must have a mesh, and corners
 * must not be empty.
 */
#include "Engine/Navigation/WayAround.h"

#include <algorithm>
#include <cmath>

#include "Engine/Navigation/NavigationObstacle.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Obstacles further away will have moved on before the agent is there.
constexpr float sight = 10;
// So many turns of the way are looked at together.
constexpr size_t cornersAhead = 4;
constexpr float gap = 0.02f;

// An obstacle on the ground, as wide as it is for the middle of an agent.
class Footprint {
 public:
  Footprint(const NavigationSurface& surface, const NavigationObstacle& obstacle) {
    const Transform& transform = obstacle.GetTransform();
    Vector3 right =
        surface.ToSurface(transform.Position() + transform.Right()) - surface.ToSurface(transform.Position());
    right.y = 0;
    // A right axis that points nearly straight up leaves no direction on the ground. Another will
    // do, as all eight corners are measured along it below.
    _axes[0] = right.Length() > 0.1f ? right.Normalized() : Vector3::Right;
    _axes[1] = {-_axes[0].z, 0, _axes[0].x};
    _center = surface.ToSurface(transform.TransformPoint(obstacle.center));
    for (int corner = 0; corner < 8; ++corner) {
      Vector3 side{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
      Vector3 point =
          surface.ToSurface(transform.TransformPoint(obstacle.center + Vector3::Scale(obstacle.size, side))) -
          _center;
      for (int i = 0; i < 2; ++i) _half[i] = std::max(_half[i], std::abs(Vector3::Dot(point, _axes[i])));
      _height = std::max(_height, std::abs(point.y));
    }
    _width = surface.settings.agentRadius;
  }

  bool IsInTheWay(const Vector3& from, float agentHeight) const {
    Vector3 apart = from - _center;
    bool isNear = Vector3{apart.x, 0, apart.z}.Length() < sight + _half[0] + _half[1];
    return isNear && apart.y < _height && apart.y + agentHeight > -_height;
  }

  // Someone who stands too near already must still be able to leave.
  void MakeRoomFor(const Vector3& point) {
    // Distance from the box along its axes, negative within it. With a half size of 1 and a point
    // at 1.2, apart is 0.2 and a width of 0.33 shrinks to 0.18.
    float apart = std::max(std::abs(Along(point, 0)) - _half[0], std::abs(Along(point, 1)) - _half[1]);
    if (apart < _width + gap) _width = apart - gap;
  }

  bool Blocks(const Vector3& from, const Vector3& to) const {
    // Both are parts of the way, from 0 to 1. Each axis narrows them to where the line is within
    // the box: from -2 to 2 with a half size of 1, that is 0.25 to 0.75. The line is blocked if
    // something is left after both axes.
    float enter = 0, leave = 1;
    for (int i = 0; i < 2; ++i) {
      float half = _half[i] + _width, start = Along(from, i), way = Along(to, i) - start;
      // MakeRoomFor can shrink the box to nothing.
      if (half <= 0) return false;
      if (std::abs(way) < 1e-6f) {
        if (std::abs(start) >= half) return false;
        continue;
      }
      float a = (-half - start) / way, b = (half - start) / way;
      enter = std::max(enter, std::min(a, b));
      leave = std::min(leave, std::max(a, b));
    }
    return enter < leave;
  }

  void AddCorners(float agentRadius, std::vector<Vector3>& points) const {
    // By the full radius, not the possibly smaller _width. The gap keeps these corners outside the
    // box that Blocks tests.
    for (float x : {-1.0f, 1.0f})
      for (float z : {-1.0f, 1.0f})
        points.push_back(_center + _axes[0] * (x * (_half[0] + agentRadius + gap)) +
                         _axes[1] * (z * (_half[1] + agentRadius + gap)));
  }

 private:
  float Along(const Vector3& point, int axis) const { return Vector3::Dot(point - _center, _axes[axis]); }

  Vector3 _center, _axes[2];
  float _half[2] = {0, 0};
  float _height = 0;
  float _width;
};

}  // namespace

Vector3 WayAroundObstacles(NavigationSurface& surface, const std::vector<NavigationObstacle*>& obstacles,
                           const Vector3& from, const std::vector<Vector3>& corners) {
  const NavigationMesh& mesh = *surface.Mesh();
  float radius = mesh.Settings().agentRadius;
  std::vector<Footprint> footprints;
  for (const NavigationObstacle* obstacle : obstacles) {
    if (!obstacle->IsLive()) continue;
    Footprint footprint(surface, *obstacle);
    if (!footprint.IsInTheWay(from, mesh.Settings().agentHeight)) continue;
    footprint.MakeRoomFor(from);
    // Else an end beside or within an obstacle could not be reached.
    footprint.MakeRoomFor(corners.back());
    footprints.push_back(footprint);
  }
  auto isFree = [&](const Vector3& a, const Vector3& b) {
    return std::none_of(footprints.begin(), footprints.end(), [&](auto& each) { return each.Blocks(a, b); });
  };
  if (isFree(from, corners[0])) return corners[0];

  // The shortest way over the turns of the way and the obstacles' corners.
  std::vector<Vector3> points{from};
  points.insert(points.end(), corners.begin(), corners.begin() + std::min(corners.size(), cornersAhead));
  // Index 0 is the agent, 1 to goal are the turns, and the obstacles' corners follow. The search
  // tells them apart by index.
  size_t goal = points.size() - 1;
  for (const Footprint& footprint : footprints) footprint.AddCorners(radius, points);
  struct Node {
    NavigationMesh::Place place{};
    float length = INFINITY;
    size_t before = 0;
    bool isDone = false;
  };
  std::vector<Node> nodes(points.size());
  for (size_t i = 0; i < points.size(); ++i) {
    auto place = mesh.Nearest(points[i]);
    Vector3 aside = place ? place->point - points[i] : Vector3::One;
    aside.y = 0;
    // An obstacle's corner off the mesh, such as one within a wall, is done from the start and so
    // never used. Turns are kept in any case.
    nodes[i].isDone = i > goal && aside.Length() > gap;
    if (place) nodes[i].place = *place;
  }
  nodes[0].length = 0;
  for (;;) {
    size_t next = points.size();
    for (size_t i = 0; i < nodes.size(); ++i)
      if (!nodes[i].isDone && nodes[i].length < (next < nodes.size() ? nodes[next].length : INFINITY))
        next = i;
    // No way around: stay on the old one until something gives way.
    if (next == nodes.size()) return corners[0];
    if (next == goal) break;
    nodes[next].isDone = true;
    for (size_t i = 1; i < nodes.size(); ++i) {
      float length = nodes[next].length + Vector3::Distance(points[next], points[i]);
      // Turns lie on the rim of the mesh, where it often says no; the way itself is clear.
      const bool isOnTheWay = i <= goal && i == next + 1;
      if (nodes[i].isDone || length >= nodes[i].length || !isFree(points[next], points[i]) ||
          !(isOnTheWay || mesh.IsClear(nodes[next].place, nodes[i].place.point)))
        continue;
      nodes[i].length = length;
      nodes[i].before = next;
    }
  }
  // Goes back from the goal to the node that comes right after the agent, whose index is 0.
  size_t step = goal;
  while (nodes[step].before != 0) step = nodes[step].before;
  return points[step];
}

}  // namespace Engine
