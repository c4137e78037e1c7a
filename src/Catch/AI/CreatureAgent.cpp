#include "Catch/AI/CreatureAgent.h"

#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

using Engine::Vector3;

// A target that moves less leaves the way as it is, but for its end.
static constexpr float replanDistance = 0.4f;

Vector3 CreatureAgent::Position() const { return GetTransform().Position(); }

void CreatureAgent::SetDestination(const Vector3& target) {
  const bool isNear = _hasTarget && (target - _target).SquaredLength() < replanDistance * replanDistance;
  // At the end of its way it goes on to where the target is by now.
  if (isNear && Position() == _place && (HasPath() || target == _target)) return;
  _target = target;
  _hasTarget = true;
  Plan();
}

std::optional<Vector3> CreatureAgent::FindStraightWay(const Vector3& from, const Vector3& to) {
  for (Engine::NavigationSurface* surface :
       Engine::App::Current().System<Engine::NavigationWorld>().surfaces) {
    const Engine::NavigationMesh* mesh = surface->Mesh();
    if (!mesh) continue;
    const auto start = mesh->Nearest(surface->ToSurface(from));
    const auto end = mesh->Nearest(surface->ToSurface(to));
    if (start && end && mesh->IsClear(*start, end->point)) return surface->ToWorld(end->point);
  }
  return std::nullopt;
}

void CreatureAgent::Plan() {
  // Most ways are short and free, and cost next to nothing like this.
  if (const auto end = FindStraightWay(Position(), _target))
    _corners.assign(1, *end);
  else
    Object().GetOrAdd<Engine::NavigationAgent>().FindPath(_target, &_corners);
  _next = 0;
  _place = Position();
}

void CreatureAgent::OnUpdate() {
  _velocity = {};
  const float seconds = Engine::App::Current().clock.DeltaTime();
  if (!HasPath() || seconds <= 0) return;
  if (Position() != _place) Plan();
  const Vector3 start = Position();
  Vector3 place = start;
  for (float way = speed * seconds; HasPath() && way > 0;) {
    const Vector3 corner(_corners[_next].XY(), start.z);
    const float distance = Vector3::Distance(place, corner);
    place = Vector3::MoveTowards(place, corner, way);
    way -= distance;
    if (way >= 0) ++_next;
  }
  if (place == start) return;
  _velocity = (place - start) / seconds;
  GetTransform().SetPosition(place);
  _place = Position();
}

void CreatureAgent::OnDisabled() { Forget(); }

void CreatureAgent::Forget() {
  _hasTarget = false;
  _velocity = {};
  _corners.clear();
  _next = 0;
}

}  // namespace Kelbo
