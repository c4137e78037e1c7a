/*
 * Runs rules with the older move and rotate words in a game and checks that they still work, while
 * a token factory offers no token named as older. The fixture registers the older properties
 * before a test body starts, since the tests look them up in the app's assets. The last test reads
 * a stored animation token and expects to write back the same data.
 */
#include <gmock/gmock.h>

#include "Behaviours/LegacyPhysics.h"
#include "RuleSystem/TokenFactory.h"
#include "Storage/RuleData.h"
#include "tests/Behaviours/MovementGame.h"

namespace Kelbo {
namespace {

class LegacyTokensTest : public MovementGame {
 protected:
  LegacyTokensTest() { RegisterLegacyPhysics(app.assets); }
};

TEST_F(LegacyTokensTest, OlderRulesMoveOlderThings) {
  const auto kind = app.assets.Get<LegacyPhysicsPropertyKinematic>();
  library.AddCustomRuntime(kind);
  Give<LegacyPhysicsPropertyKinematic>(*gate);
  const std::string self = "this property:" + kind->guid + " ";
  AddRule(*gate, self + "move_(older) vector:0,0,3 \n" + self + "rotate_(older) 90");
  Start();
  app.RunFrames(10, 0.02f);
  EXPECT_THAT(TakeLog(), testing::IsEmpty());
  // Ten frames of 0.02 seconds at 3 units a second make 0.6; the tolerance leaves room for one
  // frame, 0.06, more or less.
  EXPECT_NEAR(Find("gate in").GetTransform().Position().z, 0.6f, 0.07f);
}

TEST_F(LegacyTokensTest, NothingOlderIsOfferedAnyMore) {
  library.Initialize();
  TokenFactory factory(runner.NewRule("1"), *runner.processor, {});
  factory.currentExpressionType = RuleType::Make<Instance>();
  for (const auto& entry : app.assets.All<TokenDefinition>())
    for (const auto& token : entry->CreatePossibleTokens(factory))
      EXPECT_THAT(token->Name(), testing::Not(testing::HasSubstr("(older)")));
}

TEST_F(LegacyTokensTest, AnAnimationIsStoredWithItsWord) {
  const auto& entry = runner.Entry("LegacySpriteAnimPlayFunction");
  TokenData stored;
  stored.guid = entry.guid;
  stored.value = Engine::Value::Map{{"_guid", "run guid"}, {"_name", "Run"}};
  const auto token = std::static_pointer_cast<Token>(entry.CreateToken());
  token->ReadFrom(stored, library);
  EXPECT_EQ(token->ValueString(), "Run");
  TokenData written;
  token->WriteTo(written);
  EXPECT_EQ(Engine::ToValue(written), Engine::ToValue(stored));
}

}  // namespace
}  // namespace Kelbo
