#include "Runtime/WorldRaycaster.h"

#include "Behaviours/InstanceCollisions.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Camera.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

using Surface = WorldRaycaster::Surface;
using LayerData::RaycastMask;

Engine::PhysicsWorld& Physics() { return Engine::App::Current().System<Engine::PhysicsWorld>(); }

// Coins and the like are found, but stand in nobody's way.
Engine::QueryFilter Layers(RaycastMask mask) {
  return {.layers = LayerData::GetMask(mask), .withTriggers = mask != RaycastMask::Obstacles};
}

std::optional<Surface> Cast(const Engine::Ray& ray, float distance, RaycastMask mask) {
  const auto hit = Physics().Raycast(ray, distance, Layers(mask));
  if (!hit) return std::nullopt;
  return Surface{hit->point, hit->normal, &hit->collider->Object()};
}

WorldRayHitResult ToResult(const Engine::RayHit& hit) {
  Instance* instance = InstanceCollisionDetector::FindInstance(*hit.collider);
  return {instance != nullptr, hit.point, hit.normal, instance};
}

}  // namespace

Engine::Vector3Int GetNormalVector(PlaneDirection direction) {
  switch (direction) {
    case PlaneDirection::Right:
      return Engine::Vector3Int::Right;
    case PlaneDirection::Forward:
      return Engine::Vector3Int::Forward;
    default:
      return Engine::Vector3Int::Up;
  }
}

void WorldRaycaster::Describe(Engine::Fields<WorldRaycaster>& f) {
  f.Base<Engine::Asset>()
      .Field("raycastDistance", &WorldRaycaster::raycastDistance)
      .Field("raycastRadius", &WorldRaycaster::raycastRadius);
}

void WorldRaycaster::UpdateVoidPlaneSettings(PlaneDirection direction, float distance) {
  voidPlane.normal = Engine::Vector3(GetNormalVector(direction));
  voidPlane.distance = distance;
}

// ---- From a point on the screen

// Without a camera, one that hits nothing.
Engine::Ray WorldRaycaster::GetRay(Engine::Vector2 screenPoint) const {
  const Engine::Camera* camera = Engine::Camera::Main();
  return camera ? camera->ScreenToRay(screenPoint) : Engine::Ray({}, {});
}

std::optional<Surface> WorldRaycaster::Raycast(Engine::Vector2 screenPoint) const {
  return Cast(GetRay(screenPoint), raycastDistance, RaycastMask::Normal);
}

std::optional<Surface> WorldRaycaster::RaycastLevel(Engine::Vector2 screenPoint) const {
  return RaycastLevel(GetRay(screenPoint));
}

std::optional<Engine::Vector3> WorldRaycaster::RaycastFilterLevel(Engine::Vector2 screenPoint) const {
  const auto hit = Raycast(screenPoint);
  if (hit && !(LayerData::MaskOf(hit->object->Layer()) & LayerData::GetMask(RaycastMask::Terrain)))
    return std::nullopt;
  const auto surface = hit ? hit : RaycastPlane(screenPoint, voidPlane);
  return surface ? std::optional(surface->position) : std::nullopt;
}

std::optional<Surface> WorldRaycaster::RaycastPlane(Engine::Vector2 screenPoint,
                                                    const Engine::Plane& plane) const {
  return RaycastPlane(GetRay(screenPoint), plane);
}

std::optional<WorldRaycaster::InstanceHit> WorldRaycaster::RayOrSphereCastInstances(
    Engine::Vector2 screenPoint) const {
  const Engine::Ray ray = GetRay(screenPoint);
  const auto filter = Layers(RaycastMask::Instance);
  auto hit = Physics().Raycast(ray, raycastDistance, filter);
  if (!hit) hit = Physics().SphereCast(ray, raycastRadius, raycastDistance, filter);
  Instance* instance = hit ? InstanceCollisionDetector::FindInstance(*hit->collider) : nullptr;
  if (!instance) return std::nullopt;
  return InstanceHit{instance, hit->point};
}

std::vector<Engine::Ref<Instance>> WorldRaycaster::RayOrSphereCastAllInstances(
    Engine::Vector2 screenPoint) const {
  const Engine::Ray ray = GetRay(screenPoint);
  const auto filter = Layers(RaycastMask::Instance);
  size_t count = Physics().RaycastAll(ray, _hits, raycastDistance, filter);
  if (count == 0) count = Physics().SphereCastAll(ray, raycastRadius, _hits, raycastDistance, filter);
  std::vector<Engine::Ref<Instance>> instances;
  for (const Engine::RayHit& hit : std::span(_hits).first(count))
    if (auto* instance = hit.collider->Object().GetInParents<Instance>()) instances.emplace_back(instance);
  return instances;
}

Instance* WorldRaycaster::FindUnder(Engine::Vector2 screenPoint) const {
  const auto hit = Raycast(screenPoint);
  return hit ? hit->object->GetInParents<Instance>() : nullptr;
}

// ---- Along a ray

std::optional<Surface> WorldRaycaster::RaycastLevel(const Engine::Ray& ray) const {
  return Cast(ray, raycastDistance, RaycastMask::Terrain);
}

std::optional<Surface> WorldRaycaster::RaycastLevelOrVoid(const Engine::Ray& ray) const {
  const auto level = RaycastLevel(ray);
  const auto plane = RaycastPlane(ray, voidPlane);
  const auto distance = [&](const Surface& surface) { return (surface.position - ray.origin).Length(); };
  return !plane || (level && distance(*level) <= distance(*plane)) ? level : plane;
}

std::optional<Surface> WorldRaycaster::RaycastObstacles(const Engine::Ray& ray) const {
  return Cast(ray, raycastDistance, RaycastMask::Obstacles);
}

std::optional<Surface> WorldRaycaster::RaycastPlane(const Engine::Ray& ray, const Engine::Plane& plane) {
  const auto distance = plane.Intersect(ray);
  if (!distance || *distance <= 0) return std::nullopt;
  return Surface{ray.At(*distance), plane.normal, nullptr};
}

// ---- For rules

std::optional<Engine::RayHit> WorldRaycaster::RaycastLevel(const WorldRay& ray) const {
  return Physics().Raycast(ray.ray, ray.length, Layers(RaycastMask::Terrain));
}

WorldRayHitResult WorldRaycaster::RaycastInstances(const WorldRay& ray) const {
  const auto hit = Physics().Raycast(ray.ray, ray.length, Layers(RaycastMask::Instance));
  return hit ? ToResult(*hit) : WorldRayHitResult();
}

std::vector<WorldRayHitResult> WorldRaycaster::RaycastAllInstances(const WorldRay& ray) const {
  const size_t count = Physics().RaycastAll(ray.ray, _hits, ray.length, Layers(RaycastMask::Instance));
  std::vector<WorldRayHitResult> results;
  for (const Engine::RayHit& hit : std::span(_hits).first(count))
    if (WorldRayHitResult result = ToResult(hit); result.hit) results.push_back(result);
  return results;
}

WorldRayHitResult WorldRaycaster::RaycastTaggedInstances(const WorldRay& ray, const Tags& tags) const {
  for (const WorldRayHitResult& result : RaycastAllInstances(ray))
    if (InstancePropertyTags::Matches(tags, *result.instance)) return result;
  return {};
}

// ---- PaintPlaneState

void PaintPlaneState::SetPlaneDirection(PlaneDirection direction) {
  if (direction == _currentDirection) return;
  _currentDirection = direction;
  UpdatePaintPlaneSettings();
}

void PaintPlaneState::SetPlaneDistance(int distance) {
  if (distance == CurrentDistance()) return;
  _planeDistances[size_t(_currentDirection)] = distance;
  UpdatePaintPlaneSettings();
}

void PaintPlaneState::UpdatePaintPlaneSettings() {
  worldRaycaster->UpdateVoidPlaneSettings(_currentDirection, float(CurrentDistance()));
  onPlaneUpdated();
}

}  // namespace Kelbo
