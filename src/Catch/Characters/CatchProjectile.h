#pragma once

#include "Engine/Math/Vector2.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Flies on until it meets the player or its time is over. Has a body beside it.
class CatchProjectile : public Engine::Component, public Engine::ContactListener2D {
 public:
  float lifetime = 3;  // seconds
  float speed = 4;
  float damage = 10;

  void Init(const Engine::Vector2& direction);
  void OnUpdate() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;

 private:
  Engine::Vector2 _direction;
};

}  // namespace Kelbo
