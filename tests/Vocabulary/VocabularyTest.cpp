/*
 * Checks the vocabulary of rules, mostly by running one entry at a time with given operands and
 * comparing what comes out. The fixture registers all entries first; Run then passes the entry,
 * its operands and one shared game to a WordRunner, and AsText turns the result into text so that
 * tables can list failures beside values. Other tests look at GUIDs and types without running
 * anything, or move the time of the game, switch the current game and fill the limits on size.
 */
#include <gmock/gmock.h>

#include <ctime>
#include <fstream>
#include <limits>
#include <optional>
#include <set>

#include "Database/CurrentGame.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/RuntimeEvaluator.h"
#include "RuleSystem/Tags.h"
#include "Runtime/Game.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/RuleData.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/Receivers.h"
#include "Vocabulary/Vocabulary.h"
#include "tests/Vocabulary/WordRunner.h"

namespace Kelbo {
namespace {

using Engine::Vector3;
using testing::ElementsAre;
using Texts = std::vector<std::string>;
using Operands = std::vector<RuleValue>;

RuleValue Text(std::string text) { return RuleValue::Create(std::move(text)); }
// The list is shared and not copied, so a test that keeps the pointer sees what actions do to it.
std::shared_ptr<TextList> List(Texts items) { return std::make_shared<TextList>(std::move(items)); }

class VocabularyTest : public testing::Test {
 protected:
  VocabularyTest() { RegisterVocabulary(app.assets); }

  template <class Word>
  std::optional<RuleValue> Run(const Word& word, Operands operands) {
    // Created at the first run and kept for the rest of the test, so tests that only inspect
    // entries don't build one.
    if (!runner) runner.emplace(app);
    return runner->Run(word, std::move(operands), game);
  }
  // A run without a result reads as "failed", which keeps it apart from NaN, a number that a run
  // can give.
  std::string AsText(const std::string& entry, Operands operands) {
    const auto result = Run(entry, std::move(operands));
    return result ? result->ToText() : "failed";
  }

  Engine::App app;
  Game game{nullptr, nullptr};
  // Declared last and so destroyed first, while the app it was created with still exists.
  std::optional<WordRunner> runner;
};

TEST_F(VocabularyTest, NamesEveryEntryForEver) {
  std::set<std::string> guids, texts;
  for (const auto& entry : app.assets.All<TokenDefinition>()) {
    SCOPED_TRACE(entry->displayName);
    EXPECT_TRUE(guids.insert(entry->guid).second);
    // A GUID in its usual form has 32 digits and 4 hyphens.
    EXPECT_EQ(entry->guid.size(), 36u);
    EXPECT_FALSE(entry->displayName.empty());
    EXPECT_TRUE(texts.insert(entry->displayName).second) << "reads like another";
    EXPECT_TRUE(entry->categoryId);
  }
}

// Stored games know entries by these GUIDs. New entries are added to the file; a line
// that is there never changes.
TEST_F(VocabularyTest, GuidsNeverChange) {
  // The path is relative, so the tests have to run from the directory that holds "tests". If the
  // file can't be opened the loop reads nothing, and the count below fails.
  std::ifstream file("tests/Vocabulary/guids.txt");
  int count = 0;
  for (std::string guid, name; file >> guid >> name; ++count)
    EXPECT_EQ(app.assets.Get<TokenDefinition>(name)->guid, guid) << name;
  // The loop only checks names that are in the file; the count finds an entry that was registered
  // but not added there.
  EXPECT_EQ(count, int(app.assets.All<TokenDefinition>().size())) << "add new entries to the file";
}

TEST_F(VocabularyTest, Operators) {
  const Vector3 v(1, 2, 3);
  const float nan = std::numeric_limits<float>::quiet_NaN();
  // Two vectors multiply to their dot product: 1*4 + 2*5 + 3*6 = 32. Dividing by zero fails, also
  // by -0.0, but a power without a real result is NaN. Vectors are equal within a tolerance: a
  // difference of 0.000001 is ignored and 0.001 is not. Texts are ordered without regard to case,
  // as "apple" comes before "Banana" although its first byte is greater, while equality of texts
  // does tell "a" from "A".
  const struct {
    std::string entry;
    RuleValue left, right;
    std::string result;
  } cases[] = {
      {"AddTokenDefinition", 1, 2, "3"},
      {"AddTokenDefinition", v, v, "(2.00, 4.00, 6.00)"},
      {"AddTokenDefinition", Text("a"), 1.5, "a1.5"},
      {"AddTokenDefinition", 1e7, Text("b"), "1E+07b"},
      {"AddTokenDefinition", Text("v"), v, "v(1.00, 2.00, 3.00)"},
      {"AddTokenDefinition", v, Text("v"), "(1.00, 2.00, 3.00)v"},
      {"AddTokenDefinition", v, 1, "failed"},
      {"SubtractTokenDefinition", v, Vector3(1, 1, 1), "(0.00, 1.00, 2.00)"},
      {"MultiplyTokenDefinition", v, Vector3(4, 5, 6), "32"},
      {"MultiplyTokenDefinition", 2, v, "(2.00, 4.00, 6.00)"},
      {"MultiplyTokenDefinition", v, 2, "(2.00, 4.00, 6.00)"},
      {"DivideTokenDefinition", Vector3(2, 4, 6), 2, "(1.00, 2.00, 3.00)"},
      {"DivideTokenDefinition", 1, -0.0, "failed"},
      {"DivideTokenDefinition", v, 0, "failed"},
      {"PowTokenDefinition", 2, 3, "8"},
      {"PowTokenDefinition", -8, 0.5, "NaN"},
      // Comparisons of numbers are tolerant, equality is not.
      {"ComparisonTokenDefinition.LessOrEqual", 1.0000001, 1, "True"},
      {"ComparisonTokenDefinition.Less", 1, 1.0000001, "False"},
      {"ComparisonTokenDefinition.NotEqual", 1, 1.0000001, "False"},
      {"EqualsTokenDefinition", 1, 1.0000001, "False"},
      {"ComparisonTokenDefinition.GreaterOrEqual", nan, nan, "True"},
      {"EqualsTokenDefinition", nan, nan, "False"},
      {"ComparisonTokenDefinition.Less", Text("apple"), Text("Banana"), "True"},
      {"ComparisonTokenDefinition.Greater", Text("apple"), Text("Banana"), "False"},
      {"ComparisonTokenDefinition.Greater", v, v, "failed"},
      {"EqualsTokenDefinition", v, Vector3(1, 2, 3.000001f), "True"},
      {"EqualsTokenDefinition", v, Vector3(1, 2, 3.001f), "False"},
      {"EqualsTokenDefinition", Text("a"), Text("A"), "False"},
      {"EqualsTokenDefinition", 1, true, "False"},
      {"AndTokenDefinition", true, false, "False"},
      {"OrTokenDefinition", true, false, "True"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(AsText(c.entry, {c.left, c.right}), c.result)
        << c.entry << ": " << c.left.ToText() << ", " << c.right.ToText();
  EXPECT_EQ(AsText("NotTokenDefinition", {true}), "False");
  // Together the two would have 1,200,000 characters; the run fails and doesn't return a shortened
  // text.
  EXPECT_EQ(AsText("AddTokenDefinition", {Text(std::string(600'000, 'a')), Text(std::string(600'000, 'a'))}),
            "failed");
}

TEST_F(VocabularyTest, Numbers) {
  // Entries that are functions of Math take this object as their first operand; the others, such
  // as Sin and Lerp, start with their number.
  const RuleValue math(std::make_shared<Math>());
  const float nan = std::numeric_limits<float>::quiet_NaN();
  // Angles are in degrees and halves round to the even neighbor, 2.5 to 2. Clamp takes the maximum
  // before the minimum. Remap brings 5 from 0..2 to 10..20: the fraction 2.5 is cut to 1 and gives
  // 20, or gives 10 + 2.5*10 = 35 unclamped. An empty source range gives the start of the target.
  // Max returns its second operand when either is NaN, so the order matters. Smooth is 6t^5 -
  // 15t^4 + 10t^3 and isn't clamped: at 2 it is 192 - 240 + 80 = 32.
  const struct {
    std::string entry;
    Operands operands;
    float result;
  } cases[] = {
      {"SinTokenDefinition", {30}, 0.5f},
      {"TanTokenDefinition", {45}, 1},
      {"RoundTokenDefinition", {2.5}, 2},
      {"RoundTokenDefinition", {-3.5}, -4},
      {"ClampTokenDefinition", {-1, 10, 0}, 0},
      {"ClampTokenDefinition", {11, 10, 0}, 10},
      {"InverseLerpTokenDefinition", {5, 3, 3}, 0},
      {"InverseLerpUnclampedTokenDefinition", {5, 0, 2}, 2.5f},
      {"LerpTokenDefinition", {1.5, 0, 10}, 10},
      {"LerpUnclampedTokenDefinition", {1.5, 0, 10}, 15},
      {"DeltaAngleFunction", {math, 350, 10}, 20},
      {"DeltaAngleFunction", {math, 10, 350}, -20},
      {"DeltaAngleFunction", {math, 0, -180}, 180},
      {"MathMaxFunction", {math, nan, 1}, 1},
      {"MathMaxFunction", {math, 1, nan}, nan},
      {"MathMinFunction", {math, 2, 1}, 1},
      {"MathRemapFunctionDefinition", {math, 5, 0, 2, 10, 20}, 20},
      {"MathRemapFunctionDefinition", {math, 5, 2, 2, 10, 20}, 10},
      {"MathRemapUnclampedFunctionDefinition", {math, 5, 0, 2, 10, 20}, 35},
      {"MathRepeatFunction", {math, -1, 3}, 2},
      {"MathRepeatFunction", {math, 7, 3}, 1},
      {"MathRepeatFunction", {math, 7, 0}, nan},
      {"MathSignFunction", {math, -0.0}, 0},
      {"MathSignFunction", {math, 1e-30}, 1},
      {"MathSmoothFunction", {math, 0.5}, 0.5f},
      {"MathSmoothFunction", {math, 2}, 32},
  };
  for (const auto& c : cases) {
    const auto result = Run(c.entry, c.operands);
    // Stops the test here, as the next line reads the result.
    ASSERT_TRUE(result) << c.entry;
    // NaN is expected in some cases and has to match NaN, which a plain comparison of floats never
    // does.
    EXPECT_THAT(result->GetValue<Number>().value, testing::NanSensitiveFloatNear(c.result, 1e-5f)) << c.entry;
  }

  int warnings = 0;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine&) { ++warnings; });
  // The root of a negative number is taken from its magnitude, with a warning. The same root of 9
  // logs nothing, so one line is counted for both.
  EXPECT_EQ(AsText("SquareRootTokenDefinition", {-9}), "3");
  EXPECT_EQ(AsText("SquareRootTokenDefinition", {9}), "3");
  EXPECT_EQ(warnings, 1);
}

TEST_F(VocabularyTest, Texts) {
  // Positions and lengths count UTF-16 units, so the emoji counts as 2. A start of 1.5 rounds to
  // 2, and a piece that would pass the end fails; with the length 2147483647, start plus length
  // doesn't fit into 32 bits and has to fail as well. Replacing 5000 letters by 5000 each would
  // make 25,000,000 characters and fails too. In a vector, parts that can't be read become 0, and
  // a fourth part fails only if it is a number.
  const struct {
    std::string entry;
    Operands operands;
    std::string result;
  } cases[] = {
      {"StringContainsFunctionDefinition", {Text("Hello"), Text("hello")}, "False"},
      {"StringIndexOfFunctionDefinition", {Text("😀lo"), Text("lo")}, "2"},
      {"StringIndexOfFunctionDefinition", {Text("hello"), Text("")}, "0"},
      {"StringLengthFunctionDefinition", {Text("😀")}, "2"},
      {"StringReplaceFunctionDefinition", {Text("banana"), Text("a"), Text("")}, "bnn"},
      {"StringReplaceFunctionDefinition", {Text("banana"), Text(""), Text("x")}, "failed"},
      {"StringReplaceFunctionDefinition",
       {Text(std::string(5000, 'a')), Text("a"), Text(std::string(5000, 'a'))},
       "failed"},
      {"StringSubstringFunctionDefinition", {Text("hello"), 1.5, 2}, "ll"},
      {"StringSubstringFunctionDefinition", {Text("hello"), 4, 2}, "failed"},
      {"StringSubstringFunctionDefinition", {Text("hello"), 1, 2147483647}, "failed"},
      {"StringToVectorFunctionDefinition", {Text("(1.00, 2.00, 3.00)")}, "(1.00, 2.00, 3.00)"},
      {"StringToVectorFunctionDefinition", {Text(",5")}, "(0.00, 5.00, 0.00)"},
      {"StringToVectorFunctionDefinition", {Text("a, 2, b")}, "(0.00, 2.00, 0.00)"},
      {"StringToVectorFunctionDefinition", {Text("1,2,3,4")}, "failed"},
      {"StringToVectorFunctionDefinition", {Text("1,2,3,x")}, "(1.00, 2.00, 3.00)"},
      {"TextToTagFunctionDefinition", {Text("&a,!b")}, "&a,!b"},
      {"ToTextFunctionDefinition", {true}, "True"},
      {"TruthToBinaryFunction", {true}, "1"},
  };
  for (const auto& c : cases) EXPECT_EQ(AsText(c.entry, c.operands), c.result) << c.entry;

  // Brackets or a minus at the end make a number negative, but a second sign in addition gives
  // NaN. Commas between digits are skipped wherever they stand, so "12,5" is 125; in front or
  // after the point they are refused. Text that isn't a number gives NaN and doesn't fail, so a
  // rule goes on with it.
  const std::pair<std::string, std::string> numbers[] = {
      {"12.5", "12.5"},      {" -3 ", "-3"},  {"(7)", "-7"},    {"7-", "-7"},  {"1e3", "1000"},
      {"1,234.5", "1234.5"}, {"12,5", "125"}, {"abc", "NaN"},   {"", "NaN"},   {"+-3", "NaN"},
      {"(-3)", "NaN"},       {",5", "NaN"},   {"1.2,5", "NaN"}, {".5", "0.5"}, {"( ¤7 )", "-7"},
      {"()", "NaN"},         {"(", "NaN"},    {"nan", "NaN"},
  };
  for (const auto& [text, result] : numbers)
    EXPECT_EQ(AsText("TextToNumberFunctionDefinition", {Text(text)}), result) << text;
}

TEST_F(VocabularyTest, Vectors) {
  // Each vector is followed by its pitch and yaw in degrees. Pitch is positive downwards; yaw
  // starts at the x axis and grows towards z. Straight up, straight down and the zero vector have
  // no direction in the plane, and their yaw is 0.
  const std::pair<Vector3, std::pair<float, float>> angles[] = {
      {{0, -1, 0}, {90, 0}}, {{0, 5, 0}, {-90, 0}},  {{0, 0, 0}, {0, 0}},
      {{0, 0, 1}, {0, 90}},  {{-1, 0, 0}, {0, 180}}, {{0, 0, -1}, {0, -90}},
  };
  for (const auto& [vector, expected] : angles) {
    SCOPED_TRACE(RuleValue(vector).ToText());
    EXPECT_NEAR(Run("GetPitchDefinition", {vector})->GetValue<Number>(), expected.first, 1e-4);
    EXPECT_NEAR(Run("GetYawDefinition", {vector})->GetValue<Number>(), expected.second, 1e-4);
  }
}

TEST_F(VocabularyTest, ComponentsOfVectorsAreKeptInTheirTokens) {
  // Offering tokens needs a factory; the components come from the definition itself, so one that
  // creates nothing will do.
  struct NoFactory final : ITokenFactory {
    std::vector<TokenPtr> CreateTokens(const ITokenDefinition&) override { return {}; }
  } factory;
  const RuleValue vector(Vector3(1, 2, 3));
  // The index is the place among the offered tokens, here 1 for Y and 2 for the third component;
  // at() throws if fewer are offered.
  const auto offered = [&](const char* entry, size_t index) {
    return std::static_pointer_cast<Token>(
        app.assets.Get<TokenDefinition>(entry)->CreatePossibleTokens(factory).at(index));
  };
  const auto y = offered("GetVectorElementFunction", 1);
  EXPECT_EQ(y->Name(), "Y");
  EXPECT_EQ(Run(y, {vector})->ToText(), "2");
  EXPECT_EQ(Run(offered("SetVectorElementFunction", 2), {vector, 9})->ToText(), "(1.00, 2.00, 9.00)");

  auto library = app.assets.Get<RuntimeLibrary>();
  TokenData data;
  y->WriteTo(data);
  // A new token of the same definition knows nothing of the component until it reads the data, so
  // this shows that the choice is stored.
  const auto loaded = std::static_pointer_cast<Token>(y->Definition().CreateToken());
  loaded->ReadFrom(data, *library);
  EXPECT_TRUE(loaded->Equals(*y));
  EXPECT_EQ(Run(loaded, {vector})->ToText(), "2");
  // There is no component 7. Reading accepts the number, and only running the token fails.
  data.value["_index"] = 7;
  loaded->ReadFrom(data, *library);
  EXPECT_FALSE(Run(loaded, {vector}));
}

TEST_F(VocabularyTest, ListsAreChangedOnlyByActions) {
  const auto list = List({"a", "b", "c"});
  // The index rounds like other numbers, 1.5 to 2, and has to be from 0 to 2 for this list.
  EXPECT_EQ(AsText("GetListItemFunctionDefinition", {list, 1.5}), "c");
  EXPECT_EQ(AsText("GetListItemFunctionDefinition", {list, 3}), "failed");
  EXPECT_EQ(AsText("GetListItemFunctionDefinition", {list, -1}), "failed");
  EXPECT_EQ(AsText("ListToTextFunctionDefinition", {list, Text(", ")}), "a, b, c");
  EXPECT_EQ(AsText("GetIndexOfTextListItemFunctionDefinition", {list, Text("B")}), "-1");
  // The same list is given twice; the joined list is a new one and the operand keeps its three
  // items.
  const auto joined = Run("JoinListsFunctionDefinition", {list, list})->GetValue<std::shared_ptr<TextList>>();
  EXPECT_THAT(joined->items, ElementsAre("a", "b", "c", "a", "b", "c"));
  EXPECT_EQ(list->Count(), 3);

  const auto clone = Run("CloneListFunctionDefinition", {list})->GetValue<std::shared_ptr<TextList>>();
  // Step by step: "a c", then "a c d", then "a c d e", as an index equal to the size inserts at
  // the end. Index 5 is beyond the four items and changes nothing. Last, "z" replaces "a". The
  // clone was taken before and has items of its own.
  Run("RemoveListItemAction", {list, 1});
  Run("AddTextListItemAction", {list, Text("d")});
  Run("InsertTextListItemAction", {list, 3, Text("e")});
  Run("InsertTextListItemAction", {list, 5, Text("f")});
  Run("SetTextListItemAction", {list, 0, Text("z")});
  EXPECT_THAT(list->items, ElementsAre("z", "c", "d", "e"));
  EXPECT_THAT(clone->items, ElementsAre("a", "b", "c"));

  // Two separators in a row still count: "a,,b" gives three pieces, so the later ones keep their
  // index.
  const std::tuple<std::string, std::string, Texts> pieces[] = {
      {"a,,b", ",", {"a", "", "b"}}, {"abc", "", {"abc"}}, {"", ",", {""}}};
  for (const auto& [text, separator, expected] : pieces)
    EXPECT_EQ(Run("SplitToTextListFunctionDefinition", {Text(text), Text(separator)})
                  ->GetValue<std::shared_ptr<TextList>>()
                  ->items,
              expected);
}

TEST_F(VocabularyTest, ListsAreTypedByWhatTheyHold) {
  // A list type either knows what its items are or is the general one. An item of a text list is a
  // text and one of the general list can be anything. A clone keeps the type of its list, whereas
  // joining gives the general type even for two text lists.
  const RuleType textList = RuleType::ListType<TextList, std::string>(), anyList = RuleType::ListType();
  const RuleType number = RuleType::Number, text = RuleType::String;
  const struct {
    std::string entry;
    std::vector<RuleType> operands;
    RuleType result;
  } cases[] = {
      {"GetListItemFunctionDefinition", {textList, number}, text},
      {"GetListItemFunctionDefinition", {anyList, number}, RuleType::Any},
      {"GetListItemFunctionDefinition", {text, number}, RuleType::Error},
      {"CloneListFunctionDefinition", {textList}, textList},
      {"JoinListsFunctionDefinition", {textList, textList}, anyList},
      {"SplitToTextListFunctionDefinition", {text, text}, textList},
      {"AddTextListItemAction", {textList, text}, RuleType::Void},
      {"AddTextListItemAction", {text, text}, RuleType::Error},
      {"EqualsTokenDefinition", {number, text}, RuleType::Error},
      {"EqualsTokenDefinition", {number, number}, RuleType::Bool},
      {"NotTokenDefinition", {number}, RuleType::Error},
  };
  for (const auto& c : cases) {
    const auto entry = app.assets.Get<TokenDefinition>(c.entry);
    // Types are found from the types of the operands alone, without a run. That is stricter than
    // running: a number and a text can't be compared here, while comparing 1 with true at run time
    // is just False.
    EXPECT_EQ(entry->EvaluateType(*entry->CreateToken(), c.operands), c.result) << c.entry;
  }
}

TEST_F(VocabularyTest, TagsAreCopiedWithTheirConditions) {
  const auto query = [](const char* text) { return RuleValue(Tags::Parse(text)); };
  // Both the leading & and the ! of the first operand survive, and the plain "a" of the second
  // adds no second "a".
  EXPECT_EQ(AsText("JoinTagsFunctionDefinition", {query("&b,!a"), query("c,a")}), "&!a,b,c");
  const RuleValue ab = query("a,b");
  // Works on the same tags each time, so every result starts from "a,b"; the last check shows that
  // they were copied and not changed.
  const auto feature = [&](const char* tag, bool enable) {
    return AsText("SetTagsFeatureFunctionDefinition", {ab, Text(tag), enable});
  };
  EXPECT_EQ(feature("c", true), "a,b,c");
  EXPECT_EQ(feature("a", false), "b");
  EXPECT_EQ(feature("a", true), "a,b");
  EXPECT_EQ(ab.ToText(), "a,b");
}

TEST_F(VocabularyTest, Colors) {
  const RuleValue gray(std::make_shared<ColorData>(Engine::Color::Gray));
  // Channels go from 0 to 255 here and from 0 to 1 in the color: half of 255 is 127.5. In HSV the
  // hue is in degrees and the other two are percentages.
  EXPECT_EQ(AsText("GetColorRGBFunctionDefinition", {gray}), "(127.50, 127.50, 127.50)");
  EXPECT_EQ(AsText("GetColorHSVFunctionDefinition", {gray}), "(0.00, 0.00, 50.00)");
  const auto color = [&](const char* entry, Operands operands) {
    return Run(entry, std::move(operands))->GetValue<std::shared_ptr<ColorData>>();
  };
  // Alpha is limited to its range, unlike the channels below, where 510 / 255 stays 2.
  for (auto [alpha, expected] : {std::pair(300.0f, 1.0f), {-5.0f, 0.0f}, {127.5f, 0.5f}})
    EXPECT_EQ(color("SetColorAlphaFunctionDefinition", {gray, alpha})->color.a, expected);
  EXPECT_EQ(color("VectorToColorTokenDefinition", {Vector3(510, 0, 0)})->color, Engine::Color(2, 0, 0));
  const auto green = color("VectorToHSVColorTokenDefinition", {Vector3(120, 100, 50)});
  EXPECT_TRUE(Engine::Approximately(green->color, {0, 0.5f, 0}));
  // A color made by a rule is named by its channels in hexadecimal: 0.5 * 255 rounds to 128, which
  // is 80.
  EXPECT_EQ(green->displayName, "008000");
}

TEST_F(VocabularyTest, NumbersMoveWithTheTimeOfTheGame) {
  const RuleValue moving(std::make_shared<AniNumber>());
  auto linear = std::make_shared<EasingData>();
  linear->curve = Engine::Curve::Linear(0, 0, 1, 1);
  // The operands are the target, the duration and the ease. Queued are one second up to 10, one
  // second of waiting and one second back to 0, so 3 seconds remain at the start.
  Run("EnqueueNumberAnimationFunctionDefinition", {moving, 10, 1, linear});
  Run("EnqueueAniNumberWaitFunctionDefinition", {moving, 1});
  Run("EnqueueNumberAnimationFunctionDefinition", {moving, 0, 1, linear});
  EXPECT_EQ(AsText("GetAniNumberTimeRemainingFunctionDefinition", {moving}), "3");
  for (auto [time, value] : {std::pair(0.5f, "5"), {1.5f, "10"}, {2.5f, "5"}}) {
    // Nothing else advances the number: its value is worked out from the time of the game. At 1.5
    // it waits at 10, and at 2.5 it is halfway back.
    game.elapsedTime = time;
    EXPECT_EQ(AsText("GetAniNumberValueFunctionDefinition", {moving}), value);
  }
  // The time is still 2.5, in the middle of the last animation; setting the value drops the queue.
  // The result is the same object, so a rule can go on with it.
  EXPECT_EQ(Run("ClearAndSetAniNumberFunctionDefinition", {moving, 7}), moving);
  EXPECT_EQ(AsText("GetAniNumberFinalValueFunctionDefinition", {moving}), "7");
  EXPECT_EQ(AsText("IsAniNumberAnimatingFunctionDefinition", {moving}), "False");
}

TEST_F(VocabularyTest, SavedValuesBelongToOneGame) {
  const RuleValue run{Engine::Ref<Game>(&game)};
  const auto current = app.assets.Get<CurrentGame>();
  // Values are kept for the game that is open here, not for the Game object: after opening "two"
  // the same object no longer finds "best". A name without a value reads as 0.
  current->Open({"one", "drafts"});
  Run("SetLocalValueActionDefinition", {run, Text("best"), 3});
  EXPECT_EQ(AsText("GetLocalValueFunctionDefinition", {run, Text("best")}), "3");
  EXPECT_EQ(AsText("GetLocalValueFunctionDefinition", {run, Text("last")}), "0");
  current->Open({"two", "drafts"});
  EXPECT_EQ(AsText("GetLocalValueFunctionDefinition", {run, Text("best")}), "0");
}

TEST_F(VocabularyTest, AGameSavesOnlySoManyValues) {
  const RuleValue run{Engine::Ref<Game>(&game)};
  const auto save = [&](int key, int value) {
    Run("SetLocalValueActionDefinition", {run, Text(std::to_string(key)), value});
  };
  const auto saved = [&](int key) {
    return AsText("GetLocalValueFunctionDefinition", {run, Text(std::to_string(key))});
  };
  constexpr int board = 100 * 100;
  // Saves 10,001 keys, one more than fit. Key 9999 is the last one kept, and key 10000 is dropped
  // and reads as 0.
  for (int i = 0; i <= board; ++i) save(i, 7);
  EXPECT_EQ(saved(board - 1), "7");
  EXPECT_EQ(saved(board), "0");
  save(1, 77);
  EXPECT_EQ(saved(1), "77") << "those that are there can change";
}

// Each of these took seconds.
TEST_F(VocabularyTest, LongOperandsTakeNoLongTime) {
  // The part agrees with the text at each of 250,000 starts until its last letter, so a plain
  // search would compare about 62 billion characters.
  const RuleValue text = Text(std::string(500'000, 'a')), part = Text(std::string(250'000, 'a') + "b");
  const auto tags = [](const char* start) {
    Texts names;
    // The two sets have no name in common; comparing each name with each would take 400 million
    // steps.
    for (int i = 0; i < 20'000; ++i) names.push_back(start + std::to_string(i));
    return RuleValue(std::make_shared<Tags>(names));
  };
  const std::clock_t start = std::clock();  // of the processor: others may use the machine
  EXPECT_EQ(AsText("StringContainsFunctionDefinition", {text, part}), "False");
  EXPECT_EQ(AsText("StringIndexOfFunctionDefinition", {text, part}), "-1");
  Run("StringReplaceFunctionDefinition", {text, part, Text("")});
  Run("SplitToTextListFunctionDefinition", {text, part});
  Run("JoinTagsFunctionDefinition", {tags("a"), tags("b")});
  // Two seconds of processor time for all five runs together.
  EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
}

TEST_F(VocabularyTest, TextsThatRulesHoldHaveABound) {
  std::vector<RuleValue> held;
  const RuleValue half = Text(std::string(RuleLimits::textSize / 2, 'a'));
  // Values in held stay alive and count towards the limit for all texts. The 1000 ends the loop
  // should that limit never be met.
  while (held.size() < 1000) {
    const auto made = Run("AddTokenDefinition", {half, half});
    if (!made) break;
    held.push_back(*made);
  }
  EXPECT_GT(held.size(), 100u);
  // Each result is as long as a text may be, so no more than this quotient can be held at once.
  EXPECT_LE(held.size(), RuleLimits::allTextsSize / RuleLimits::textSize);
  held.clear();
  // Only texts still held count: once they are released, the same run succeeds again.
  EXPECT_TRUE(Run("AddTokenDefinition", {half, half}));

  // Many lists of many short texts take as much.
  const RuleValue list = List(Texts(RuleLimits::listSize, std::string(100, 'a')));
  while (held.size() < 1000) {
    const auto copy = Run("CloneListFunctionDefinition", {list});
    if (!copy) break;
    held.push_back(*copy);
  }
  EXPECT_GT(held.size(), 5u);
  // A copy holds listSize texts of 100 characters, and these are counted one by one, not as a
  // single list.
  EXPECT_LE(held.size(), RuleLimits::allTextsSize / (RuleLimits::listSize * 100));
  held.resize(2);
  EXPECT_TRUE(Run("CloneListFunctionDefinition", {list}));
}

TEST_F(VocabularyTest, AbsentObjectsFail) {
  EXPECT_FALSE(Run("GetListSizeFunctionDefinition", {std::shared_ptr<TextList>()}));
  EXPECT_FALSE(Run("EvaluateEaseFunctionDefinition", {std::shared_ptr<EasingData>(), 1}));
  // A list that is absent fails as the receiver of a function, but joined to a text it adds
  // nothing.
  EXPECT_EQ(AsText("AddTokenDefinition", {std::shared_ptr<TextList>(), Text("a")}), "a");
}

}  // namespace
}  // namespace Kelbo
