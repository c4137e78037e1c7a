#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <span>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Ray.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/QueryFilter.h"

namespace Engine {

class App;
class Simulation;

struct RayHit {
  Ref<Collider> collider;
  Vector3 point, normal;
  float distance = 0;
};

// The app's 3D physics. Queries see all colliders as they are now, also those
// made or moved in this frame, and none that is being destroyed.
class PhysicsWorld {
 public:
  static constexpr float Endless = std::numeric_limits<float>::infinity();

  explicit PhysicsWorld(App& app);
  PhysicsWorld(const PhysicsWorld&) = delete;
  ~PhysicsWorld();

  Vector3 gravity{0, -9.81f, 0};

  // Casts pass over colliders that they start inside; a ray without a direction
  // hits nothing.
  std::optional<RayHit> Raycast(const Ray& ray, float distance = Endless, QueryFilter filter = {});
  std::optional<RayHit> SphereCast(const Ray& ray, float radius, float distance = Endless,
                                   QueryFilter filter = {});
  // One hit for each collider, the nearest first, as many as there is room for.
  // Return how many they wrote.
  size_t RaycastAll(const Ray& ray, std::span<RayHit> hits, float distance = Endless,
                    QueryFilter filter = {});
  size_t SphereCastAll(const Ray& ray, float radius, std::span<RayHit> hits, float distance = Endless,
                       QueryFilter filter = {});

  // In the order in which they were created.
  size_t OverlapSphere(const Vector3& center, float radius, std::span<Ref<Collider>> found,
                       QueryFilter filter = {});
  // False once the rays of this frame came across a crowd's worth of things: who can do without
  // looking waits for the next frame.
  bool HasTimeToLook() const;
  // So much lies in one place that some of it passes through, or does not look.
  bool IsOverfull() const;

  Simulation& GetSimulation() const { return *_simulation; }

 private:
  std::unique_ptr<Simulation> _simulation;
};

}  // namespace Engine
