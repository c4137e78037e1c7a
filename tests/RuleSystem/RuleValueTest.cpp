#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleValue.h"
#include "Runtime/ParameterType.h"

namespace Kelbo {
namespace {

using Engine::Class;
using Engine::Ref;
using Engine::Vector2;
using Engine::Vector3;

enum class Mood : uint8_t { Calm, Wild = 200 };
enum class Other { Calm };

class Thing : public Engine::Asset {};
class SpecialThing : public Thing {};

TEST(RuleValue, KeepsEachKindInItsOwnForm) {
  const struct {
    RuleValue value;
    RuleValueType tag;
    Class type;
    std::string text;
  } cases[] = {
      {RuleValue(), RuleValueType::Number, Class::Of<Number>(), "0"},
      {RuleValue::Create(7), RuleValueType::Number, Class::Of<Number>(), "7"},
      {RuleValue::Create(Number(1) / 3), RuleValueType::Number, Class::Of<Number>(), "0.3333333"},
      {RuleValue::Create(true), RuleValueType::Boolean, Class::Of<bool>(), "True"},
      {RuleValue::Create(Vector2(1, 2.5f)), RuleValueType::Vector2, Class::Of<Vector2>(), "(1.00, 2.50)"},
      {RuleValue::Create(Vector3(1, -2, 0)), RuleValueType::Vector3, Class::Of<Vector3>(),
       "(1.00, -2.00, 0.00)"},
      {RuleValue::Create(std::string("hi")), RuleValueType::Reference, Class::Of<std::string>(), "hi"},
      {RuleValue::Create(Identifier{"x"}), RuleValueType::Reference, Class::Of<Identifier>(), "x"},
      {RuleValue::Create(Mood::Wild), RuleValueType::Reference, Class::Of<Mood>(), "200"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const RuleValue copy = c.value;
    EXPECT_EQ(copy.Tag(), c.tag);
    EXPECT_EQ(copy.GetValueType(), c.type);
    EXPECT_EQ(copy.ToText(), c.text);
    EXPECT_EQ(copy, c.value);
    EXPECT_EQ(copy.Hash(), c.value.Hash());
  }
}

TEST(RuleValue, EqualityDependsOnTheKind) {
  const auto thing = std::make_shared<Thing>();
  const auto wild = std::make_shared<EnumObject>(Class::Of<Mood>(), 200);
  const struct {
    const char* what;
    RuleValue a, b;
    bool equal;
  } cases[] = {
      {"numbers are compared exactly", 1.0f, 1.0000001f, false},
      {"vectors with a tolerance", Vector3(0, 0, 1), Vector3(0, 0.000001f, 1), true},
      {"but not a large one", Vector3(0, 0, 1), Vector3(0, 0.0001f, 1), false},
      {"kinds never mix", true, 1, false},
      {"not-a-number", std::nanf(""), std::nanf(""), false},
      {"texts by content", RuleValue::Create(std::string("a")), RuleValue::Create(std::string("a")), true},
      {"records by class", RuleValue::Create(Identifier{"a"}), RuleValue::Create(RuleEvent{"a"}), false},
      {"members by enumeration", RuleValue::Create(Mood::Calm), RuleValue::Create(Other::Calm), false},
      {"a member and its object", RuleValue::Create(Mood::Wild), RuleValue(wild), true},
      {"weak and strong references", RuleValue(thing), RuleValue(Ref<Thing>(thing.get())), true},
      {"different objects", RuleValue(thing), RuleValue(std::make_shared<Thing>()), false},
      {"two absent ones", RuleValue(Ref<Thing>()), RuleValue(std::shared_ptr<TextList>()), true},
      {"an absent one", RuleValue(Ref<Thing>()), RuleValue(thing), false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(c.a == c.b, c.equal);
    EXPECT_EQ(c.b == c.a, c.equal);
    const bool sameHash = c.a.Hash() == c.b.Hash();
    EXPECT_TRUE(sameHash || !c.equal || c.a.Tag() != RuleValueType::Reference);
  }
}

TEST(RuleValue, GivesObjectsAsAskedAndRefusesOthers) {
  auto special = std::make_shared<SpecialThing>();
  for (const RuleValue& value : {RuleValue(special), RuleValue(Ref<Thing>(special.get()))}) {
    EXPECT_EQ(value.GetValue<Ref<Thing>>(), special.get());
    EXPECT_EQ(value.GetValue<std::shared_ptr<SpecialThing>>(), special);
    EXPECT_THROW(value.GetValue<Ref<EnumObject>>(), Engine::CastError);
    EXPECT_THROW(value.GetValue<std::shared_ptr<TextList>>(), Engine::CastError);
    EXPECT_THROW(value.GetValue<std::string>(), Engine::MissingObjectError);
  }
  const RuleValue member = RuleValue::Create(Mood::Wild);
  EXPECT_EQ(member.GetValue<Mood>(), Mood::Wild);
  EXPECT_THROW(member.GetValue<Other>(), Engine::CastError);
  EXPECT_THROW(RuleValue::Create(Identifier{"x"}).GetValue<RuleEvent>(), Engine::CastError);
  // Rules may read a value as another inline kind; that never touches a reference.
  EXPECT_EQ(RuleValue(special).GetValue<Number>(), 0);
  EXPECT_EQ(RuleValue(true).GetValue<Vector3>().y, 0);
}

TEST(RuleValue, HoldsReferencesWeaklyAndPointersStrongly) {
  auto thing = std::make_shared<Thing>();
  const std::weak_ptr<Thing> watch = thing;
  RuleValue weak{Ref<Thing>(thing.get())};
  RuleValue strong = thing;
  thing.reset();
  EXPECT_FALSE(watch.expired());
  EXPECT_FALSE(weak.IsAbsent());
  strong = RuleValue(3);
  EXPECT_TRUE(watch.expired());
  EXPECT_TRUE(weak.IsAbsent());
  EXPECT_FALSE(weak.GetValue<Ref<Thing>>());
  EXPECT_EQ(weak.GetValue<std::string>(), "");
  EXPECT_THROW(weak.GetValue<Identifier>(), Engine::MissingObjectError);
  EXPECT_THROW(weak.GetValueType(), Engine::MissingObjectError);
  EXPECT_THROW(weak.ToText(), Engine::MissingObjectError);
}

TEST(RuleValue, CallsObjectsByTheirNames) {
  Engine::App app;
  Engine::SceneObject& crate = app.scenes.Active().Create("Crate");
  EXPECT_EQ(RuleValue(Ref<Engine::Component>(&crate.AddComponent<Engine::Component>())).ToText(), "Crate");
  const auto ease = std::make_shared<EasingData>();
  ease->title = "Linear";
  EXPECT_EQ(RuleValue(ease).ToText(), "Linear");
}

TEST(RuleValue, ClonesWhatCanChange) {
  const auto list = std::make_shared<TextList>(std::vector<std::string>{"a"});
  const RuleValue value = list;
  const RuleValue clone = value.Clone();
  list->Add("b");
  EXPECT_EQ(clone.GetValue<std::shared_ptr<TextList>>()->items, std::vector<std::string>{"a"});
  const auto thing = std::make_shared<Thing>();
  EXPECT_EQ(RuleValue(thing).Clone().GetValue<Ref<Thing>>(), thing.get());
}

TEST(Number, ComparesWithATolerance) {
  EXPECT_TRUE(Number(1) == 1.0000005f);
  EXPECT_FALSE(Number(1) < 1.0000005f || Number(1) > 1.0000005f);
  EXPECT_TRUE(Number(1) != 1.00001f && Number(1) < 1.00001f);
  EXPECT_TRUE(Number(std::nanf("")) < -1e30f);
}

TEST(Number, BecomesAnInteger) {
  const float infinity = std::numeric_limits<float>::infinity();
  const struct {
    float from;
    int to;
  } cases[] = {
      {0.5f, 0},        {1.5f, 2},         {-1.5f, -2},         {2.4999f, 2},         {-3.5f, -4},
      {1e20f, INT_MAX}, {-1e20f, INT_MIN}, {infinity, INT_MIN}, {-infinity, INT_MIN}, {std::nanf(""), 0}};
  for (const auto& c : cases) EXPECT_EQ(Number(c.from).ToInt(), c.to) << c.from;
}

}  // namespace
}  // namespace Kelbo
