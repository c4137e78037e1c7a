#pragma once

#include <gmock/gmock.h>

#include "Behaviours/RegisterBehaviours.h"
#include "Content/Content.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RegisterRuntime.h"
#include "Runtime/RegisterStorage.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

// Single instances with all content and kinds, without a running game.
class EntityTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    static const Engine::TemporaryFolder folder;
    app = new Engine::App({.dataFolder = folder.path});
    app->AddSystem<Engine::Renderer>(Engine::RendererOptions{.size = {64, 64}});
    app->AddSystem<Engine::PhysicsWorld>(*app);
    RegisterStorage(app->assets);
    RegisterRuntime(app->assets);
    RegisterContent(*app);
    RegisterBehaviours(app->assets);
    app->assets.Link();
    app->assets.Get<RuntimeLibrary>()->Initialize();
  }
  static void TearDownTestSuite() { delete std::exchange(app, nullptr); }

  // Kinds that derive from it come later.
  template <class Kind>
  static std::shared_ptr<Kind> GetKind() {
    return app->assets.All<Kind>().at(0);
  }
  template <class... Kinds>
  static std::shared_ptr<Entity> MakeEntity() {
    auto entity = Entity::Create();
    entity->guid = Engine::NewGuid();
    entity->entityName = "Thing";
    (entity->AddProperty(GetKind<Kinds>()), ...);
    return entity;
  }
  static Instance& Place(const std::shared_ptr<Entity>& entity, Engine::Vector3 position = {}) {
    Instance& instance = app->scenes.Active().Create("thing").AddComponent<Instance>();
    instance.Initialize({"thing", entity->guid, "thing", position, {}, Engine::Vector3::One, true}, entity);
    for (const auto& state : entity->Properties()) state->GetProperty()->Apply(instance, *state);
    instance.ReloadInstance();
    return instance;
  }

  // The value of a kind's parameter with this name, as players read it.
  static IParameter& Setting(Entity& entity, std::string_view displayName) {
    for (const auto& state : entity.Properties())
      for (const auto& value : state->ParametersValues())
        if (value->Name() == displayName) return *value;
    throw Engine::MissingKeyError("There is no setting " + std::string(displayName));
  }
  template <class T>
  static void Set(Entity& entity, std::string_view displayName, T value) {
    Setting(entity, displayName).SetValue(RuleValue::Create(std::move(value)));
  }
  static void Set(Instance& instance, std::string_view displayName, const RuleValue& value) {
    const std::string guid = Setting(instance.GetEntity(), displayName).Type()->guid;
    for (const auto& property : instance.Properties())
      if (property->GetParameters().Contains(guid)) property->SetParameter(guid, value);
  }

  // Without a stage.
  Game& NoGame() { return _noGame; }

  static inline Engine::App* app = nullptr;

 private:
  Game _noGame{nullptr, nullptr};
};

}  // namespace Kelbo
