#pragma once

#include <gmock/gmock.h>

#include "Behaviours/ControlProperties.h"
#include "Behaviours/EffectProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/MovementKinds.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/RigidBody.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/LayerData.h"
#include "Runtime/PropertyState.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {

// The shape of a usual character, on its feet; or a box of one unit.
class InstanceShape final : public InstanceProperty {
 public:
  inline static bool isBox = false;
  void OnInitialized() override {
    Engine::SceneObject& skin = Object().AddChild("Shape");
    if (isBox) {
      skin.AddComponent<Engine::BoxCollider>().SetCenter({0, 0.5f, 0});
      return;
    }
    auto& capsule = skin.AddComponent<Engine::CapsuleCollider>();
    capsule.SetRadius(0.32f);
    capsule.SetHeight(1.5f);
    capsule.SetCenter({0, 0.75f, 0});
  }
};
class PropertyShape final : public PropertyFor<InstanceShape> {
 public:
  PropertyShape() : PropertyFor("a2000000-0000-4000-8000-000000000002", "") {}
};

class TestStick final : public IJoystick, public Engine::Trackable {
 public:
  Engine::Vector2 position;
  Engine::Vector2 Value() const override { return position; }
  Engine::Vector2 RawValue() const override { return position; }
};

// The hero stands on a level of blocks and is steered by `stick`.
class MovementGame : public PlayGame, public testing::Test {
 protected:
  MovementGame() {
    RegisterEffectProperties(app.assets);
    app.assets.Declare<CollisionsProperty>("Collisions");
    RegisterMovementKinds(app.assets);
    shape = app.assets.Declare<PropertyShape>("Shape");
    level = &app.scenes.Active().Create("Blocks");
    level->SetLayer(LayerData::Terrain);
    Give<PropertyShape, CollisionsProperty, PropertyAudio, PropertyControllable, PropertyControl,
         PropertyJump>(*hero);
  }

  template <class... Kinds>
  void Give(Entity& entity) {
    (entity.AddProperty(app.assets.Get<Kinds>()), ...);
  }
  // What players set, by the name that they read.
  template <class Kind, class T>
  void Set(Entity& entity, std::string_view name, T value) {
    IParameter& parameter = FindParameter<Kind>(entity, name);
    if constexpr (std::is_enum_v<T>)
      ASSERT_TRUE(dynamic_cast<EnumParameter&>(parameter).TrySetEnum(int64_t(value)));
    else
      parameter.SetValue(RuleValue::Create(value));
  }
  template <class Kind>
  IParameter& FindParameter(Entity& entity, std::string_view name) {
    for (const auto& type : app.assets.Get<Kind>()->ParameterTypes())
      if (type->displayName == name) return *entity.GetPropertyState<Kind>()->GetParameter(*type);
    throw Engine::MissingKeyError(std::string(name));
  }
  Instance& Spawn(const std::shared_ptr<Entity>& entity, Engine::Vector3 position) {
    return Controller().GetGame().Spawn(entity, position);
  }
  static Engine::Vector3 PlaceOf(const Instance& instance) { return instance.GetTransform().Position(); }
  // From one corner to the other, as levels cover their cells.
  Engine::BoxCollider& AddBlocks(Engine::Vector3 from, Engine::Vector3 to) {
    return level->AddComponentWith<Engine::BoxCollider>([&](Engine::BoxCollider& box) {
      box.SetCenter((from + to) / 2);
      box.SetSize(to - from);
    });
  }
  // Puts the hero into the running game.
  void Begin(Engine::Vector3 position) {
    Start();
    player = &Find("hero");
    player->SetPosition(position);
    player->GetProperty<InstancePropertyControl>()->AddJoystickInput(stick);
    Play(0.3f);
  }
  void Frame() { app.RunFrame(1 / 60.0f); }
  void Play(float seconds, const std::function<void()>& afterFrame = nullptr) {
    for (int frames = int(seconds * 60 + 0.5f); frames > 0; --frames) {
      Frame();
      if (afterFrame) afterFrame();
    }
  }
  Engine::Vector3 Place() { return PlaceOf(*player); }
  Engine::Vector3 BodyVelocity() { return player->Object().GetComponent<Engine::RigidBody>()->Velocity(); }
  InstancePropertyControllable& Character() { return *player->GetProperty<InstancePropertyControllable>(); }
  bool IsGrounded() { return Character().IsGrounded(); }
  void Jump() { player->GetProperty<InstancePropertyJump>()->DoJump(); }

  std::shared_ptr<PropertyShape> shape;
  Engine::Ref<Engine::SceneObject> level;
  Engine::Ref<Instance> player;
  TestStick stick;
};

}  // namespace Kelbo
