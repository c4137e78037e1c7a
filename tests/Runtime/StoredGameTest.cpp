#include "Engine/Core/Json.h"
#include "Storage/WorldData.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using Engine::Value;
using testing::ElementsAre;

// The documents of a game.
struct Documents {
  std::vector<ParameterTypeData> types;
  std::vector<EntityData> entities;
  std::vector<WorldData> worlds;

  std::string ToText() const {
    Value::List all;
    for (const auto& each : types) all.push_back(Engine::ToValue(each));
    for (const auto& each : entities) all.push_back(Engine::ToValue(each));
    for (const auto& each : worlds) all.push_back(Engine::ToValue(each));
    return Engine::Json::Write(all, true);
  }
};

// Has a parameter of each kind that games store.
class PropertyEverything final : public PropertyFor<InstancePropertyTag> {
 public:
  PropertyEverything() : PropertyFor("a0000000-0000-4000-8000-000000000004", "") {
    Add<NumberParameterType, IncrementedFloatParameterType, AniNumberParameterType, BoolParameterType,
        StringParameterType, VectorParameterType, ColorParameterType, EntityParameterType,
        InstanceParameterType, AudioParameterType, EasingParameterType, EffectParameterType,
        TextListParameterType, EntityListParameterType, MaterialParameterType, ThemeParameterType,
        NumberListParameterType, TagsParameterType, CameraPresetsParameterType, PortalLinksParameterType,
        CharacterSkinDataParameterType, SimpleSkinDataParameterType, PropSlotsParameterType,
        ModelParameterType, CameraFilterParameterType>();
  }

 private:
  template <class... Types>
  void Add() {
    (AddParameter<Types>(Engine::Class::Of<Types>().Name(), "",
                         [](auto& type) { type.isPerInstance = true; }),
     ...);
  }
};

class StoredGameTest : public ModelTest {
 protected:
  // As a game is opened: all objects are made and registered before any of them
  // looks for others.
  void Open(const Documents& game) {
    library.ClearCustomRuntimes();
    types.clear();
    for (const ParameterTypeData& data : game.types)
      types.push_back(StorableParameterType::Create(data, library));
    library.AddCustomRuntimes(types);
    std::vector<std::shared_ptr<Entity>> entities;
    StorageHelper::Initialize(entities, game.entities, Entity::Create);
    library.entities.Initialize(entities);
    instances.resize(game.worlds.size());
    for (size_t i = 0; i < instances.size(); ++i)
      StorageHelper::Initialize(instances[i], game.worlds[i].instances);

    StorageHelper::ReadFromData(types, game.types, library);
    StorageHelper::ReadFromData(entities, game.entities, library);
    for (size_t i = 0; i < instances.size(); ++i)
      StorageHelper::ReadFromData(instances[i], game.worlds[i].instances, library);
    library.entities.RebuildCache();
  }
  Documents Save() const {
    Documents game;
    StorageHelper::WriteToData(types, game.types);
    for (const auto& [guid, entity] : library.entities) entity->WriteTo(game.entities.emplace_back());
    for (const auto& world : instances)
      StorageHelper::WriteToData(world, game.worlds.emplace_back().instances);
    return game;
  }

  PropertyData Healthy(Value amount, Value foes = "enemy") {
    PropertyData data;
    data.guid = health->guid;
    data.parameters = {{{}, health->maxHealth.Type().guid, std::move(amount)},
                       {{}, health->foes.Type().guid, std::move(foes)},
                       {{}, health->mood.Type().guid, health->mood.Type().possibleValues[1]->guid}};
    return data;
  }
  PropertyData Moving(float speed) { return {{}, movable->guid, {{{}, movable->speed.Type().guid, speed}}}; }
  EntityData Crate(std::string guid, std::vector<PropertyData> properties) {
    return {{}, prototype->guid, std::move(guid), "Crate", std::move(properties)};
  }

  std::vector<std::shared_ptr<StorableParameterType>> types;
  std::vector<std::vector<InstanceDescriptor>> instances;
};

TEST_F(StoredGameTest, EveryKindSurvives) {
  auto everything = app.assets.Declare<PropertyEverything>("Everything");
  library.Initialize();
  auto first = prototype->Clone("First");
  auto second = prototype->Clone("Second");
  library.entities.Initialize({first, second});
  // A reference to what is read later.
  const std::string chosen = RuntimeBase::DeriveGuid(everything->guid, "EntityParameterType");
  PropertyState& state = first->AddProperty(everything);
  state.GetParameter(*library.GetRuntime<ParameterType>(chosen))->SetValue(RuleValue(second));

  Documents game = Save();
  std::string before = game.ToText();
  Open(game);
  EXPECT_EQ(Save().ToText(), before);

  Instance& instance = Place(library.entities.GetByGuid(first->guid));
  EXPECT_EQ(instance.GetProperties<InstancePropertyTag>()[0]->GetParameter(chosen),
            RuleValue(library.entities.GetByGuid(second->guid)));
  InstanceDescriptor placed = instance.ToRuntimeDescriptor();
  EXPECT_EQ(placed.overrides.size(), 25u + 3u);
  InstanceData data, again;
  placed.WriteTo(data);
  InstanceDescriptor read;
  read.Initialize(data);
  read.ReadFrom(data, library);
  read.Clone().WriteTo(again);
  EXPECT_EQ(Engine::Json::Write(Engine::ToValue(again), true),
            Engine::Json::Write(Engine::ToValue(data), true));
  EXPECT_THAT(TakeLog(), testing::IsEmpty());
}

TEST_F(StoredGameTest, WhatThisProgramCannotReadSurvives) {
  Documents game;
  Value limits = Value::Map{{"defaultValue", 5.0}, {"minValue", 0.0}, {"maxValue", 10.0}};
  game.types = {{{}, "Coins", library.parameterTypePrototypes[0]->guid, "coins", false, limits, true},
                {{}, "Stars", "a kind of a later version", "stars", false, Value::Map{{"x", 1}}, true}};
  PropertyData newer{{}, "a kind of a later version", {{{}, "its type", Value::Map{{"x", 1}}}}};
  PropertyData extended = Healthy(2.0);
  extended.parameters.insert(extended.parameters.begin() + 1, {{}, "a type of a later version", "text"});
  PropertyData doubled = Healthy(4.0);
  doubled.parameters.push_back({{}, health->maxHealth.Type().guid, 5.0});
  game.entities = {
      Crate("plain", {Moving(1), Healthy(1.5)}),
      Crate("newer", {newer, Moving(2), extended}),
      Crate("malformed", {Moving(3), Healthy("many", Value::List{1, 2})}),
      Crate("doubled", {doubled, Moving(4)}),
      Crate("later prototype", {Moving(5), newer}),
  };
  game.entities[4].baseGuid = "a prototype of a later version";

  InstanceData placed;
  placed.guid = "first";
  placed.entityGuid = "plain";
  placed.position = Engine::Vector3(1, 2, 3);
  placed.isVisible = true;
  placed.overrides = {{{}, health->guid, ParameterData{{}, health->maxHealth.Type().guid, 9.0}},
                      {{}, health->guid, ParameterData{{}, "a type of a later version", 1}},
                      {{}, health->guid, ParameterData{{}, health->maxHealth.Type().guid, "many"}}};
  game.worlds.emplace_back().instances = {placed};

  std::string before = game.ToText();
  for (int round = 0; round < 2; ++round) {
    Open(game);
    game = Save();
    EXPECT_EQ(game.ToText(), before) << "round " << round;
  }

  // And all that can be read plays.
  auto healthOf = [&](const char* guid) {
    return Place(library.entities.GetByGuid(guid))
        .GetProperty<InstancePropertyTestHealth>()
        ->maxHealth.Value();
  };
  EXPECT_EQ(healthOf("plain"), 1.5);
  EXPECT_EQ(healthOf("newer"), 2);
  EXPECT_EQ(healthOf("malformed"), 3);
  EXPECT_EQ(healthOf("doubled"), 4);
  Instance& instance = Place(library.entities.GetByGuid("plain"));
  instance.SetOverrides(instances[0][0].overrides);
  EXPECT_EQ(instance.GetProperty<InstancePropertyTestHealth>()->maxHealth.Value(), 9);
}

TEST_F(StoredGameTest, OldNamesAreWrittenAsNewOnes) {
  Engine::FromValue(library, Value::Map{{"guidReplacements", Value::Map{{"old health", health->guid},
                                                                        {"old crate", prototype->guid}}}});
  Documents game;
  PropertyData old = Healthy(2);
  old.guid = "old health";
  game.entities = {Crate("a", {Moving(1), old})};
  game.entities[0].baseGuid = "old crate";
  Open(game);
  EXPECT_EQ(Engine::ToValue(Save().entities[0]), Engine::ToValue(Crate("a", {Moving(1), Healthy(2.0)})));
}

TEST_F(StoredGameTest, OfTwoEntitiesWithOneGuidTheFirstCounts) {
  Documents game;
  game.entities = {Crate("a", {Moving(1)}), Crate("a", {Moving(2)}), Crate("b", {Moving(3)})};
  Open(game);
  ASSERT_EQ(library.entities.Size(), 2u);
  EXPECT_EQ(
      library.entities.GetByGuid("a")->Properties()[0]->GetParameter(movable->speed.Type())->Get<Number>(),
      1);
}

TEST_F(StoredGameTest, OfTwoStatesOfOneKindTheFirstCounts) {
  Documents game;
  game.entities = {Crate("a", {{{}, "unknown", {}}, Moving(1), Moving(2), Healthy(2.0), Moving(3)})};
  Open(game);
  EXPECT_EQ(library.entities.GetByGuid("a")->Properties().size(), 2u);
  EXPECT_EQ(Engine::ToValue(Save().entities[0]), Engine::ToValue(game.entities[0]));
}

// References to it would be stored as "nobody".
TEST_F(StoredGameTest, AnEntityWithoutAGuidIsLeftOut) {
  auto nameless = prototype->Clone("Nameless");
  nameless->guid.clear();
  library.entities.Initialize({nameless, prototype->Clone("Named")});
  EXPECT_EQ(Save().entities.size(), 1u);
}

TEST_F(StoredGameTest, PlacesOfStrangersAreBounded) {
  InstanceData data;
  data.position = Engine::Vector3(NAN, 2, 1e30f);
  data.height = 0.5f;
  data.scale = Engine::Vector3(INFINITY, 1, -1);
  data.overrides.resize(1);  // names nothing
  InstanceDescriptor descriptor;
  descriptor.Initialize(data);
  descriptor.ReadFrom(data, library);
  EXPECT_EQ(descriptor.info.position, Engine::Vector3(0, 2.5f, 1e6f));
  EXPECT_EQ(descriptor.info.scale, Engine::Vector3(0, 1, -1));
  EXPECT_TRUE(descriptor.overrides.empty());
  descriptor.info.position.x = 2e6f;  // it went there
  InstanceData written;
  descriptor.WriteTo(written);
  EXPECT_EQ(written.height, 0);
  EXPECT_EQ(Engine::Vector3(written.position).x, 1e6f);
}

}  // namespace
}  // namespace Kelbo
