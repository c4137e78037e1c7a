/*
 * Checks how literal tokens turn stored values into text, into values for rules and back into
 * stored data. The fixture declares a small palette, and Make creates an empty token from the
 * definition of an entry; ReadFrom then fills it, so it has to come before the value is looked at.
 * Each stored case goes through reading, showing, writing and reading again.
 */
#include "Engine/Core/Value.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/Tags.h"
#include "Tables/ColorLibrary.h"
#include "tests/RuleSystem/RuleTest.h"

namespace Kelbo {
namespace {

using Engine::Value;

class LiteralTokensTest : public RuleTest {
 protected:
  LiteralTokensTest() {
    auto& colors = *app.assets.Get<ColorLibrary>();
    // The color that stands in for an unknown one is declared apart from the list of colors, which
    // holds only red.
    colors.noColor = AddColor("none", "No color", Engine::Color::White);
    colors.colors = {AddColor("red", "Red", {1, 0, 0, 1})};
  }
  std::shared_ptr<ColorData> AddColor(const char* guid, const char* displayName, Engine::Color color) {
    return app.assets.Declare<ColorData>(guid, [&](ColorData& data) {
      data.guid = guid;
      data.displayName = displayName;
      data.color = color;
    });
  }
  std::shared_ptr<Token> Make(const std::string& entry) {
    return std::static_pointer_cast<Token>(
        app.assets.Get<TokenDefinition>(entry + "TokenDefinition")->CreateToken());
  }
};

TEST_F(LiteralTokensTest, AreShownAndStored) {
  const Value point = Value::Map{{"x", 1.0}, {"y", 0.5}, {"z", -2.0}};
  struct Case {
    const char* entry;
    Value stored;
    const char* text;
    Value written;
  };
  const std::string linear = app.assets.Get<EasingData>("Linear")->guid;
  // What is written can differ from what was stored: numbers become floating point, null becomes a
  // zero for Number but stays null for Color, and Tags lose the space in front. A reference that
  // can't be resolved is kept: the color "gone" reads as "No color" yet is written as "gone", so
  // loading and saving doesn't lose it.
  const std::vector<Case> cases = {
      {"Number", 5, "5", 5.0},
      {"Number", nullptr, "0", 0.0},
      {"BlockType", 2.0, "2", 2.0},
      {"Boolean", true, "True", true},
      {"String", "hello", "hello", "hello"},
      {"String", nullptr, "", ""},
      {"Identifier", "score", "score", "score"},
      {"RuleEvent", "goal", "goal", "goal"},
      {"Vector", point, "(1.00, 0.50, -2.00)", point},
      {"Vector", "no point", "(0.00, 0.00, 0.00)", Value::Map{{"x", 0.0}, {"y", 0.0}, {"z", 0.0}}},
      {"Color", "red", "Red", "red"},
      {"Color", "#FF800040", "color", "#FF800040"},
      {"Color", "gone", "No color", "gone"},
      {"Color", "none", "No color", "none"},
      {"Color", nullptr, "color", nullptr},
      {"Tags", " &enemy,!boss", "&enemy,!boss", "&enemy,!boss"},
      {"Ease", linear, "Linear", linear},
      {"Ease", "gone", "", "gone"}};
  for (const Case& each : cases) {
    SCOPED_TRACE(std::string(each.entry) + " " + each.text);
    auto token = Make(each.entry);
    token->ReadFrom({{}, "", each.stored}, library);
    EXPECT_EQ(token->ValueString(), each.text);
    TokenData written;
    token->WriteTo(written);
    EXPECT_EQ(written.value, each.written);
    EXPECT_EQ(written.guid, static_cast<const TokenDefinition&>(token->Definition()).guid);
    // Reading the written form has to give an equal token, or a game would change with each save.
    auto again = Make(each.entry);
    again->ReadFrom(written, library);
    EXPECT_TRUE(again->Equals(*token));
  }
}

TEST_F(LiteralTokensTest, EasesGoFromStartToEnd) {
  const auto& eases = app.assets.Get<EasingLibrary>()->eases;
  EXPECT_FALSE(eases.empty());
  for (const auto& ease : eases) {
    // The ends are compared exactly, without tolerance, so a curve that only comes close to 0 or 1
    // fails.
    EXPECT_EQ(ease->curve.Evaluate(0), 0) << ease->title;
    EXPECT_EQ(ease->curve.Evaluate(1), 1) << ease->title;
  }
}

TEST_F(LiteralTokensTest, GiveTheirValuesToRules) {
  auto five = app.assets.Get<NumberTokenDefinition>("NumberTokenDefinition")->CreateTokenWithValue(5);
  EXPECT_EQ(*five->Constant(), RuleValue(5));
  auto text = app.assets.Get<StringTokenDefinition>("StringTokenDefinition")->CreateTokenWithValue("5");
  EXPECT_FALSE(text->Equals(*five));
  // Copying from a token of another kind converts the value: the number 5 arrives as a text, and
  // the token stays a text token.
  text->CopyValueFrom(*five);
  EXPECT_EQ(text->Constant()->GetValue<std::string>(), "5");
  auto red = Make("Color");
  red->ReadFrom({{}, "", "red"}, library);
  EXPECT_EQ(red->Constant()->GetValue<std::shared_ptr<ColorData>>(), app.assets.Get<ColorData>("red"));
  EXPECT_EQ(red->IconColor(), Engine::Color(1, 0, 0, 1));
}

}  // namespace
}  // namespace Kelbo
