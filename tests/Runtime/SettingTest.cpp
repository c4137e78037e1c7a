#include "Runtime/PropertyFor.h"
#include "Runtime/PropertyState.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

struct FishSettings {
  Setting<Number> weight{"weight", "Weight", [](auto& type) { type.defaultValue = 2; }};
  SharedSetting<Mood> mood{"mood", "Mood", AllMoods};
  int fins = 2;
};
struct TailSettings {
  std::string look = "plain";
  Setting<Mood> tail{"tail", "Tail", AllMoods};
};
class InstancePropertyFish final : public InstanceProperty, public FishSettings, public TailSettings {
 public:
  void OnParameterUpdated() override { ++updates; }
  int updates = 0;
};
class PropertyFish final : public PropertyFor<InstancePropertyFish, FishSettings, TailSettings> {
 public:
  PropertyFish() : PropertyFor("a0000000-0000-4000-8000-000000000009", "Fish") { fins = 3; }
};

class SettingTest : public ModelTest {
 protected:
  InstancePropertyFish& PlaceFish() {
    entity = Entity::Create();
    entity->AddProperty(fish);
    return *Place(entity).GetProperty<InstancePropertyFish>();
  }
  std::shared_ptr<PropertyFish> fish = app.assets.Declare<PropertyFish>("Fish");
  std::shared_ptr<Entity> entity;
};

TEST_F(SettingTest, KindsGetAParameterTypeForEachInOrder) {
  std::vector<std::string> labels;
  for (const auto& type : fish->ParameterTypes()) labels.push_back(type->displayName);
  EXPECT_THAT(labels, ElementsAre("Weight", "Mood", "Tail"));
  EXPECT_EQ(fish->weight.Type().guid, RuntimeBase::DeriveGuid(fish->guid, "weight"));
  EXPECT_TRUE(fish->tail.Type().isPerInstance);
  EXPECT_FALSE(fish->mood.Type().isPerInstance);
}

TEST_F(SettingTest, AnInstanceHasItsOwnValuesAndThoseOfItsEntity) {
  InstancePropertyFish& first = PlaceFish();
  InstancePropertyFish& second = *Place(entity).GetProperty<InstancePropertyFish>();
  EXPECT_EQ(first.fins, 3) << "as its kind says";
  first.weight.SetValue(5);
  EXPECT_EQ(first.updates, 1);
  EXPECT_EQ(second.weight.Value(), 2);

  const PropertyState& state = *entity->GetPropertyState<PropertyFish>();
  const auto angry = fish->mood.Type().possibleValues[1];
  fish->weight.In(state).Set(8);
  fish->mood.In(state).Set(angry);
  EXPECT_EQ(second.mood.Value(), Mood::Calm) << "until the property is updated";
  fish->UpdateProperty(second, state);
  EXPECT_EQ(second.mood.Value(), Mood::Angry);
  EXPECT_EQ(second.weight.Value(), 8);
  EXPECT_EQ(first.weight.Value(), 5);

  second.SetParameter(fish->tail.Type().guid, fish->tail.Type().possibleValues[1]);
  EXPECT_EQ(second.tail.Value(), Mood::Angry);
}

TEST_F(SettingTest, OneWithoutAValueLeavesTheOthers) {
  InstancePropertyFish& component = PlaceFish();
  PropertyData data;
  PropertyState state;  // with no values at all
  data.guid = fish->guid;
  state.Initialize(data);
  TakeLog();
  fish->UpdateProperty(component, state);
  EXPECT_THAT(TakeLog(), testing::Contains("Error injecting data into field mood on Fish"));
  EXPECT_FALSE(component.weight.IsJoined());
  EXPECT_THROW(component.weight.Value(), Engine::MissingObjectError);
  EXPECT_EQ(component.fins, 3);
}

}  // namespace
}  // namespace Kelbo
