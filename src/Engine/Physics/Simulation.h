#pragma once

#include <array>
#include <limits>
#include <span>
#include <unordered_map>
#include <vector>

#include "Engine/Physics/ColliderShape.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Physics/Seams.h"
#include "Engine/Physics/Surroundings.h"
#include "Engine/Physics/TouchBook.h"

namespace Engine {

class SceneObject;
struct ColliderGroup;

// A collider as the simulation has it.
struct SimulatedCollider {
  Collider* collider;
  ColliderGroup* group;
  size_t index;  // in its group
  std::unique_ptr<ColliderShape> shape;
  // Its own, unless it is a solid part of a body.
  std::unique_ptr<btCollisionObject> object;
};

// All colliders of one scene object: they move, turn and scale together.
struct ColliderGroup {
  SceneObject* object;
  size_t index;
  std::vector<std::unique_ptr<SimulatedCollider>> colliders;
  SimulatedBody* body = nullptr;
  // From the body, or in the world where there is none.
  Pose pose;
  Vector3 scale;
  uint32_t version = 0;
  // Its colliders or its body changed.
  bool isStale = true;
};

struct SimulatedBody {
  RigidBody* component;
  size_t index;
  std::unique_ptr<btCollisionShape> compound;
  std::unique_ptr<btRigidBody> bullet;
  std::vector<ColliderGroup*> groups;
  std::vector<SimulatedCollider*> colliders;
  // Those that others touch, in the order in which Bullet numbers them.
  std::vector<SimulatedCollider*> solids;
  // What it was built with.
  BodySettings settings;
  bool isStale = true;

  // Bullet's pose is that of the centre of mass, seen from the body's.
  Pose center;
  Pose pose, previous;
  btTransform lastResult;
  // What was written into the transform, and what could be read there then.
  Pose written, shown;
  uint32_t version = 0;

  std::optional<Vector3> moveTo;
  std::optional<Quaternion> turnTo;
  // Until the next step.
  Vector3 force, acceleration, torque, angularAcceleration;
};

// Joins colliders and bodies with Bullet's world: static colliders and triggers
// are objects of their own, the solid colliders of a body are one.
class Simulation {
 public:
  explicit Simulation(PhysicsWorld& owner);
  ~Simulation();

  int64_t NextSerial() { return ++_lastSerial; }
  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Reshape(Collider& collider);
  void EndContacts(Collider& collider) { _touches.End(collider); }
  void Add(RigidBody& body);
  void Remove(RigidBody& body);

  btBroadphaseInterface& Broadphase() { return _broadphase; }
  const StandingBoxes& GetStandingBoxes() const { return _standingBoxes; }
  // The one that the object's colliders belong to.
  SimulatedBody* FindBody(const SceneObject& object) const;

  // Takes over what changed in the scene since the last call.
  void Sync();
  void Sync(SimulatedBody& body);
  void FollowTransform(SimulatedBody& body);
  // Puts a body elsewhere, without a way between.
  void Place(SimulatedBody& body, const Pose& pose);
  // How far the frame's time is past the end of the step, as a share of a step. Returns how
  // much there was to do: bodies and what each of them met.
  int Step(float seconds, float share);
  void BeginFrame() { _passed = 0; }
  // What searches of this frame came across.
  int64_t Passed() const { return _passed; }
  // The last step left something out.
  bool IsOverfull() const { return _isOverfull; }
  // For a frame without a step.
  void ShowBetweenSteps(float share);

  // Without a shape, it is a ray; a shape does not turn.
  std::vector<RayHit> Cast(const Ray& ray, btConvexShape* shape, float distance, const QueryFilter& filter);
  // No more than the most, those that came first.
  std::vector<Collider*> Overlap(btConvexShape& shape, const Pose& pose, const QueryFilter& filter,
                                 size_t most = std::numeric_limits<size_t>::max());
  // The shortest way out of what the collider fills; nothing if they are apart.
  std::optional<Vector3> WayOut(btConvexShape& shape, const btTransform& pose, const Collider& collider);

 private:
  void SyncMoved();
  void Sync(ColliderGroup& group);
  void Join(ColliderGroup& group, SimulatedBody* body);
  void MarkStale(ColliderGroup& group);
  void MarkStale(SimulatedBody& body);
  void MarkStaleFrom(const SceneObject& object);
  void Build(SimulatedCollider& collider);
  void Place(SimulatedCollider& collider);
  void TakeOut(SimulatedCollider& collider);
  void Build(SimulatedBody& body);
  void BuildShape(SimulatedBody& body);
  void TakeOut(SimulatedBody& body);
  void PlaceTriggers(SimulatedBody& body);
  void WakeAround(btCollisionObject& object);

  void Prepare(SimulatedBody& body, float seconds);
  void TakeResult(SimulatedBody& body);
  void Show(float share, bool isAfterStep);

  std::vector<TouchBook<Collider>::Touch> FindTouches();

  // All colliders whose surroundings the search meets, with this filter.
  template <class Search>
  std::vector<SimulatedCollider*> Candidates(const QueryFilter& filter, Search search);
  std::optional<RayHit> CastRay(const SimulatedCollider& collider, const Ray& ray) const;
  std::optional<RayHit> CastShape(const SimulatedCollider& collider, const Ray& ray, btConvexShape& cast);

  PhysicsWorld& _owner;
  btDefaultCollisionConfiguration _configuration;
  std::unique_ptr<btCollisionDispatcher> _dispatcher;
  Surroundings _broadphase;
  btSequentialImpulseConstraintSolver _solver;
  std::unique_ptr<btDiscreteDynamicsWorld> _world;
  btEmptyShape _nothing;
  StandingBoxes _standingBoxes;

  std::unordered_map<const SceneObject*, std::unique_ptr<ColliderGroup>> _groupsByObject;
  std::vector<ColliderGroup*> _groups;
  std::unordered_map<const SceneObject*, SimulatedBody*> _bodiesByObject;
  std::vector<std::unique_ptr<SimulatedBody>> _bodies;
  // Objects that changed since the last `Sync`.
  std::vector<const SceneObject*> _moved;
  std::vector<const SceneObject*>* const _outerMoved;

  TouchBook<Collider> _touches;
  // Boxes in which all are awake since the last step.
  std::vector<std::pair<btVector3, btVector3>> _wokenCrowds;
  Vector3 _gravity;
  int64_t _lastSerial = 0;
  int64_t _passed = 0;
  bool _isOverfull = false;
};

}  // namespace Engine
