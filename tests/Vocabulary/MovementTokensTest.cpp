/*
 * Runs rules that walk, turn, move and push things in a game, then looks at the velocities and
 * positions that result. Of gives the words that address a property and makes its kind known to
 * the library, so it has to be called before the rule is added. The second test asks a token
 * factory which properties can follow an instance.
 */
#include <gmock/gmock.h>

#include "Behaviours/MovableProperties.h"
#include "Behaviours/PushableProperty.h"
#include "RuleSystem/TokenFactory.h"
#include "tests/Behaviours/MovementGame.h"

namespace Kelbo {
namespace {

class MovementTokensTest : public MovementGame {
 protected:
  template <class Kind>
  std::string Of() {
    const auto kind = app.assets.Get<Kind>();
    // Rules here name the same kind more than once, so it is added only the first time.
    if (!library.ContainsRuntime(kind->guid)) library.AddCustomRuntime(kind);
    return " property:" + kind->guid + " ";
  }
};

TEST_F(MovementTokensTest, PropertiesDoWhatRulesSay) {
  Give<PropertyMovable>(*gate);
  Give<PropertyShape, PropertyPushable>(*coin);
  const std::string self = "this" + Of<PropertyControllable>();
  AddRule(*hero, self + "walk vector:1,5,2 \n" + self + "turn_towards vector:100,3,0 \n");
  AddRule(*gate, "this" + Of<PropertyMovable>() + "move vector:0,0,3");
  // The block runs once, so the push is added once to the velocity set before it: 4 along x stays
  // and 5 along z joins it.
  AddRule(*coin, "if true once \n this" + Of<PropertyPushable>() + "set_velocity vector:4,0,0 \n" + "this" +
                     Of<PropertyPushable>() + "push vector:0,0,5 \n end");
  Start();
  app.RunFrame(0.02f);
  const auto velocity = Find("coin 2").GetProperty<InstancePropertyPushable>()->Velocity();
  EXPECT_EQ(velocity.x, 4);
  EXPECT_EQ(velocity.z, 5);
  app.RunFrames(10, 0.02f);
  EXPECT_THAT(TakeLog(), testing::IsEmpty());
  // The single frame and these ten last 0.22 seconds, up to 0.66 units at speed 3, which the
  // tolerance still covers.
  EXPECT_NEAR(Find("gate in").GetTransform().Position().z, 0.6f, 0.07f);
  EXPECT_GT(Find("hero").GetTransform().Position().z, 0.1f);
}

TEST_F(MovementTokensTest, PropertiesWithWordsAreOfferedAfterAnyInstance) {
  library.Initialize();
  TokenFactory factory(runner.NewRule("1"), *runner.processor, {});
  factory.currentExpressionType = RuleType::Make<Instance>();
  std::vector<std::string> names;
  for (const auto& token : factory.CreateTokens(runner.Entry("GetPropertyTokenDefinition")))
    names.push_back(token->Name());
  EXPECT_THAT(names, testing::IsSupersetOf({app.assets.Get<PropertyMovable>()->handlerName,
                                            app.assets.Get<PropertyControllable>()->handlerName}));
  EXPECT_THAT(names, testing::Not(testing::Contains(app.assets.Get<PropertyRotate>()->handlerName)));
}

}  // namespace
}  // namespace Kelbo
