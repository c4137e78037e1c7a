#pragma once

#include "Behaviours/DamageProperties.h"
#include "Behaviours/GoalProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/SpawnProperties.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/IParameter.h"
#include "tests/Behaviours/BodiesGame.h"

namespace Kelbo {

class OutcomeGame : public BodiesGame {
 protected:
  OutcomeGame() {
    RegisterHealthProperties(app.assets);
    RegisterDamageProperties(app.assets);
    RegisterGoalProperties(app.assets);
    RegisterSpawnProperties(app.assets);
    KnowKinds();
    for (const auto& entity : {hero, coin, gate}) {
      entity->AddProperty(app.assets.Get<PropertyEffects>());
      entity->AddProperty(app.assets.Get<PropertyAudio>());
    }
  }

  // Kinds that come this late are otherwise unknown to checkpoints.
  void KnowKinds() {
    const auto know = [&](const std::shared_ptr<RuntimeBase>& object) {
      if (!library.GetRuntimeWithoutException<RuntimeBase>(object->guid)) library.AddCustomRuntime(object);
    };
    for (const auto& kind : app.assets.All<Property>())
      for (const auto& type : kind->ParameterTypes()) {
        know(type);
        if (const auto choice = std::dynamic_pointer_cast<EnumParameterType>(type))
          for (const auto& value : choice->possibleValues) know(value);
      }
  }
  struct Guids : RuntimeBase {
    using RuntimeBase::DeriveGuid;
  };
  using Settings = std::vector<std::pair<const char*, RuleValue>>;
  template <class T>
  void Give(Entity& entity, const Settings& settings = {}) {
    Give(entity, app.assets.Get<T>(), settings);
  }
  static void Give(Entity& entity, const std::shared_ptr<Property>& kind, const Settings& settings = {}) {
    PropertyState& state = entity.AddProperty(kind);
    for (const auto& [key, value] : settings)
      for (const auto& type : kind->ParameterTypes())
        if (type->guid == Guids::DeriveGuid(kind->guid, key)) state.GetParameter(*type)->SetValue(value);
  }
  static RuleValue Of(PlainNumber auto number) { return RuleValue::Create(Number(number)); }
  static RuleValue Of(std::same_as<bool> auto truth) { return RuleValue::Create(truth); }
  static RuleValue Of(const char* text) { return RuleValue::Create(std::string(text)); }
  static RuleValue Of(const std::shared_ptr<Entity>& entity) {
    return RuleValue::Create(Engine::Ref<Entity>(entity.get()));
  }
  static RuleValue ListOf(std::vector<Engine::Ref<Entity>> entities) {
    return RuleValue::Create(std::make_shared<EntityList>(std::move(entities)));
  }

  void RunSeconds(float seconds) {
    for (int frame = 0; frame < int(seconds * 40 + 0.5f); ++frame) app.RunFrame(0.025f);
  }
  void Touch(std::string_view who, std::string_view what) {
    Find(who).SetPosition(Find(what).GetTransform().Position());
    RunSeconds(0.05f);
  }
  InstancePropertyHealth& HealthOf(std::string_view guid) {
    return *Find(guid).GetProperty<InstancePropertyHealth>();
  }
  bool IsThere(std::string_view guid) { return GetStage().GetInstanceByGuid(guid) != nullptr; }
};

}  // namespace Kelbo
