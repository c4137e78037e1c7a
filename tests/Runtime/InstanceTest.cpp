#include "Engine/Physics/RigidBody.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/PropertyCondition.h"
#include "Runtime/PropertyUpdateConfig.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class InstanceTest : public ModelTest {
 protected:
  std::shared_ptr<Entity> crate = prototype->Clone("Crate");
  PropertyState& state = *crate->GetPropertyState<PropertyTestHealth>();
};

TEST_F(InstanceTest, FieldsOfAKindReachItsComponent) {
  health->mood.In(state).Set(health->mood.Type().FindValue(int(Mood::Angry)));
  auto* component = Place(crate).GetProperty<InstancePropertyTestHealth>();
  ASSERT_NE(component, nullptr);
  EXPECT_EQ(component->maxHealth.Value(), 3);
  EXPECT_EQ(component->mood.Value(), Mood::Angry);
  EXPECT_EQ(component->steps, 7);
  EXPECT_EQ(component->movable->speed.Value(), 5);
  EXPECT_THAT(TakeLog(), IsEmpty());
  component->SetParameter(health->mood.Type().guid, health->mood.Type().FindValue(int(Mood::Calm)));
  EXPECT_EQ(component->mood.Value(), Mood::Calm);
}

TEST_F(InstanceTest, AnInstanceChangesOnlyItsOwnValues) {
  Instance& one = Place(crate, "one");
  Instance& two = Place(crate, "two");
  auto& first = *one.GetProperty<InstancePropertyTestHealth>();
  auto& second = *two.GetProperty<InstancePropertyTestHealth>();
  first.maxHealth.SetValue(1);
  first.foes.Value()->AddTag("boss");
  EXPECT_EQ(first.updates, 1);
  EXPECT_EQ(first.maxHealth.Value(), 1);
  EXPECT_EQ(second.maxHealth.Value(), 3);
  EXPECT_FALSE(second.foes.Value()->Contains("boss"));

  // A change of the entity reaches all, but for what descriptors override.
  std::vector<InstanceDescriptor> descriptors = {one.ToRuntimeDescriptor(), two.ToEditModeDescriptor()};
  health->maxHealth.In(state).Set(6);
  health->UpdateInstances({&one, &two}, descriptors, state);
  EXPECT_EQ(first.maxHealth.Value(), 1);
  EXPECT_EQ(second.maxHealth.Value(), 6);
  health->UpdateInstances({&one, &two}, state);
  EXPECT_EQ(first.maxHealth.Value(), 6);
}

TEST_F(InstanceTest, SiblingsAreFilledOnReload) {
  auto lonely = Entity::Create();
  lonely->AddProperty(health);
  Instance& instance = Place(lonely);
  auto& component = *instance.GetProperty<InstancePropertyTestHealth>();
  EXPECT_FALSE(component.movable);
  movable->Apply(instance, PropertyState(movable));
  instance.ReloadInstance();
  EXPECT_TRUE(component.movable);
}

TEST_F(InstanceTest, BehavioursRunInOrderAndLeaveSafely) {
  Instance& instance = Place(crate);
  auto& component = *instance.GetProperty<InstancePropertyTestHealth>();
  instance.StartInstance(NoGame());
  EXPECT_EQ(instance.state, ExecutionState::Started);
  EXPECT_THAT(TakeJournal(), ElementsAre("movable start", "health start", "movable on"));
  component.onUpdate = [&] {
    instance.DestroyProperty(component);
    instance.DestroyProperty(component);
  };
  instance.UpdateInstance(NoGame());
  instance.UpdateInstance(NoGame());
  EXPECT_THAT(TakeJournal(),
              ElementsAre("movable update", "health update", "health removed", "movable update"));
  EXPECT_EQ(instance.GetProperty<InstancePropertyTestHealth>(), nullptr);
  instance.PostUpdate();
  EXPECT_EQ(instance.state, ExecutionState::Update);
}

TEST_F(InstanceTest, EnablingTellsBehavioursOnlyWhilePlaying) {
  Instance& instance = Place(crate);
  int notices = 0;
  instance.onDataUpdated.Add([&](Instance&) { ++notices; });
  instance.SetInstanceEnabled(true);
  EXPECT_EQ(notices, 0);
  instance.SetInstanceEnabled(false);
  EXPECT_EQ(notices, 1);
  EXPECT_THAT(TakeJournal(), IsEmpty());
  instance.SetInstanceEnabled(true);
  instance.StartInstance(NoGame());
  // Its rules hear of the start in its own turn, however late that comes.
  instance.PostUpdate();
  EXPECT_EQ(instance.state, ExecutionState::Started);
  instance.UpdateInstance(NoGame());
  instance.PostUpdate();
  TakeJournal();
  instance.SetInstanceEnabled(false);
  instance.SetInstanceEnabled(true);
  EXPECT_THAT(TakeJournal(), ElementsAre("movable off", "movable on"));
  EXPECT_EQ(instance.state, ExecutionState::Enabled);
  EXPECT_EQ(notices, 2);
  instance.SetEnabledInStage(false);
  EXPECT_FALSE(instance.IsInstanceEnabled());
}

TEST_F(InstanceTest, ChildrenAreStoredAsIfTheyStoodAlone) {
  Engine::SceneObject& stage = app.scenes.Active().Create("stage");
  stage.transform.SetLocalPosition({100, 0, 0});
  Instance& parent = Place(crate, "parent", &stage);
  Instance& child = Place(crate, "child", &stage);
  parent.SetLocalPosition({10, 0, 0});
  parent.SetSize(2);
  child.SetLocalPosition({11, 0, 0});
  child.SetParent(&parent);
  parent.SetLocalPosition({20, 0, 0});
  InstanceInfo info = child.ToEditModeDescriptor().info;
  EXPECT_NEAR(info.position.x, 21, 1e-4);
  EXPECT_NEAR(info.scale.x, 1, 1e-4);

  parent.SetParent(&child);  // the child leaves first
  EXPECT_EQ(child.GetParent(), nullptr);
  EXPECT_TRUE(parent.Object().IsUnder(child.Object()));
  parent.SetParent(&parent);
  EXPECT_EQ(parent.GetParent(), nullptr);
  EXPECT_EQ(parent.Object().Parent(), &stage);
  EXPECT_THAT(child.Children(), IsEmpty());
}

TEST_F(InstanceTest, MovesThroughItsBody) {
  Engine::SceneObject& stage = app.scenes.Active().Create("stage");
  stage.transform.SetLocalPosition({100, 0, 0});
  Instance& instance = Place(crate, "crate", &stage);
  instance.SetRotation({10, 20, 30});
  instance.SetRotation(ManipulationAxis(int(ManipulationAxis::X) | int(ManipulationAxis::Z)), 40);
  EXPECT_NEAR(instance.GetTransform().LocalEuler().y, 20, 1e-3);
  EXPECT_NEAR(instance.GetTransform().LocalEuler().z, 40, 1e-3);

  auto& body = instance.Object().AddComponent<Engine::RigidBody>();
  instance.ReloadInstance();
  instance.SetLocalPosition({1, 2, 3});
  EXPECT_EQ(body.Position(), Engine::Vector3(101, 2, 3));
  EXPECT_EQ(instance.GetInstanceTransform().LocalPosition(), Engine::Vector3(1, 2, 3));
  stage.transform.SetLocalEuler({0, 90, 0});
  instance.SetLocalRotation({0, 45, 0});
  EXPECT_NEAR(instance.GetInstanceTransform().LocalRotation().y, 45, 1e-3);
}

TEST_F(InstanceTest, UnknownOverridesAreReportedAndTheOthersHold) {
  auto value = [&](const ParameterType& type, float number) {
    auto parameter = const_cast<ParameterType&>(type).CreateValue();
    parameter->SetValue(number);
    return parameter;
  };
  Instance& instance = Place(crate);
  instance.SetOverrides({{"no property", value(health->maxHealth.Type(), 1)},
                         {health->guid, value(movable->speed.Type(), 1)},
                         {health->guid, value(health->maxHealth.Type(), 2)}});
  EXPECT_EQ(instance.GetProperty<InstancePropertyTestHealth>()->maxHealth.Value(), 2);
  EXPECT_THAT(TakeLog(),
              ElementsAre("Override property missing guid: no property in $crate",
                          "Override parameter not found " + movable->speed.Type().guid + " in crate"));
}

TEST_F(InstanceTest, ConfiguredPropertiesComeAfterTheOthersInTheirOrder) {
  PropertyUpdateConfig config;
  config.explicitUpdateGroups = {{"last", {health, movable}}};
  crate->AddProperty(player);
  std::vector<std::string> names;
  for (const auto& each : config.Sort(crate->Properties())) names.push_back(each->GetProperty()->handlerName);
  EXPECT_THAT(names, ElementsAre("Player", "Health", "Movable"));
}

TEST_F(InstanceTest, ConditionsTestValues) {
  FloatPropertyConditionComparer range(0, 1);
  EXPECT_TRUE(range.TestCondition(1.0000001f));
  EXPECT_FALSE(range.TestCondition(1.01f));
  EnumPropertyConditionComparer angry({health->mood.Type().possibleValues[1]});
  EXPECT_TRUE(angry.TestCondition(health->mood.Type().FindValue(int(Mood::Angry))));
  EXPECT_FALSE(angry.TestCondition(health->mood.Type().FindValue(int(Mood::Calm))));
  EXPECT_FALSE(EnumPropertyConditionComparer({}).TestCondition(health->mood.Type().FindValue(0)));
  EXPECT_FALSE(StringPropertyConditionComparer({"a"}).TestCondition(RuleValue::Create(std::string("A"))));
  EXPECT_TRUE(BoolPropertyConditionComparer(true).TestCondition(true));
}

}  // namespace
}  // namespace Kelbo
