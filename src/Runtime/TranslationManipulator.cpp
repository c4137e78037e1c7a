#include "Runtime/TranslationManipulator.h"

#include <algorithm>

#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

using Engine::Vector3;

static Vector3 PositionOf(const Instance& instance) { return instance.GetInstanceTransform().Position(); }

// From a step above, so that what is sunk in the ground counts as standing on it.
static std::optional<float> FindGround(const WorldRaycaster& raycaster, Vector3 position) {
  const auto ground = raycaster.RaycastLevel(Engine::Ray(position + Vector3::Up, Vector3::Down));
  return ground ? std::optional(ground->position.y) : std::nullopt;
}

TranslationManipulator::TranslationManipulator(const WorldRaycaster& raycaster, Instance& instance,
                                               std::vector<Engine::Ref<Instance>> otherInstances,
                                               bool modifyAll)
    : _raycaster(raycaster),
      _plane(Vector3::Up, PositionOf(instance)),
      _current{&instance, LiftOf(instance)} {
  if (!modifyAll) return;
  for (const auto& other : otherInstances)
    if (other) _others.push_back({other, LiftOf(*other)});
}

// Worlds without ground below have it at 0, as a rule.
float TranslationManipulator::LiftOf(const Instance& instance) const {
  const Vector3 position = PositionOf(instance);
  return std::max(position.y - FindGround(_raycaster, position).value_or(0), 0.0f);
}

std::optional<Vector3> TranslationManipulator::FindTarget(Engine::Vector2 point) const {
  // What hangs in the air is under the finger itself, not its shadow.
  const Vector3 lift = Vector3::Up * _current.lift;
  Engine::Ray ray = _raycaster.GetRay(point);
  ray.origin = ray.origin - lift;
  if (const auto surface = _raycaster.RaycastLevel(ray)) {
    constexpr float upward = 0.5f, fromWall = 0.3f;
    if (surface->normal.y >= upward) return surface->position + lift;
    // A wall: at its foot.
    const Vector3 before = surface->position + surface->normal * fromWall;
    if (const auto foot = _raycaster.RaycastLevel(Engine::Ray(before, Vector3::Down)))
      return foot->position + lift;
  }
  const auto level = _raycaster.RaycastPlane(point, _plane);
  return level ? std::optional(level->position) : std::nullopt;
}

std::vector<Engine::Ref<Instance>> TranslationManipulator::ProcessGesture(const Gesture& gesture) {
  if (gesture.type != InputGesture::Drag || !_current.instance) return {};
  const auto target = FindTarget(gesture.position);
  if (!target) return {};
  const Vector3 before = PositionOf(*_current.instance);
  _current.instance->SetPosition(*target);
  // It may not have gone all the way.
  const Vector3 moved = PositionOf(*_current.instance) - before;
  std::vector<Engine::Ref<Instance>> all;
  for (const Moved& other : _others) {
    if (!other.instance) continue;
    Vector3 place = PositionOf(*other.instance) + moved;
    if (const auto ground = FindGround(_raycaster, place - Vector3::Up * other.lift))
      place.y = *ground + other.lift;
    other.instance->SetPosition(place);
    all.push_back(other.instance);
  }
  all.push_back(_current.instance);
  return all;
}

}  // namespace Kelbo
