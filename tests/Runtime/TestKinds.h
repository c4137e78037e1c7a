#pragma once

#include <gmock/gmock.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/Tags.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Storage/EnumParameter.h"
#include "Storage/ParameterKinds.h"
#include "Storage/RegisterStorage.h"

namespace Kelbo {

// Kinds of properties for tests; their names differ from those of real kinds, which
// are linked too.

// What components did, in order.
inline std::vector<std::string> journal;
inline std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

class PropertyTestMovable;

class InstancePropertyTestMovable : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyTestMovable>& f) {
    f.Bind("speed", &InstancePropertyTestMovable::speed);
  }
  void StartProperty(Game&) override { journal.push_back("movable start"); }
  void StopProperty() override { journal.push_back("movable stop"); }
  void UpdateProperty(Game&) override { journal.push_back("movable update"); }
  void TogglePropertyEnabled(bool on) override { journal.push_back(on ? "movable on" : "movable off"); }
  Number speed;
};
class PropertyTestMovable final : public PropertyOf<PropertyTestMovable, InstancePropertyTestMovable> {
 public:
  static void Describe(Engine::Fields<PropertyTestMovable>& f) {
    f.Base<Property>().Bind("speed", &PropertyTestMovable::speed);
  }
  PropertyTestMovable() {
    guid = "a0000000-0000-4000-8000-000000000001";
    handlerName = "Movable";
    speed = AddParameter<NumberParameterType>("speed", "Speed", [](auto& type) { type.defaultValue = 5; });
  }
  std::shared_ptr<NumberParameterType> speed;
};

enum class Mood { Calm, Angry };

class InstancePropertyTestHealth : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyTestHealth>& f) {
    f.Bind("maxHealth", &InstancePropertyTestHealth::maxHealth)
        .Bind("foes", &InstancePropertyTestHealth::foes)
        .Bind("mood", &InstancePropertyTestHealth::mood)
        .Bind("liveMood", &InstancePropertyTestHealth::liveMood)
        .Bind("steps", &InstancePropertyTestHealth::steps)
        .Require<PropertyTestMovable>(&InstancePropertyTestHealth::movable);
  }
  void StartProperty(Game&) override { journal.push_back("health start"); }
  void UpdateProperty(Game&) override {
    journal.push_back("health update");
    if (onUpdate) onUpdate();
  }
  void RemoveProperty() override { journal.push_back("health removed"); }
  void OnParameterUpdated() override { ++updates; }

  InstanceParameter<Number> maxHealth;
  InstanceParameter<std::shared_ptr<Tags>> foes;
  Mood mood = Mood::Calm;
  InstanceParameterEnum<Mood> liveMood;
  int steps = 0;
  Engine::Ref<InstancePropertyTestMovable> movable;
  int updates = 0;
  std::function<void()> onUpdate;
};
class PropertyTestHealth final : public PropertyOf<PropertyTestHealth, InstancePropertyTestHealth> {
 public:
  static void Describe(Engine::Fields<PropertyTestHealth>& f) {
    f.Base<Property>()
        .Bind("maxHealth", &PropertyTestHealth::maxHealth)
        .Bind("foes", &PropertyTestHealth::foes)
        .Bind("mood", &PropertyTestHealth::mood)
        .Bind("liveMood", &PropertyTestHealth::mood)
        .Bind("steps", &PropertyTestHealth::steps);
  }
  PropertyTestHealth() {
    guid = "a0000000-0000-4000-8000-000000000002";
    handlerName = "Health";
    maxHealth = AddParameter<NumberParameterType>("maxHealth", "Health", [](auto& type) {
      type.defaultValue = 3;
      type.isPerInstance = true;
    });
    foes = AddParameter<TagsParameterType>("foes", "Foes", [](auto& type) {
      type.defaultValue = Tags::Parse("enemy");
      type.isPerInstance = true;
    });
    mood = AddParameter<TypedEnumParameterType<Mood>>("mood", "Mood", [](auto& type) {
      type.Add(Mood::Calm, "Calm", "Calm");
      type.Add(Mood::Angry, "Angry", "Angry");
      type.isPerInstance = true;
    });
  }
  std::shared_ptr<NumberParameterType> maxHealth;
  std::shared_ptr<TagsParameterType> foes;
  std::shared_ptr<TypedEnumParameterType<Mood>> mood;
  int steps = 7;
};

// A library with these kinds and a prototype that has the first two.
class ModelTest : public testing::Test {
 protected:
  ModelTest() {
    journal.clear();
    RegisterStorage(app.assets);
    prototype->guid = "b0000000-0000-4000-8000-000000000001";
    prototype->entityName = "Crate";
    prototype->AddProperty(movable);
    prototype->AddProperty(health);
    library.prototypes = {prototype};
    library.Initialize();
  }

  // Behaviours of these tests never look at it.
  Game& NoGame() { return *reinterpret_cast<Game*>(this); }

  Instance& Place(std::shared_ptr<Entity> entity, const char* name = "crate",
                  Engine::SceneObject* under = nullptr) {
    Engine::SceneObject& object = under ? under->AddChild(name) : app.scenes.Active().Create(name);
    Instance& instance = object.AddComponent<Instance>();
    instance.Initialize({name, entity->guid, name, {}, {}, Engine::Vector3::One, true}, entity);
    for (const auto& state : entity->Properties()) state->GetProperty()->Apply(instance, *state);
    instance.ReloadInstance();
    return instance;
  }

  std::vector<std::string> TakeLog() { return std::exchange(_log, {}); }

  Engine::App app;
  std::shared_ptr<PropertyTestMovable> movable = app.assets.Declare<PropertyTestMovable>("Movable");
  std::shared_ptr<PropertyTestHealth> health = app.assets.Declare<PropertyTestHealth>("Health");
  std::shared_ptr<PropertyTagPlayer> player = app.assets.Declare<PropertyTagPlayer>("Player");
  std::shared_ptr<Entity> prototype = Entity::Create();
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();

 private:
  std::vector<std::string> _log;
  std::shared_ptr<void> _listener =
      Engine::Log::Listen([this](const Engine::LogLine& line) { _log.push_back(line.text); });
};

}  // namespace Kelbo
