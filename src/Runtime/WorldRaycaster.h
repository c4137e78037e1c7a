#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Math/Plane.h"
#include "Engine/Math/Vector3Int.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/WorldRay.h"

namespace Kelbo {

class Tags;

enum class PlaneDirection { Right, Up, Forward };
Engine::Vector3Int GetNormalVector(PlaneDirection direction);

// Finds what a point on the screen or a ray of a rule means. Nothing is a miss.
class WorldRaycaster final : public StatefulObject {
 public:
  struct Surface {
    Engine::Vector3 position, normal;
    Engine::Ref<Engine::SceneObject> object;  // absent on a plane
  };
  struct InstanceHit {
    Engine::Ref<Instance> instance;
    Engine::Vector3 position;
  };
  static void Describe(Engine::Fields<WorldRaycaster>& f);

  float raycastDistance = 1000;
  float raycastRadius = 0.5f;  // how near a touch counts for an instance

  // Where touches go that miss the level.
  Engine::Plane voidPlane;
  void UpdateVoidPlaneSettings(PlaneDirection direction, float distance);

  // ---- From a point on the screen
  Engine::Ray GetRay(Engine::Vector2 screenPoint) const;
  std::optional<Surface> Raycast(Engine::Vector2 screenPoint) const;
  std::optional<Surface> RaycastLevel(Engine::Vector2 screenPoint) const;
  // Nothing if an instance stands before the level.
  std::optional<Engine::Vector3> RaycastFilterLevel(Engine::Vector2 screenPoint) const;
  std::optional<Surface> RaycastPlane(Engine::Vector2 screenPoint, const Engine::Plane& plane) const;
  // The first under the point, or near it. For games: what has no "Touch" counts as nothing.
  std::optional<InstanceHit> RayOrSphereCastInstances(Engine::Vector2 screenPoint) const;
  // For makers, who can touch all that stands there. The nearest first, once for each of their colliders.
  std::vector<Engine::Ref<Instance>> RayOrSphereCastAllInstances(Engine::Vector2 screenPoint) const;
  // The same, but only what the point itself meets first. Null for none.
  Instance* FindUnder(Engine::Vector2 screenPoint) const;

  // ---- Along a ray
  std::optional<Surface> RaycastLevel(const Engine::Ray& ray) const;
  std::optional<Surface> RaycastLevelOrVoid(const Engine::Ray& ray) const;
  std::optional<Surface> RaycastObstacles(const Engine::Ray& ray) const;
  // From either side.
  static std::optional<Surface> RaycastPlane(const Engine::Ray& ray, const Engine::Plane& plane);

  // ---- For rules; as far as the ray is long
  std::optional<Engine::RayHit> RaycastLevel(const WorldRay& ray) const;
  // With the instance if one was hit.
  WorldRayHitResult RaycastInstances(const WorldRay& ray) const;
  std::vector<WorldRayHitResult> RaycastAllInstances(const WorldRay& ray) const;
  // The nearest that the tags mean.
  WorldRayHitResult RaycastTaggedInstances(const WorldRay& ray, const Tags& tags) const;

 private:
  // Reused by each cast that finds several.
  mutable std::vector<Engine::RayHit> _hits{1000};
};

// The plane on which the editor paints.
class PaintPlaneState final : public StatefulObject {
 public:
  // Has the plane as its void plane.
  SharedState<WorldRaycaster> worldRaycaster;
  Engine::Event<> onPlaneUpdated;

  PlaneDirection CurrentDirection() const { return _currentDirection; }
  // Each direction has its own.
  int CurrentDistance() const { return _planeDistances[size_t(_currentDirection)]; }
  Engine::Vector3Int PlaneNormal() const { return GetNormalVector(_currentDirection); }
  void SetPlaneDirection(PlaneDirection direction);
  void SetPlaneDistance(int distance);
  void IncrementDistance() { SetPlaneDistance(CurrentDistance() + 1); }
  void DecrementDistance() { SetPlaneDistance(CurrentDistance() - 1); }
  // Locked, the camera does not turn it.
  bool IsLocked() const { return _isLocked; }
  void SetLocked(bool locked) { _isLocked = locked; }
  void UpdatePaintPlaneSettings();

 private:
  PlaneDirection _currentDirection = PlaneDirection::Up;
  int _planeDistances[3] = {};
  bool _isLocked = false;
};

}  // namespace Kelbo
