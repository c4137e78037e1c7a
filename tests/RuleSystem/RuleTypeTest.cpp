#include <gmock/gmock.h>

#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleType.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"

namespace Kelbo {
namespace {

using Engine::Ref;

class Dance {};
class PropertyDance final : public Property {
 public:
  void Apply(Instance&, const PropertyState&) override {}
  InstanceProperty* GetInstanceProperty(const Instance&) const override { return nullptr; }
  void UpdateProperty(InstanceProperty&, const PropertyState&) override {}
  Engine::Class GetInstanceType() const override { return Engine::Class::Of<Dance>(); }
};

TEST(RuleType, ConvertsByTheRulesOfTheSource) {
  const auto cat = std::make_shared<Entity>(), dog = std::make_shared<Entity>();
  const auto dance = std::make_shared<PropertyDance>(), sleep = std::make_shared<PropertyDance>();
  const RuleType catInstance = RuleType::InstanceType(cat.get());
  const RuleType textList = RuleType::ListType<TextList, std::string>();
  const RuleType anyList = RuleType::ListType();
  const struct {
    RuleType from, to;
    bool forth, back;
  } cases[] = {
      {RuleType::Any, RuleType::Void, true, false},
      {RuleType::Any, RuleType::Error, true, false},
      {RuleType::Any, RuleType::Number, true, false},
      {RuleType::Void, RuleType::Void, false, false},
      {RuleType::Yield, RuleType::Yield, true, true},
      {RuleType::Yield, RuleType::Void, false, false},
      {RuleType::Number, RuleType::Make<Number>(), true, true},
      {RuleType::Number, RuleType::String, false, false},
      {catInstance, RuleType::InstanceType(dog.get()), true, true},
      {catInstance, RuleType::Make<Ref<Instance>>(), true, false},
      {catInstance, RuleType::EntityType(cat.get()), false, false},
      {catInstance, RuleType::Any, true, true},
      {RuleType::EntityType(cat.get()), RuleType::Make<Entity>(), true, false},
      {RuleType::ListInstanceType(cat.get()), RuleType::Make<InstanceList>(), true, false},
      {RuleType::PropertyType(*dance), RuleType::PropertyType(*sleep), true, true},
      {RuleType::PropertyType(*dance), RuleType::Make<Dance>(), true, false},
      {RuleType::PropertyType(*dance), RuleType::Make<Identifier>(), false, false},
      {textList, anyList, true, false},
      {textList, textList, true, true},
      {textList, RuleType::Make<ListBase>(), true, false},
      {textList, RuleType::Make<TextList>(), false, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.from.Name() + " to " + c.to.Name());
    EXPECT_EQ(c.from.CanConvertTo(c.to), c.forth);
    EXPECT_EQ(c.to.CanConvertTo(c.from), c.back);
    EXPECT_EQ(RuleType::AreEquivalent(c.from, c.to), c.forth || c.back);
  }
}

TEST(RuleType, IsComparedByContent) {
  const auto cat = std::make_shared<Entity>(), dog = std::make_shared<Entity>();
  EXPECT_EQ(RuleType::InstanceType(cat.get()), RuleType::InstanceType(cat.get()));
  EXPECT_NE(RuleType::InstanceType(cat.get()), RuleType::InstanceType(dog.get()));
  EXPECT_NE(RuleType::InstanceType(cat.get()), RuleType::EntityType(cat.get()));
  EXPECT_EQ(RuleType::InstanceType(cat.get()).GetEntity(), cat.get());
  EXPECT_NE(RuleType::Number, RuleType::Bool);
  const RuleType list = RuleType::ListType<TextList, std::string>();
  EXPECT_EQ(list.ElementType(), RuleType::String);
  EXPECT_EQ(RuleType::ListType().ElementType(), RuleType::Any);
}

TEST(RuleType, HasTheNameThatPlayersKnow) {
  EXPECT_EQ(RuleType::String.Name(), "String");
  EXPECT_EQ(RuleType::Bool.Name(), "Boolean");
  EXPECT_EQ(RuleType::Make<Engine::Vector3>().Name(), "Vector3");
  EXPECT_EQ((RuleType::ListType<TextList, std::string>().Name()), "TextList");
  EXPECT_EQ(RuleType::Error.Name(), "Type Error");
}

TEST(Signature, MatchesEquivalentOperands) {
  const Signature signature{{RuleType::Number, RuleType::String}, RuleType::Bool};
  const auto matches = [&](std::vector<RuleType> types) { return signature.Matches(types); };
  EXPECT_TRUE(matches({RuleType::Number, RuleType::String}));
  EXPECT_TRUE(matches({RuleType::Any, RuleType::String}));
  EXPECT_FALSE(matches({RuleType::String, RuleType::Number}));
  EXPECT_FALSE(matches({RuleType::Number}));
  EXPECT_FALSE(matches({RuleType::Number, RuleType::String, RuleType::Any}));
  EXPECT_TRUE(signature.MatchesReverse(std::vector{RuleType::String, RuleType::Number}));
  EXPECT_FALSE(signature.MatchesReverse(std::vector{RuleType::Number, RuleType::String}));
}

}  // namespace
}  // namespace Kelbo
