#pragma once

#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class RigidBody;
}

namespace Kelbo {

// Moves an instance through its rigid body where it has one. Degrees.
class InstanceTransform final : public Engine::Component {
 public:
  Engine::Vector3 Position() const;
  void SetPosition(Engine::Vector3 world);
  Engine::Vector3 LocalPosition() const;
  void SetLocalPosition(Engine::Vector3 local);
  Engine::Quaternion Rotation() const;
  void SetRotation(Engine::Vector3 degrees);
  Engine::Vector3 LocalRotation() const;
  void SetLocalRotation(Engine::Vector3 degrees);
  Engine::Vector3 TransformPoint(Engine::Vector3 local) const;
  Engine::Vector3 InverseTransformPoint(Engine::Vector3 world) const;
  // Looks the rigid body up again.
  void Reload();

 private:
  Engine::Ref<Engine::RigidBody> _rigidbody;
};

}  // namespace Kelbo
