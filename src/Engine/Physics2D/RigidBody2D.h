#pragma once

#include <optional>

#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

class b2Body;

namespace Engine {

// Moves its object in the plane of x and y; nothing turns it, and nothing pulls
// it down. Like that of a body in space, its position is ahead of the transform
// until the next step, and what is written to the transform reaches it before.
class RigidBody2D : public Component {
 public:
  // Walls do not stop it, and it pushes others.
  bool isKinematic = false;
  // Between two steps the transform goes evenly from one place to the next.
  bool isInterpolated = false;

  Vector2 Position() const;
  // To another place at once, past all that lies between.
  void SetPosition(const Vector2& position);
  // In the next step, as far as nothing is in the way.
  void MoveTo(const Vector2& position) { _moveTo = position; }
  Vector2 Velocity() const;
  void SetVelocity(const Vector2& velocity);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class Simulation2D;

  std::optional<Vector2> _moveTo;
  Vector2 _firstVelocity;

  b2Body* _body = nullptr;
  Vector2 _previous;  // before the last step
  Vector2 _shown;     // what could be read from the transform when it was last written
  uint32_t _version = 0;
};

}  // namespace Engine
