#include "RuleSystem/Token.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Word : public Token {
 public:
  using Token::Token;
  std::string Name() const override { return _name; }
  std::string ValueString() const override { return _name; }
  void SetValue(std::string_view text) override { _name = text; }

 private:
  std::string _name = "word";
};

class WordDefinition : public TokenDefinition {
 public:
  void Initialize() override { journal.push_back("word ready"); }
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser&) const override {}
  RuleType EvaluateType(const IToken&, std::span<const RuleType>) const override { return RuleType::Number; }
  TokenPtr CreateToken() const override { return std::make_shared<Word>(*this); }
  void Evaluate(EvaluationContext&, const Token&) const override {}
};

class RuleLike final : public PropertyFor<InstancePropertyTag> {
 public:
  RuleLike() : PropertyFor("", "") {}
  void UpdateReferencedTypes() override { journal.push_back("rule typed"); }
};

struct Processor : IRuleProcessor {
  void Initialize(RuntimeLibrary&) override { journal.push_back("parser ready"); }
};

class RuntimeLibraryTest : public ModelTest {
 protected:
  void Load(const char* replaced, const char* retired) {
    Engine::FromValue(
        library, Engine::Value::Map{{"guidReplacements", Engine::Value::Map{{replaced, health->guid}}},
                                    {"deprecatedRuntimes", Engine::Value::List{Engine::Value::Map{
                                                               {"name", "Explode"}, {"guid", retired}}}}});
  }
};

TEST_F(RuntimeLibraryTest, FindsWhatAGuidMeansToday) {
  Load("old health", "old word");
  EXPECT_EQ(library.GetRuntime<PropertyTestHealth>("old health"), health);
  EXPECT_FALSE(library.ContainsRuntime("old health"));
  EXPECT_EQ(library.GetRuntimeWithoutException<Property>("nobody"), nullptr);
  EXPECT_THROW(library.GetRuntimeWithoutException<Entity>(health->guid), Engine::CastError);
  try {
    library.GetRuntime<Entity>("nobody");
    FAIL();
  } catch (const MissingRuntimeElementException& error) {
    EXPECT_STREQ(error.what(), "Missing element of type `Kelbo.Entity`, guid: `nobody`");
  }
  // Parameter types and choices belong to their property.
  EXPECT_EQ(library.GetRuntime<ParameterType>(health->mood.Type().guid).get(), &health->mood.Type());
  EXPECT_EQ(library.GetRuntime<EnumObject>(health->mood.Type().possibleValues[1]->guid)->value,
            int(Mood::Angry));
}

TEST_F(RuntimeLibraryTest, RetiredWordsKeepTheirNames) {
  Load("old health", "old word");
  library.deprecatedToken = std::make_shared<WordDefinition>();
  EXPECT_EQ(library.CreateToken("old word")->Name(), "Explode");
  EXPECT_EQ(&library.GetTokenDefinition("old word"), library.deprecatedToken.get());
  EXPECT_THROW(library.CreateToken("unheard of"), MissingRuntimeElementException);
}

TEST_F(RuntimeLibraryTest, MakesTheVocabularyReadyBeforeTheRules) {
  app.assets.Declare<RuleLike>("Rule")->guid = "rule";
  app.assets.Declare<WordDefinition>("Word")->guid = "word";
  library.ruleProcessor = std::make_shared<Processor>();
  for (int round = 0; round < 2; ++round) {
    library.Initialize();
    EXPECT_THAT(TakeJournal(), ElementsAre("parser ready", "word ready", "rule typed"));
  }
  EXPECT_TRUE(library.Ready().IsDone());
}

TEST_F(RuntimeLibraryTest, AGameBringsAndTakesItsOwnObjects) {
  auto own = std::make_shared<NumberParameterType>();
  own->guid = "own";
  library.AddCustomRuntime(own);
  EXPECT_EQ(library.GetRuntime<ParameterType>("own"), own);
  EXPECT_THROW(library.AddCustomRuntime(own), Engine::ArgumentError);
  own->guid = health->guid;
  EXPECT_THROW(library.AddCustomRuntime(own), Engine::ArgumentError);
  EXPECT_EQ(library.Custom().Size(), 1u);
  library.ClearCustomRuntimes();
  EXPECT_FALSE(library.ContainsRuntime("own"));
  EXPECT_TRUE(library.ContainsRuntime(health->guid));
}

TEST_F(RuntimeLibraryTest, AGameCannotTakeTheGuidOfAnotherObject) {
  std::vector<std::shared_ptr<NumberParameterType>> types;
  for (std::string guid : {health->guid, std::string("own"), std::string("own"), std::string("other")}) {
    types.push_back(std::make_shared<NumberParameterType>());
    types.back()->guid = guid;
  }
  library.AddCustomRuntimes(types);
  EXPECT_EQ(library.GetRuntime<Property>(health->guid), health);
  EXPECT_EQ(library.GetRuntime<ParameterType>("own"), types[1]);
  EXPECT_EQ(library.GetRuntime<ParameterType>("other"), types[3]);
}

TEST_F(RuntimeLibraryTest, TwoBuiltInObjectsWithOneGuidAreRefused) {
  app.assets.Declare<WordDefinition>("Word")->guid = health->guid;
  EXPECT_THROW(library.Initialize(), Engine::ArgumentError);
}

// Stored games name them.
TEST(RuntimeBaseTest, DerivedGuidsNeverChange) {
  EXPECT_EQ(RuntimeBase::DeriveGuid("a0000000-0000-4000-8000-000000000002", "maxHealth"),
            "007ba599-e876-5cbe-8f7f-5f31b99b09c8");
}

}  // namespace
}  // namespace Kelbo
