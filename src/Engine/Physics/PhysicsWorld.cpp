/*
 * Connects the simulation to the app's frame and wraps its queries. The constructor registers two
 * callbacks that hold on to this object: one begins the simulation's frame and may show a state
 * between steps, the other steps it. The casts go through Simulation::Cast, with a sphere or with
 * null for a thin ray, and differ in how much of the result they hand on.
 */
#include "Engine/Physics/PhysicsWorld.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Core/Limits.h"
#include "Engine/Core/StepBudget.h"
#include "Engine/Physics/Simulation.h"

namespace Engine {
namespace {

// Stops at the smaller of the two sizes, so a full span can mean that more was found.
template <class From, class To>
size_t CopyInto(const std::vector<From>& from, std::span<To> to) {
  size_t count = std::min(from.size(), to.size());
  std::copy_n(from.begin(), count, to.begin());
  return count;
}

// Relies on Cast listing the nearest hit first.
std::optional<RayHit> First(const std::vector<RayHit>& hits) {
  return hits.empty() ? std::nullopt : std::optional(hits[0]);
}

}  // namespace

PhysicsWorld::PhysicsWorld(App& app) : _simulation(std::make_unique<Simulation>(*this)) {
  app.frame.Add(FramePhase::Input, [this, &app] {
    _simulation->BeginFrame();
    float share = app.clock.PhysicsStepShare();
    if (share < 1) _simulation->ShowBetweenSteps(share);
  });
  // The capture adds the StepBudget once, during construction; each run then adds the work of its
  // step to it.
  app.frame.Add(FramePhase::Simulate, [this, &app, &budget = app.AddSystem<StepBudget>()] {
    budget.work += _simulation->Step(app.clock.physicsStep, std::min(app.clock.PhysicsStepShare(), 1.0f));
  });
}

// Stands here because deleting the simulation needs its full type, which the header only declares.
PhysicsWorld::~PhysicsWorld() = default;

bool PhysicsWorld::HasTimeToLook() const { return _simulation->Passed() < Limits::passedByRays; }
bool PhysicsWorld::IsOverfull() const { return _simulation->IsOverfull() || !HasTimeToLook(); }

std::optional<RayHit> PhysicsWorld::Raycast(const Ray& ray, float distance, QueryFilter filter) {
  return First(_simulation->Cast(ray, nullptr, distance, filter));
}

std::optional<RayHit> PhysicsWorld::SphereCast(const Ray& ray, float radius, float distance,
                                               QueryFilter filter) {
  btSphereShape sphere(radius);
  return First(_simulation->Cast(ray, &sphere, distance, filter));
}

size_t PhysicsWorld::RaycastAll(const Ray& ray, std::span<RayHit> hits, float distance, QueryFilter filter) {
  return CopyInto(_simulation->Cast(ray, nullptr, distance, filter), hits);
}

size_t PhysicsWorld::SphereCastAll(const Ray& ray, float radius, std::span<RayHit> hits, float distance,
                                   QueryFilter filter) {
  btSphereShape sphere(radius);
  return CopyInto(_simulation->Cast(ray, &sphere, distance, filter), hits);
}

size_t PhysicsWorld::OverlapSphere(const Vector3& center, float radius, std::span<Ref<Collider>> found,
                                   QueryFilter filter) {
  btSphereShape sphere(radius);
  return CopyInto(_simulation->Overlap(sphere, {center, {}}, filter), found);
}

}  // namespace Engine
