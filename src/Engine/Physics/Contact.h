#pragma once

#include <span>

#include "Engine/Math/Vector3.h"

namespace Engine {

class Collider;
class Collider2D;

struct ContactPoint {
  Vector3 position;
  Vector3 normal;  // out of the other collider, towards the receiver
};

template <class AnyCollider>
struct ContactOf {
  AnyCollider& collider;  // the receiver's
  AnyCollider& other;
  // At least one of the two is a trigger; then there are no points.
  bool isTrigger;
  // Only while they touch; valid during the call.
  std::span<const ContactPoint> points;
};

// Implemented by components on a collider's object or on its body's object.
// The calls come after each physics step, in the order in which the colliders
// were created: all that begins or lasts, then all that ended. A collider that
// is destroyed ends its contacts while it can still be read.
template <class AnyCollider>
class ContactListenerOf {
 public:
  virtual ~ContactListenerOf() = default;
  virtual void OnContactEnter(const ContactOf<AnyCollider>&) {}
  // In each later step, while they touch.
  virtual void OnContactStay(const ContactOf<AnyCollider>&) {}
  virtual void OnContactExit(const ContactOf<AnyCollider>&) {}
};

using Contact = ContactOf<Collider>;
using Contact2D = ContactOf<Collider2D>;
using ContactListener = ContactListenerOf<Collider>;
using ContactListener2D = ContactListenerOf<Collider2D>;

}  // namespace Engine
