/*
 * Creates one instance for each property kind in the asset store and expects it to carry that kind
 * without an exception or a logged warning. The fixture starts the systems and the runtime and
 * loads a scene whose callback fills in the stage. For each kind the test builds an entity, adds
 * the companions that the kind depends on, picks a screen look that suits it and hands the entity
 * to the stage. Kinds come from the store, so a newly registered one is covered without a change
 * here.
 */
#include <gmock/gmock.h>

#include <set>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/Log.h"
#include "Engine/Input/Input.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Entity/InstanceSkinUI.h"
#include "Entity/SkinKinds.h"
#include "Runtime/Instance.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/StartRuntime.h"
#include "tests/Services/TestHost.h"

namespace Kelbo {
namespace {

class KindsTest : public Services::ServiceTest {
 protected:
  KindsTest() : host(Services::ServiceHost::AddTo(app, {folder.string()})) {
    app.AddSystem<Engine::Input>(app);
    app.AddSystem<Engine::Audio>(app, Engine::Audio::Output::None);
    app.AddSystem<Engine::PhysicsWorld>(app);
    app.AddSystem<Engine::NavigationWorld>();
    StartRuntime(app);
    // The callback captures this and fills play. Loading is not awaited; the frame run afterwards
    // lets it finish, so the test body can use play.stage.
    app.scenes.Declare("Play", [this](Engine::Scene& scene) { play = PlayObjects::Add(scene); });
    app.scenes.Load("Play").Detach();
    app.RunFrame();
  }

  // With the companions that it needs.
  void Add(Entity& entity, const std::shared_ptr<Property>& kind) {
    // Companions go in before the kind itself, each with its own companions first. Satisfaction is
    // asked again for every candidate, so where one of several would do, the first is taken and
    // the rest are left out. Two kinds that need each other would recurse without end, because a
    // kind joins the entity only after its companions.
    for (const auto& other : app.assets.All<Property>())
      if (!kind->AreDependenciesSatisfied(entity.Properties()) && kind->DependsOn(*other) &&
          !entity.HasProperty(*other))
        Add(entity, other);
    // Any skin will do.
    if (!kind->AreDependenciesSatisfied(entity.Properties()))
      entity.AddProperty(app.assets.Get<SkinPropertySimple>("SkinSimple"));
    entity.AddProperty(kind);
  }

  // Screen elements need one with the parts that their kinds drive.
  void ChooseLook(const Entity& entity) {
    std::vector<IParameter*> looks;
    std::set<std::string> driven;
    for (const auto& state : entity.Properties())
      for (const auto& value : state->ParametersValues()) {
        if (value->Name() == "Look" && state->GetProperty() == app.assets.Get<SkinPropertyUI>())
          looks.push_back(value.get());
        if (value->Name() == "Part") driven.insert(value->Get<std::string>());
      }
    // A look fits if it has every part that is driven; std::includes needs both ranges sorted,
    // which the sets provide. With several fits the last one stays, and with none the values keep
    // what they had.
    for (const auto& [key, look] : app.assets.Get<UILibrary>()->templates) {
      std::set<std::string> parts;
      for (const auto* part : look->Model().AllInChildren<UIRuntimeComponent>(true)) parts.insert(part->key);
      if (std::ranges::includes(parts, driven))
        for (IParameter* value : looks) value->SetValue(RuleValue::Create(key));
    }
  }

  Services::ServiceHost& host;
  PlayObjects play;
};

TEST_F(KindsTest, InstancesCanHaveEachOfThem) {
  std::vector<std::string> faults;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) {
    // Warnings count as faults too, not just errors and exceptions.
    if (line.level != Engine::LogLevel::Info) faults.push_back(line.text);
  });
  for (const auto& kind : app.assets.All<Property>()) {
    auto entity = Entity::Create();
    entity->guid = entity->entityName = kind->handlerName;
    Add(*entity, kind);
    ChooseLook(*entity);
    EXPECT_TRUE(kind->AreDependenciesSatisfied(entity->Properties())) << kind->handlerName;
    EXPECT_FALSE(kind->handlerName.empty()) << kind->guid;
    // An exception is noted as a failure of this kind, and the loop goes on to the others.
    try {
      const Instance& instance = play.stage->CreateInstance(entity, Engine::Vector3());
      EXPECT_TRUE(kind->HasProperty(instance)) << kind->handlerName;
    } catch (const std::exception& error) {
      ADD_FAILURE() << kind->handlerName << ": " << error.what();
    }
    // Covers whatever was logged since the last clear, including while the entity was put
    // together. Clearing keeps one kind's messages from being blamed on the next.
    EXPECT_THAT(faults, testing::IsEmpty()) << kind->handlerName;
    faults.clear();
  }
}

}  // namespace
}  // namespace Kelbo
