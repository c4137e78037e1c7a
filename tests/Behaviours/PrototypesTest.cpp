#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/Prototypes.h"
#include "Engine/Core/Fields.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/SaveManager.h"
#include "Runtime/TagProperties.h"
#include "tests/Behaviours/TestEntities.h"

namespace Kelbo {
namespace {

class PrototypesTest : public EntityTest {
 protected:
  static void SetUpTestSuite() {
    EntityTest::SetUpTestSuite();
    RegisterPrototypes(app->assets);
  }
  // As the editor puts it into a game.
  static Entity& Add(const char* prototype) {
    return *SaveManager::CloneEntity(*app->assets.Get<Entity>(prototype), *app->assets.Get<RuntimeLibrary>());
  }
};

TEST_F(PrototypesTest, WhatIsFreshFromTheLibraryMeansTheHero) {
  const Engine::Ref<Entity> hero = &Add("Hero");
  const std::pair<const char*, const char*> cases[] = {
      {"Camera", "Who"},       {"Joystick", "Who"},
      {"Jump button", "Who"},  {"Health bar", "Whose"},
      {"Spikes", "Whom"},      {"Slime", "Whom"},
      {"Ghost", "Whom"},       {"Checkpoint", "Who must touch it"},
      {"Door", "Then get to"}, {"Door", "Then get to"}};
  for (const auto& [prototype, setting] : cases) {
    Entity& entity = Add(prototype);
    const RuleValue value = Setting(entity, setting).Value();
    const auto target = value.GetValueType() == Engine::Class::Of<EntityList>()
                            ? value.GetValue<std::shared_ptr<EntityList>>()->items.at(0)
                            : value.GetValue<Engine::Ref<Entity>>();
    // A door opens for whoever touches it, not for whoever touches the first one.
    EXPECT_EQ(target, entity.entityName.starts_with("Door") ? Engine::Ref<Entity>(&entity) : hero)
        << prototype;
  }
}

// Rules can ask what touches a thing, whatever it is.
TEST_F(PrototypesTest, AllThatStandsInAWorldCanBeTouched) {
  const auto marker = app->assets.Get<Entity>("Marker");  // only a place
  for (const auto& prototype : app->assets.Get<RuntimeLibrary>()->prototypes)
    EXPECT_EQ(prototype->HasProperty<CollisionsProperty>() || prototype == marker,
              prototype->HasProperty<SkinProperty>() && !prototype->HasProperty<PropertyTagUI>())
        << prototype->entityName;
}

// Rules are read before entities, and old ones name a prototype.
TEST_F(PrototypesTest, AnEntityKnowsItsPrototypeBeforeItIsRead) {
  const auto crate = app->assets.Get<Entity>("Crate");
  app->assets.Get<RuntimeLibrary>()->AddCustomRuntime(crate);
  EntityData data;
  data.guid = "mine";
  data.baseGuid = crate->guid;
  const auto entity = Entity::Create();
  entity->Initialize(data);
  EXPECT_EQ(entity->Prototype(), crate);
}

}  // namespace
}  // namespace Kelbo
