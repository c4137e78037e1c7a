#pragma once

#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class EnemyController;
class PlayerController;

// Where creatures hurt the player by touching. Has a trigger beside it, below the player.
class PlayerDamageReceiver : public Engine::Component, public Engine::ContactListener2D {
 public:
  float damageInterval = 1;  // seconds, for each creature

  PlayerController& player() const;

  void OnContactEnter(const Engine::Contact2D& contact) override { Touch(contact); }
  void OnContactStay(const Engine::Contact2D& contact) override { Touch(contact); }

 private:
  struct Hurt {
    Engine::Ref<EnemyController> by;
    double time;
  };
  void Touch(const Engine::Contact2D& contact);

  std::vector<Hurt> _hurts;  // the last one by each
};

}  // namespace Kelbo
