/*
 * Gathers helpers for scene objects: moving bounds between spaces, searching and measuring
 * positions, casting wide rays, and small components that spawn, turn or move things. The free
 * functions keep no state and work on what they are handed, or on the current app's physics. The
 * moving components work through a target that need not be their own object, and scale each step
 * by the frame's time, so speed doesn't depend on the frame rate.
 */
#include "Foundation/SceneObjectUtils.h"

#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Template.h"
#include "Foundation/VectorUtils.h"

namespace Kelbo {

using Engine::App;
using Engine::Bounds;
using Engine::SceneObject;
using Engine::Transform;

Bounds InverseTransformBounds(const Transform& transform, const Bounds& bounds) {
  return {transform.InverseTransformPoint(bounds.center), transform.InverseTransformDirection(bounds.Size())};
}

Bounds ToLocal(const Bounds& bounds, const Transform& root) {
  return {root.InverseTransformPoint(bounds.center), Abs(root.InverseTransformVector(bounds.Size()))};
}

Bounds CalculateColliderBounds(const SceneObject& object) {
  Bounds bounds;
  for (const Engine::Collider* collider : object.AllInChildren<Engine::Collider>()) {
    Bounds local = collider->WorldBounds();
    if (object.Parent()) local = InverseTransformBounds(object.Parent()->transform, local);
    // Turning into the parent's space can make parts of the size negative, so Min may exceed Max
    // on an axis; that is why both corners are taken in one by one.
    bounds.Encapsulate(local.Min());
    bounds.Encapsulate(local.Max());
  }
  return bounds;
}

bool IsChildOrParentOf(const SceneObject& object, const SceneObject& other) {
  return object.IsUnder(other) || other.IsUnder(object);
}

// Climbs to the root first and adds the names on the way back down, so the root's name comes
// first.
std::string GetPath(const SceneObject& object) {
  return (object.Parent() ? GetPath(*object.Parent()) : "") + "/" + object.name;
}

int GetNearestIndex(const std::vector<Engine::Vector3>& positions, Engine::Vector2 position) {
  int nearest = -1;
  float best = 9999999;
  for (size_t i = 0; i < positions.size(); ++i) {
    const float distance = (positions[i].XY() - position).SquaredLength();
    // Squared distances sort like real ones and spare the root. Of equally near positions the
    // earlier one wins, as a tie doesn't replace it.
    if (distance >= best) continue;
    nearest = int(i);
    best = distance;
  }
  return nearest;
}

bool Intersects(const Engine::Plane& plane, Engine::Vector3 lineStart, Engine::Vector3 lineEnd,
                float& fraction) {
  // How much closer to the plane's front the start lies than the end: a start 3 in front and an
  // end 1 behind give 4, and so a fraction of 3 / 4 = 0.75. Zero means the way runs along the
  // plane and a negative value that it goes from back to front; both return false with a fraction
  // of 0, and nothing is divided by zero.
  const float approach = Engine::Vector3::Dot(plane.normal, lineStart - lineEnd);
  fraction = approach > 0 ? plane.SignedDistance(lineStart) / approach : 0;
  return approach > 0 && fraction >= 0 && fraction <= 1;
}

std::vector<Engine::CastHit2D> Raycast2DUtils::WideRaycastAll(Engine::Vector2 startPosition,
                                                              Engine::Vector2 endPosition, float width,
                                                              uint32_t layerMask) {
  const float angle = MirtVector2Utils::GetAngle(startPosition, endPosition);
  // The ray is a very thin box, as tall as the width and turned by the angle of the way, so that
  // its long side lies across it.
  return App::Current().System<Engine::PhysicsWorld2D>().BoxCast(
      startPosition, {0.001f, width}, angle, endPosition - startPosition, {.layers = layerMask});
}

std::optional<Engine::CastHit2D> Raycast2DUtils::WideRaycast(Engine::Vector2 startPosition,
                                                             Engine::Vector2 endPosition, float width,
                                                             uint32_t layerMask) {
  const auto hits = WideRaycastAll(startPosition, endPosition, width, layerMask);
  if (hits.empty()) return {};
  return hits.front();
}

void SetColor(const SceneObject& object, const Engine::Color& color) {
  const Engine::Ref<Engine::MeshRenderer> mesh = object.GetInChildren<Engine::MeshRenderer>();
  mesh->overrides.Set("_BaseColor", color);
}

void Resume(Engine::AudioSource& source) {
  if (source.IsPlaying()) return;
  if (source.Position() > 0)
    source.Unpause();
  else
    source.Play();
}

void EffectSpawner::Spawn(const Engine::Template& effect) {
  const Transform& here = GetTransform();
  effect.InstantiateAt(here.Position(), here.Rotation(), &Object());
  // Destroys the spawner's own object after the lifespan, so a spawner is used up by its first
  // call.
  Object().Destroy(lifespan);
}

void Rotate::OnUpdate() {
  Transform& turned = target->transform;
  const float angle = float(speed) * App::Current().clock.DeltaTime();
  // Multiplying on the right turns about the object's own axis; the other order would use the
  // parent's. A speed of 90 and a frame of 0.02 seconds give 1.8 degrees.
  turned.SetLocalRotation(turned.LocalRotation() * Engine::Quaternion::AngleAxis(angle, rotateAround));
}

// OnUpdate uses the target without asking whether it is set, so it has to be given before the
// first update, here or through the field.
void Translate::Init(Engine::Ref<SceneObject> moved, float unitsPerSecond, Engine::Vector3 towards) {
  target = moved;
  speed = unitsPerSecond;
  direction = towards;
}

void Translate::OnUpdate() {
  Transform& moved = target->transform;
  // Direction isn't normalised: with a speed of 2, a direction of length 3 and a frame of 0.5
  // seconds, the object moves 3 units.
  moved.SetPosition(moved.Position() + direction * speed * App::Current().clock.DeltaTime());
}

void CallbackLogger::Write(const char* callback) const { Engine::Log::Info(callback, this); }

}  // namespace Kelbo
