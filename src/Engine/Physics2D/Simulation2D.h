#pragma once

// Only for .cpp files of this folder: Box2D's headers are heavy.
#include <box2d/b2_distance.h>
#include <box2d/box2d.h>

#include "Engine/Physics/TouchBook.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Physics2D/RigidBody2D.h"

namespace Engine {

// Joins colliders and bodies with Box2D's world. Nothing turns there: shapes are
// laid down as they stand in the scene, on their body or on the ground.
class Simulation2D {
 public:
  Simulation2D();

  int64_t NextSerial() { return ++_lastSerial; }
  void Add(Collider2D& collider);
  void Remove(Collider2D& collider);
  void EndContacts(Collider2D& collider) { _touches.End(collider); }
  void Add(RigidBody2D& body);
  void Remove(RigidBody2D& body);

  // Takes over what changed in the scene since the last call.
  void Sync();
  void FollowTransform(RigidBody2D& body);
  void Place(RigidBody2D& body, const Vector2& position);
  void Step(float seconds, float share);
  // For a frame without a step.
  void ShowBetweenSteps(float share) { Show(share, false); }

  // In place of what is in the list, by age.
  void Overlap(const b2Shape& shape, const b2Transform& pose, const QueryFilter& filter,
               std::vector<Collider2D*>& found);
  std::vector<CastHit2D> Cast(const b2Shape& shape, const b2Transform& pose, const Vector2& way,
                              const QueryFilter& filter);

 private:
  using Touch = TouchBook<Collider2D>::Touch;

  void Show(float share, bool isAfterStep);
  RigidBody2D* OwnerOf(const Collider2D& collider) const;
  void Sync(Collider2D& collider);
  void Build(Collider2D& collider, b2Body& body);
  void InBox(const b2AABB& box, const QueryFilter& filter, std::vector<Collider2D*>& found);
  void FindTouches(std::vector<Touch>& touches);
  void AddTouch(std::vector<Touch>& touches, Collider2D& a, Collider2D& b, std::vector<ContactPoint> points);

  b2World _world{{0, 0}};
  b2Body* _ground;
  // In the order in which they were switched on.
  std::vector<Collider2D*> _colliders;
  std::vector<RigidBody2D*> _bodies;
  // By object; found anew by `Sync`, and kept for its memory.
  std::vector<std::pair<const SceneObject*, RigidBody2D*>> _bodyOn;
  std::vector<RigidBody2D*> _moving;  // in this step; kept for its memory
  TouchBook<Collider2D> _touches;
  // Kept for their memory: what one trigger or cast meets, and all touches of a step.
  std::vector<Collider2D*> _near;
  std::vector<Touch> _found;
  int64_t _lastSerial = 0;
};

}  // namespace Engine
