/*
 * Plans and follows a way over navigation surfaces. SetDestination picks a surface and stores the
 * polygons of a route; DesiredVelocity then lets FollowMesh bring that list up to date, finds the
 * corners ahead, bends the way around obstacles and returns a velocity, moving nothing itself.
 * Route and corners are in the surface's space, while targets and results are in world space.
 */
#include "Engine/Navigation/NavigationAgent.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Navigation/WayAround.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Nearer than this, a point is reached.
constexpr float arrival = 0.01f;

}  // namespace

// Where a way begins and should end, on one surface.
struct NavigationAgent::Start {
  NavigationSurface* surface;
  NavigationMesh::Place from, to;
};

Vector3 NavigationAgent::Position() const { return _position.value_or(GetTransform().Position()); }

std::optional<NavigationAgent::Start> NavigationAgent::FindStart(const Vector3& target) const {
  // The first surface with a place for both ends wins, so a way stays on one surface.
  for (NavigationSurface* surface : App::Current().System<NavigationWorld>().surfaces) {
    const NavigationMesh* mesh = surface->Mesh();
    if (!mesh) continue;
    auto from = mesh->Nearest(surface->ToSurface(Position()));
    auto to = mesh->Nearest(surface->ToSurface(target));
    if (from && to) return Start{surface, *from, *to};
  }
  return std::nullopt;
}

bool NavigationAgent::SetDestination(const Vector3& target) {
  // Cleared first, so that a failed search does not leave the old route in use.
  _polygons.clear();
  auto start = FindStart(target);
  if (!start) return false;
  auto route = start->surface->Mesh()->FindRoute(start->from, start->to);
  _surface = start->surface;
  _version = start->surface->Version();
  _polygons = std::move(route.polygons);
  _target = target;
  // May differ from the target; _target keeps the point asked for, so that planning anew aims at
  // it again.
  _end = route.end;
  return HasPath();
}

Vector3 NavigationAgent::Destination() const { return HasPath() ? _surface->ToWorld(_end) : Position(); }

// Leaves the agent's own route alone, so it can be asked on the way. Without a route, corners ends
// up empty.
PathStatus NavigationAgent::FindPath(const Vector3& target, std::vector<Vector3>* corners) const {
  if (corners) corners->clear();
  auto start = FindStart(target);
  if (!start) return PathStatus::Invalid;
  const NavigationMesh& mesh = *start->surface->Mesh();
  const auto& route = mesh.FindRoute(start->from, start->to, corners != nullptr);
  if (route.polygons.empty()) return PathStatus::Invalid;
  if (corners)
    for (const Vector3& corner : mesh.FindCorners(start->from.point, route.end, route.polygons))
      corners->push_back(start->surface->ToWorld(corner));
  return route.isComplete ? PathStatus::Complete : PathStatus::Partial;
}

// Forgets what lies behind; plans anew where it left its way or the mesh changed.
bool NavigationAgent::FollowMesh() {
  if (!HasPath()) return false;
  if (_surface->Version() == _version) {
    auto place = _surface->Mesh()->Nearest(_surface->ToSurface(Position()));
    auto here = place ? std::find(_polygons.begin(), _polygons.end(), place->polygon) : _polygons.end();
    if (here != _polygons.end()) {
      // Keeps the polygon the agent stands on as the first: with 4, 7, 9 and the agent on 7, it
      // leaves 7, 9.
      _polygons.erase(_polygons.begin(), here);
      return true;
    }
  }
  return SetDestination(Vector3(_target));
}

Vector3 NavigationAgent::DesiredVelocity() {
  // FollowMesh comes last because it may plan anew, which a stopped agent should not cause.
  if (_stopped || !IsLive() || !FollowMesh()) return {};
  if (Vector3::Distance(Destination(), Position()) < stoppingDistance) return {};
  Vector3 from = _surface->ToSurface(Position());
  auto flat = [&](const Vector3& point) { return Vector3{point.x - from.x, 0, point.z - from.z}; };
  auto corners = _surface->Mesh()->FindCorners(from, _end, _polygons);
  // A corner underfoot gives no direction to head in.
  std::erase_if(corners, [&](const Vector3& corner) { return flat(corner).Length() < arrival; });
  if (corners.empty()) return {};
  const auto& obstacles = App::Current().System<NavigationWorld>().obstacles;
  Vector3 way = flat(WayAroundObstacles(*_surface, obstacles, from, corners));
  // Not past the end within one frame.
  float frame = std::max(App::Current().clock.DeltaTime(), 1e-4f);
  // Slows down only for the last corner: with 0.05 to go and a frame of 0.02, the pace is at most
  // 2.5. The lower bound on the frame avoids dividing by 0.
  float pace = corners.size() == 1 ? std::min(speed, way.Length() / frame) : speed;
  return _surface->DirectionToWorld(way.Normalized() * pace);
}

}  // namespace Engine
