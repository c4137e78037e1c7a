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

// Most ways are short and free, and cost next to nothing like this.
bool CreatureAgent::CanGoStraight() {
  for (Engine::NavigationSurface* surface :
       Engine::App::Current().System<Engine::NavigationWorld>().surfaces) {
    const Engine::NavigationMesh* mesh = surface->Mesh();
    if (!mesh) continue;
    const auto from = mesh->Nearest(surface->ToSurface(Position()));
    const auto to = mesh->Nearest(surface->ToSurface(_target));
    if (!from || !to || !mesh->IsClear(*from, to->point)) continue;
    _corners.assign(1, surface->ToWorld(to->point));
    return true;
  }
  return false;
}

void CreatureAgent::Plan() {
  if (!CanGoStraight()) Object().GetOrAdd<Engine::NavigationAgent>().FindPath(_target, &_corners);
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
