/*
 * Runs the simulation from the app's frame and answers queries about it. The Input phase moves
 * interpolated bodies on between two steps, and the Simulate phase makes a step. Queries first
 * refuse numbers that are not finite and then call Sync, so that they meet the colliders as the
 * scene has them now.
 */
#include "Engine/Physics2D/PhysicsWorld2D.h"

#include <algorithm>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Physics2D/Simulation2D.h"

namespace Engine {

PhysicsWorld2D::PhysicsWorld2D(App& app) : _simulation(std::make_unique<Simulation2D>()) {
  app.frame.Add(FramePhase::Input, [this, &app] {
    float share = app.clock.PhysicsStepShare();
    // From 1 on nothing is shown here; Step writes the transforms itself.
    if (share < 1) _simulation->ShowBetweenSteps(share);
  });
  app.frame.Add(FramePhase::Simulate, [this, &app] {
    _simulation->Step(app.clock.physicsStep, std::min(app.clock.PhysicsStepShare(), 1.0f));
  });
}

PhysicsWorld2D::~PhysicsWorld2D() = default;

std::vector<Collider2D*> PhysicsWorld2D::OverlapCircle(const Vector2& center, float radius,
                                                       QueryFilter filter) {
  std::vector<Collider2D*> found;
  OverlapCircle(center, radius, filter, found);
  return found;
}

void PhysicsWorld2D::OverlapCircle(const Vector2& center, float radius, QueryFilter filter,
                                   std::vector<Collider2D*>& found) {
  found.clear();
  // One NaN or infinity makes the whole sum not finite, so a single test covers all three.
  if (!std::isfinite(center.x + center.y + radius)) return;
  b2CircleShape circle;
  circle.m_radius = radius;
  _simulation->Sync();
  _simulation->Overlap(circle, b2Transform({center.x, center.y}, b2Rot(0)), filter, found);
}

std::vector<CastHit2D> PhysicsWorld2D::BoxCast(const Vector2& center, const Vector2& size, float angle,
                                               const Vector2& way, QueryFilter filter) {
  if (!std::isfinite(center.x + center.y + size.x + size.y + angle + way.x + way.y)) return {};
  b2PolygonShape box;
  // SetAsBox takes half sides. A negative size counts as positive, and a size of 0 still gets a
  // thin box.
  box.SetAsBox(std::max(std::abs(size.x) / 2, b2_linearSlop), std::max(std::abs(size.y) / 2, b2_linearSlop));
  _simulation->Sync();
  return _simulation->Cast(box, b2Transform({center.x, center.y}, b2Rot(angle * RadiansPerDegree)), way,
                           filter);
}

}  // namespace Engine
