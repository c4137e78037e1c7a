#pragma once

#include <gmock/gmock.h>

#include "Behaviours/EffectProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/TravelProperties.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/RigidBody.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {

// A box that stays where it is put.
class InstanceBox final : public InstanceProperty {
 public:
  void OnInitialized() override {
    auto& body = Object().AddComponent<Engine::RigidBody>();
    body.useGravity = false;
    body.lockPosition = body.lockRotation = {true, true, true};
    Object().AddChild("Box").AddComponent<Engine::BoxCollider>().SetSize(Engine::Vector3::One * 0.9f);
  }
};
class PropertyBox final : public PropertyFor<InstanceBox> {
 public:
  PropertyBox() : PropertyFor("a2000000-0000-4000-8000-000000000001", "") {}
};

// The hero, coins and gates are boxes that notice contacts.
class BodiesGame : public PlayGame, public testing::Test {
 protected:
  BodiesGame() {
    RegisterEffectProperties(app.assets);
    RegisterTravelProperties(app.assets);
    box = app.assets.Declare<PropertyBox>("Box");
    collisions = app.assets.Declare<CollisionsProperty>("Collisions");
    for (const auto& entity : {hero, coin, gate}) {
      entity->AddProperty(box);
      entity->AddProperty(collisions);
    }
  }

  // A frame with one physics step.
  void Frame() { app.RunFrame(app.clock.physicsStep); }
  static void Move(Instance& instance, float x) { instance.SetPosition({x, 0, 0}); }
  InstanceCollisions& Touched(std::string_view guid) { return *Find(guid).GetProperty<InstanceCollisions>(); }

  std::shared_ptr<PropertyBox> box;
  std::shared_ptr<CollisionsProperty> collisions;
};

}  // namespace Kelbo
