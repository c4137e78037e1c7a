#include <gmock/gmock.h>

#include <cmath>
#include <set>

#include "Behaviours/InstanceSkinUI.h"
#include "Behaviours/SkinKinds.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/Log.h"
#include "Engine/Input/Input.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Main/StartRuntime.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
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
    app.scenes.Declare("Play", [this](Engine::Scene& scene) { play = PlayObjects::Add(scene); });
    app.scenes.Load("Play").Detach();
    app.RunFrame();
  }

  // With the companions that it needs.
  void Add(Entity& entity, const std::shared_ptr<Property>& kind) {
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
  std::set<std::string> names;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) faults.push_back(line.text);
  });
  for (const auto& kind : app.assets.All<Property>()) {
    auto entity = Entity::Create();
    entity->guid = entity->entityName = kind->handlerName;
    Add(*entity, kind);
    ChooseLook(*entity);
    EXPECT_TRUE(kind->AreDependenciesSatisfied(entity->Properties())) << kind->handlerName;
    EXPECT_FALSE(kind->handlerName.empty()) << kind->guid;
    EXPECT_TRUE(names.insert(kind->handlerName).second) << "two are called " << kind->handlerName;
    try {
      const Instance& instance = play.stage->CreateInstance(entity, Engine::Vector3());
      EXPECT_TRUE(kind->HasProperty(instance)) << kind->handlerName;
    } catch (const std::exception& error) {
      ADD_FAILURE() << kind->handlerName << ": " << error.what();
    }
    EXPECT_THAT(faults, testing::IsEmpty()) << kind->handlerName;
    faults.clear();
  }
}

// Games come from strangers, and rules can compute anything.
TEST_F(KindsTest, NoNumberBreaksThem) {
  constexpr float infinite = std::numeric_limits<float>::infinity();
  const auto game = std::make_shared<Game>(play.stage, play.controller);
  for (const auto& kind : app.assets.All<Property>())
    for (const float number : {std::nanf(""), infinite, -infinite, 1e30f, -1.0f, 0.0f}) {
      SCOPED_TRACE(kind->handlerName + " with " + std::to_string(number));
      auto entity = Entity::Create();
      entity->guid = entity->entityName = "Thing";
      Add(*entity, kind);
      ChooseLook(*entity);
      for (const auto& state : entity->Properties())
        for (const auto& value : state->ParametersValues()) {
          if (dynamic_cast<const NumberParameterType*>(value->Type().get()))
            value->SetValue(RuleValue::Create(Number(number)));
          else if (dynamic_cast<const VectorParameterType*>(value->Type().get()))
            value->SetValue(RuleValue::Create(Engine::Vector3::One * number));
          else if (dynamic_cast<const EntityParameterType*>(value->Type().get()))
            value->SetValue(RuleValue::Create(Engine::Ref<Entity>(entity.get())));
        }
      Instance& instance = play.stage->CreateInstance(entity, Engine::Vector3());
      instance.StartInstance(*game);
      for (int frame = 0; frame < 4; ++frame) {
        for (const auto& each : Stage::InstanceList(play.stage->Instances())) {
          if (!each) continue;
          each->UpdateInstance(*game);
          each->FixedUpdateInstance(*game);
        }
        app.RunFrame(0.025f);
      }
      for (const auto& each : play.stage->Instances()) {
        const Engine::Vector3 seen =
            each ? each->GetTransform().TransformPoint({1, 2, 3}) : Engine::Vector3();
        EXPECT_TRUE(std::isfinite(seen.x + seen.y + seen.z)) << "it is gone for good";
      }
      play.stage->Clear();
      app.RunFrame(0.025f);
    }
}

}  // namespace
}  // namespace Kelbo
