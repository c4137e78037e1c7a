#include "Runtime/RuleBase.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

class EntityTest : public ModelTest {
 protected:
  std::shared_ptr<Entity> Read(const EntityData& data) {
    auto entity = Entity::Create();
    entity->Initialize(data);
    entity->ReadFrom(data, library);
    return entity;
  }
  Number HealthOf(const Entity& entity) {
    return entity.GetPropertyState<PropertyTestHealth>()
        ->GetParameter(health->maxHealth.Type())
        ->Get<Number>();
  }
};

TEST_F(EntityTest, ACopySharesNothingThatChanges) {
  auto copy = prototype->Clone("Box");
  auto second = copy->Clone();
  EXPECT_EQ(second->entityName, "Box");
  EXPECT_EQ(second->Prototype(), prototype);
  EXPECT_NE(second->guid, copy->guid);

  IParameter& maxHealth =
      *second->GetPropertyState<PropertyTestHealth>()->GetParameter(health->maxHealth.Type());
  maxHealth.SetValue(9);
  EXPECT_EQ(HealthOf(*copy), 3);
  auto& foes = *second->GetPropertyState<PropertyTestHealth>()->GetParameter(health->foes.Type());
  foes.Get<std::shared_ptr<Tags>>()->AddTag("boss");
  auto& others = *copy->GetPropertyState<PropertyTestHealth>()->GetParameter(health->foes.Type());
  EXPECT_FALSE(others.Get<std::shared_ptr<Tags>>()->Contains("boss"));
}

TEST_F(EntityTest, TakesSomeThingsFromPrototypes) {
  auto child = prototype->Clone();
  prototype->SetHidden(true);
  prototype->SetInitialRotation({0, 90, 0});
  EXPECT_TRUE(child->IsHidden());
  EXPECT_EQ(child->InitialRotation().y, 90);
}

TEST_F(EntityTest, NamesAreCountedByThemselves) {
  const auto next = [&](const char* name) {
    return Entity::GenerateName(name, *prototype, library.entities);
  };
  EXPECT_EQ(next("Crate"), "Crate_0");
  for (const char* known : {"Box", "Crate", "Crate_3", "Crate_1_1", "Crate_big"})
    library.entities.AddEntity(prototype->Clone(known));
  EXPECT_EQ(next("Box"), "Box_1") << "whatever else was made of crates";
  EXPECT_EQ(next("Crate"), "Crate_4") << "one that was deleted leaves a gap";
  EXPECT_EQ(next("Crate_3"), "Crate_4") << "a copy";
  EXPECT_EQ(next("Coin"), "Coin_0");
}

TEST_F(EntityTest, GetsWhatItsPrototypeRequires) {
  health->isRequired = true;
  EntityData data;
  data.baseGuid = prototype->guid;
  data.guid = "own";
  data.properties.emplace_back().guid = movable->guid;
  auto entity = Read(data);
  ASSERT_EQ(entity->Properties().size(), 2u);
  EXPECT_EQ(entity->Properties()[1]->GetProperty(), health);
  EXPECT_EQ(HealthOf(*entity), 3);
}

TEST_F(EntityTest, ValuesFollowTheTypesOfTheirProperty) {
  PropertyState state(health);
  auto own = std::make_shared<NumberParameterType>();
  own->guid = "own";
  health->PushParameterType(own);
  state.SyncParametersWithProperty();
  ASSERT_NE(state.GetParameter(*own), nullptr);
  own->defaultValue = 4;
  state.UpdateParameterValue(*own);
  EXPECT_EQ(state.GetParameter(*own)->Get<Number>(), 4);
  health->RemoveParameterType("own");
  state.ValidateParameters();
  EXPECT_EQ(state.GetParameter(*own), nullptr);
  EXPECT_EQ(state.ParametersValues().size(), 3u);
}

TEST_F(EntityTest, AnUnreadableValueIsKeptUntilItIsReplaced) {
  PropertyData data;
  data.guid = health->guid;
  data.parameters.push_back({{}, health->maxHealth.Type().guid, "many"});
  data.parameters.push_back({{}, "of a later version", 17});
  data.parameters.push_back({{}, health->foes.Type().guid, "boss"});
  data.parameters.push_back({{}, health->mood.Type().guid, health->mood.Type().possibleValues[1]->guid});
  PropertyState state;
  state.InitializeAndReadFrom(data, library);
  IParameter& maxHealth = *state.GetParameter(health->maxHealth.Type());
  EXPECT_EQ(maxHealth.Get<Number>(), 3);
  EXPECT_THAT(TakeLog(), Contains(HasSubstr("Missing parameter value of a later version")));

  PropertyData written;
  state.Clone()->WriteTo(written);
  EXPECT_EQ(Engine::ToValue(written), Engine::ToValue(data));

  maxHealth.SetValue(8);
  state.WriteTo(written);
  std::vector<Engine::Value> values;
  for (const ParameterData& each : written.parameters) values.push_back(each.value);
  EXPECT_THAT(values,
              testing::UnorderedElementsAre(8.0, 17, "boss", health->mood.Type().possibleValues[1]->guid));
}

TEST_F(EntityTest, MarkersAreFoundAndThereIsOneOfEach) {
  auto first = prototype->Clone("Ann");
  library.entities.AddEntity(first);
  EXPECT_EQ(library.entities.GetFirstWithProperty<PropertyTagPlayer>(), nullptr);
  first->AddProperty(player);
  library.entities.RebuildCache();
  EXPECT_EQ(library.entities.GetFirstWithProperty<PropertyTagPlayer>(), first);

  auto second = first->Clone("Bob");
  EXPECT_THROW(library.entities.AddEntity(second), Engine::ArgumentError);
  EXPECT_EQ(library.entities.Size(), 1u);
  library.entities.Remove(*first);
  library.entities.AddEntity(second);
  EXPECT_EQ(library.entities.GetFirstWithProperty<PropertyTagPlayer>(), second);
}

TEST_F(EntityTest, OnlyWhatNobodyNeedsCanBeDeleted) {
  app.assets.Link();
  movable->icon = nullptr;
  auto rules = prototype->GetRules();
  ASSERT_EQ(rules.size(), 2u);
  EXPECT_FALSE(rules[0]->CanDelete());  // health needs movable
  EXPECT_TRUE(rules[1]->CanDelete());
  movable->SetHidden(true);
  EXPECT_EQ(prototype->GetRules().size(), 1u);

  auto states = prototype->Properties();
  EXPECT_TRUE(health->AreDependenciesSatisfied(states));
  health->exclusions = {player};
  states.push_back(std::make_shared<PropertyState>(player));
  EXPECT_FALSE(health->AreDependenciesSatisfied(states));
  EXPECT_FALSE(health->AreDependenciesSatisfied({}));
}

// Names count from 0 and tell who copied whom; players just want to tell things apart.
TEST_F(EntityTest, ReadsWellForPlayers) {
  const std::pair<const char*, const char*> cases[] = {
      {"Coin", "Coin"},       {"Coin_0", "Coin"}, {"Coin_1", "Coin 2"}, {"Coin_0_3", "Coin 4"},
      {"big_box", "big_box"}, {"_1", "_1"},       {"Coin_", "Coin_"},   {"c_99999999999", "c_99999999999"}};
  const auto entity = Entity::Create();
  for (const auto& [name, title] : cases) {
    entity->entityName = name;
    EXPECT_EQ(entity->Title(), title);
  }
}

}  // namespace
}  // namespace Kelbo
