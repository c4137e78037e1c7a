#pragma once

#include <gmock/gmock.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/Tags.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/PropertyFor.h"
#include "Runtime/RegisterStorage.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

// Kinds of properties for tests; their names differ from those of real kinds, which
// are linked too.

// What components did, in order.
inline std::vector<std::string> journal;
inline std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

struct TestMovableSettings {
  SharedSetting<Number> speed{"speed", "Speed", [](auto& type) { type.defaultValue = 5; }};
};
class InstancePropertyTestMovable final : public InstanceProperty, public TestMovableSettings {
 public:
  void StartProperty(Game&) override { journal.push_back("movable start"); }
  void StopProperty() override { journal.push_back("movable stop"); }
  void UpdateProperty(Game&) override { journal.push_back("movable update"); }
  void TogglePropertyEnabled(bool on) override { journal.push_back(on ? "movable on" : "movable off"); }
};
class PropertyTestMovable final : public PropertyFor<InstancePropertyTestMovable, TestMovableSettings> {
 public:
  PropertyTestMovable() : PropertyFor("a0000000-0000-4000-8000-000000000001", "Movable") {}
};

enum class Mood { Calm, Angry };
inline void AllMoods(TypedEnumParameterType<Mood>& type) {
  type.Add(Mood::Calm, "Calm", "Calm");
  type.Add(Mood::Angry, "Angry", "Angry");
}

struct TestHealthSettings {
  Setting<Number> maxHealth{"maxHealth", "Health", [](auto& type) { type.defaultValue = 3; }};
  Setting<Tags> foes{"foes", "Foes", [](auto& type) { type.defaultValue = Tags::Parse("enemy"); }};
  Setting<Mood> mood{"mood", "Mood", AllMoods};
  int steps = 7;
};
class InstancePropertyTestHealth final : public InstanceProperty, public TestHealthSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyTestHealth>& f) {
    f.Require<PropertyTestMovable>(&InstancePropertyTestHealth::movable);
  }
  void StartProperty(Game&) override { journal.push_back("health start"); }
  void UpdateProperty(Game&) override {
    journal.push_back("health update");
    if (onUpdate) onUpdate();
  }
  void RemoveProperty() override { journal.push_back("health removed"); }
  void OnParameterUpdated() override { ++updates; }

  Engine::Ref<InstancePropertyTestMovable> movable;
  int updates = 0;
  std::function<void()> onUpdate;
};
class PropertyTestHealth final : public PropertyFor<InstancePropertyTestHealth, TestHealthSettings> {
 public:
  PropertyTestHealth() : PropertyFor("a0000000-0000-4000-8000-000000000002", "Health") {}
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
