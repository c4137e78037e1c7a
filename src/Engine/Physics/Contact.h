#pragma once

#include <span>

#include "Engine/Math/Vector3.h"

namespace Engine {

class Collider;

struct ContactPoint {
  Vector3 position;
  Vector3 normal;  // out of the other collider, towards the receiver
};

struct Contact {
  Collider& collider;  // the receiver's
  Collider& other;
  // At least one of the two is a trigger; then there are no points.
  bool isTrigger;
  // Only while they touch; valid during the call.
  std::span<const ContactPoint> points;
};

// Implemented by components on a collider's object or on its body's object.
// The calls come after each physics step, in the order in which the colliders
// were created: all that begins or lasts, then all that ended. A collider that
// is destroyed ends its contacts while it can still be read.
class ContactListener {
 public:
  virtual ~ContactListener() = default;
  virtual void OnContactEnter(const Contact&) {}
  // In each later step, while they touch.
  virtual void OnContactStay(const Contact&) {}
  virtual void OnContactExit(const Contact&) {}
};

}  // namespace Engine
