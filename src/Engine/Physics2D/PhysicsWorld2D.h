#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Vector2.h"
#include "Engine/Physics/QueryFilter.h"

namespace Engine {

class App;
class Collider2D;
class Simulation2D;

struct CastHit2D {
  Collider2D* collider;
  Vector2 point, normal;
  float distance;
};

// The app's physics in the plane of x and y. Queries see all colliders as they
// are now, and none that is being destroyed; what they give is valid for this
// frame.
class PhysicsWorld2D {
 public:
  explicit PhysicsWorld2D(App& app);
  PhysicsWorld2D(const PhysicsWorld2D&) = delete;
  ~PhysicsWorld2D();

  // In the order in which they were created. A radius of 0 asks about a point.
  std::vector<Collider2D*> OverlapCircle(const Vector2& center, float radius, QueryFilter filter = {});
  // The same in place of what is in the list, for those who ask in every frame.
  void OverlapCircle(const Vector2& center, float radius, QueryFilter filter,
                     std::vector<Collider2D*>& found);
  // Moves a box, turned by so many degrees, on this way. The nearest comes
  // first; what it touches at the start has a distance of 0.
  std::vector<CastHit2D> BoxCast(const Vector2& center, const Vector2& size, float angle, const Vector2& way,
                                 QueryFilter filter = {});

  Simulation2D& GetSimulation() const { return *_simulation; }

 private:
  std::unique_ptr<Simulation2D> _simulation;
};

}  // namespace Engine
