#include <gmock/gmock.h>

#include <limits>

#include "Engine/Core/Log.h"
#include "Foundation/CellUtils.h"
#include "Foundation/RandomChoice.h"
#include "Foundation/Squirrel3.h"
#include "Foundation/TextUtils.h"
#include "Tables/ColorLibrary.h"
#include "Tables/ColorUtils.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

TEST(TextUtilsTest, InviteCodesAreTheSameOnEveryDevice) {
  EXPECT_EQ(CodeGenerator::GenerateInviteCode("abc"), "MKB6AZG");
}

TEST(TextUtilsTest, NamesSortAsPlayersCount) {
  std::vector<std::string> names = {"B10", "Item10", "B9", "a01", "A", "Item2", "a1", "x99999999999", "x5"};
  std::sort(names.begin(), names.end(), FastAlphanumericComparer());
  EXPECT_THAT(names, ElementsAre("a1", "a01", "A", "B9", "B10", "Item2", "Item10", "x5", "x99999999999"));
}

TEST(TextUtilsTest, CountsGetShort) {
  const std::pair<int, const char*> cases[] = {
      {999, "999"},       {1000, "1.0K"},      {1234, "1.234K"},  {12345, "12.35K"}, {99999, "100.0K"},
      {123456, "123.5K"}, {999999, "1000.0K"}, {1000000, "1.0M"}, {-5000, "-5000"},  {2345678, "2.3M"}};
  for (auto [value, text] : cases) EXPECT_EQ(NumberFormat::GetShortNumberString(value), text);
}

TEST(TextUtilsTest, NumberFieldsTakeOnlyNumbers) {
  struct Case {
    const char* text;
    char32_t added;
    bool accepted;
  };
  const Case cases[] = {{"", '-', true},  {"12", '-', false}, {"1.5", ',', false}, {"1", ',', true},
                        {"-", '.', true}, {"1", 'e', false},  {"1", U'٣', false},  {"-1.", '7', true}};
  for (const Case& c : cases)
    EXPECT_EQ(TMProUtils::OnValidateCharacterForInputField(c.text, 0, c.added) != 0, c.accepted)
        << c.text << " + " << uint32_t(c.added);

  const std::pair<const char*, float> values[] = {{"", 0},      {"-", 0},  {"-,", 0},      {".", 0},
                                                  {"1,5", 1.5}, {"5.", 5}, {"-.25", -0.25}};
  for (auto [text, value] : values) EXPECT_EQ(TMProUtils::GetValue(text), value) << text;
  EXPECT_THROW(TMProUtils::GetValue("abc"), Engine::FormatError);
}

TEST(TextUtilsTest, ChangesTexts) {
  EXPECT_EQ(ToSentenceCase("playerHealthBar"), "player Health Bar");
  EXPECT_EQ(Replace("a😀bc", 1, 2, "-"), "a-bc");
  EXPECT_THROW(Replace("abc", 2, 2, ""), Engine::IndexError);
  const std::string bytes("\x00\xFF\x1A", 3);
  EXPECT_EQ(StringUtils::ToHexString(bytes), "00ff1a");
  EXPECT_EQ(StringUtils::FromHexString("00FF1a7"), bytes);
  EXPECT_THROW(StringUtils::FromHexString("0g"), Engine::FormatError);
  EXPECT_EQ(ToSmartString(std::vector<int>{1, 2, 3}), "(1, 2, 3)");
  EXPECT_TRUE(InputUtils::IsValidEmail("  a@b.com "));
  EXPECT_FALSE(InputUtils::IsValidEmail("a@b.c"));
  EXPECT_FALSE(InputUtils::IsValidEmail("abc.com"));
}

TEST(ColorUtilsTest, StoredTextIsAGuidOrDigits) {
  ColorLibrary library;
  library.noColor = std::make_shared<ColorData>();
  library.noColor->guid = "none";
  auto red = std::make_shared<ColorData>();
  red->guid = "red-guid";
  library.colors = {red};

  const ColorData mixed(Engine::Color(1, 0.5f, 0, 1));
  EXPECT_EQ(mixed.displayName, "FF8000");
  const std::string text = ColorUtils::SerializeColorData(mixed);
  EXPECT_EQ(text, "#FF8000FF");
  const auto read = ColorUtils::ParseGuidOrHtml(text, library);
  EXPECT_EQ(read->guid, "");
  EXPECT_EQ(ColorUtils::SerializeColorData(*read), text);

  EXPECT_EQ(ColorUtils::ParseGuidOrHtml(ColorUtils::SerializeColorData(*red), library), red);
  EXPECT_EQ(ColorUtils::ParseGuidOrHtml("gone", library), library.noColor);
  EXPECT_FALSE(library.IsValid(*library.noColor));
  EXPECT_TRUE(library.IsValid(*read));
}

TEST(ColorUtilsTest, Shifts) {
  using Engine::Color;
  EXPECT_TRUE(Approximately(ColorUtils::GetComplementaryColor(Color(1, 0, 0, 0)), Color::Cyan));
  EXPECT_TRUE(Approximately(ColorUtils::GetColorWithChangedValue(Color::Red, -0.5f), Color(0.5f, 0, 0)));
  EXPECT_TRUE(Approximately(ColorUtils::GetColorWithChangedSaturation(Color::Red, -2), Color::White));
}

// The expected numbers were worked out apart from this code.
TEST(Squirrel3Test, HashesAreFixedForAllTime) {
  EXPECT_EQ(Squirrel3::ComputeHash(uint64_t(0), uint64_t(0)), 0x1AD42C4816CC283Du);
  EXPECT_EQ(Squirrel3::ComputeHash(-1, uint64_t(7)), 0xBF20A4FD7C2660D6u);
  EXPECT_EQ(Squirrel3::ComputeHash(3, -2, 5, 11), 0x6B657AA51A01F697u);
}

TEST(CellUtilsTest, CellsComeInOrder) {
  std::vector<Vector3Int> cells;
  for (Vector3Int cell : Vector3IntUtils::Range({2, 1, 2})) cells.push_back(cell);
  EXPECT_THAT(
      cells, ElementsAre(Vector3Int(0, 0, 0), Vector3Int(0, 0, 1), Vector3Int(1, 0, 0), Vector3Int(1, 0, 1)));
  std::vector<Vector2Int> flat;
  for (Vector2Int cell : Vector2IntUtils::Range({-1, 4}, {0, 5})) flat.push_back(cell);
  EXPECT_THAT(flat, ElementsAre(Vector2Int(-1, 4), Vector2Int(-1, 5), Vector2Int(0, 4), Vector2Int(0, 5)));
  for (Vector2Int empty : {Vector2Int(0, 3), Vector2Int(3, 0), Vector2Int(-1, -1)})
    for (Vector2Int cell : Vector2IntUtils::Range(empty)) ADD_FAILURE() << cell.x << " " << cell.y;
  EXPECT_FALSE(Vector2IntUtils::IsInRange({2, 2}, {2, 0}));
  EXPECT_EQ(Vector3IntUtils::Modulo({-5, 5, 7}, 3), Vector3Int(-2, 2, 1));
  EXPECT_EQ(IntUtils::CeilDiv(65, 64), 2);
  EXPECT_EQ(IntUtils::CeilDiv(0, 64), 1);
  EXPECT_EQ(IntUtils::CeilDiv(5, 0), 1);
}

TEST(CellUtilsTest, RectanglesOfCells) {
  const RectInt rect{{0, 0}, {2, 2}};
  EXPECT_EQ(rect.Encapsulate({5, -1}), (RectInt{{0, -1}, {5, 3}}));
  EXPECT_EQ(rect.Expand({1, 2}), (RectInt{{-1, -2}, {4, 6}}));
  EXPECT_EQ(RectInt({{5, 5}, {-2, -2}}).Min(), Vector2Int(3, 3));
  EXPECT_EQ(RectInt::CreateCenterSize({0, 0}, {4, -3}).position, Vector2Int(-2, 1));
  EXPECT_THAT(AllPositionsWithinInclusive({{0, 0}, {1, 2}}),
              ElementsAre(Vector2Int(0, 0), Vector2Int(1, 0), Vector2Int(0, 1), Vector2Int(1, 1),
                          Vector2Int(0, 2), Vector2Int(1, 2)));
  for (Vector2Int cell : AllPositionsWithinInclusive(rect)) {
    EXPECT_TRUE(rect.ContainsInclusive(cell));
    EXPECT_EQ(ContainsExclusive(rect, cell), cell == Vector2Int::One);
  }
  EXPECT_FALSE(rect.ContainsInclusive({3, 1}));
}

TEST(MathUtilsTest, RoundsInManyWays) {
  EXPECT_EQ(MathUtils::RoundToInt(2.5f), 3);
  EXPECT_EQ(MathUtils::RoundToInt(-2.5f), -2);
  EXPECT_EQ(MirtVector2Utils::RoundVector({2.5f, -2.5f}), Vector2(2, -2));
  EXPECT_EQ(MirtVector2Utils::FloorVectorToNearest({1.3f, 2.7f}, 0.5f), Vector2(1, 2.5f));
  EXPECT_EQ(FloatExtensions::RoundToNearest(2.7f, 0.5f), 2.5f);
  EXPECT_EQ(FloatExtensions::RoundToNearest(-0.2f, 1), -1);
  EXPECT_EQ(MathUtils::Repeat(-5, 4), 3);
  EXPECT_EQ(MathUtils::Pow(2, 3), 8);
  EXPECT_EQ(MathUtils::Pow(2, -1), 2);
  EXPECT_EQ(MathUtils::Remap(15, 0, 10, 0, 1), 1.5f);
  EXPECT_EQ(MathUtils::ClampedRemap(15, 0, 10, 0, 1), 1);
  EXPECT_FLOAT_EQ(MathUtils::GeometricMean(std::vector<float>{2, 0, 8}), 4);
}

TEST(TextUtilsTest, LargeNumbersAreAbbreviated) {
  const std::pair<int, const char*> cases[] = {
      {-7, "-7"},          {1000, "1000"},      {1500, "1.5k"},
      {999999, "1000.0k"}, {-2500000, "-2.5m"}, {std::numeric_limits<int>::min(), "-2.1b"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(IntExtensions::ToStringAbbreviated(number), text);
}

TEST(VectorUtilsTest, AnglesAndDistances) {
  EXPECT_EQ(MirtVector2Utils::AbsoluteDifference(Vector2Int(1, 5), Vector2Int(4, 1)), 7);
  using namespace MirtVector2Utils;
  EXPECT_FLOAT_EQ(GetAngle({0, 1}), 90);
  EXPECT_TRUE(Approximately(GetVector(90), Vector2(0, 1)));
  EXPECT_TRUE(Approximately(RotateVector({2, 0}, 90), Vector2(0, 2)));
  EXPECT_EQ(MathUtils::DeltaAngle(350, 10), 20);
  EXPECT_EQ(MathUtils::DeltaAngle(10, 350), 20);
  EXPECT_FLOAT_EQ(ProjectionMagnitude({3, 4}, {10, 0}), 3);
  EXPECT_EQ(GetPerpendicularDistance({1, 0}, {1, 4}, {5, 3}), 4);
  EXPECT_FLOAT_EQ(GetPerpendicularDistance({0, 0}, {1, 1}, {0, 2}), std::sqrt(2.0f));
  EXPECT_EQ(ConstrainVector({4, 0}, {0, 0}, 2), Vector2(2, 0));
  EXPECT_EQ(ClampMagnitude01({0.005f, 0}), Vector2());
  EXPECT_EQ(GetBounds(std::vector<Vector2>{{0, 0}, {4, 2}}), Engine::Bounds({2, 1, 0}, {4, 2, 1}));
}

TEST(CollectionsTest, FindsAndChangesElements) {
  const std::vector<std::pair<char, int>> pairs = {{'a', 3}, {'b', 7}, {'c', 7}, {'d', 1}};
  EXPECT_EQ(ArgMax(pairs, [](const auto& pair) { return pair.second; }).first, 'b');
  EXPECT_THROW(ArgMax(std::vector<int>(), [](int i) { return i; }), Engine::Error);
  const std::vector<std::pair<char, float>> scores{{'a', 3}, {'b', 1}, {'c', 1}, {'d', NAN}};
  EXPECT_EQ(FindMin(scores, [](const auto& pair) { return pair.second; }).first, 'b');
  EXPECT_EQ(FindMin(scores, [](const auto&) { return NAN; }).first, 'a');
  EXPECT_THROW(FindMin(std::vector<int>(), [](int i) { return float(i); }), Engine::IndexError);

  std::vector<char> letters = {'a', 'b', 'c', 'd'};
  EXPECT_EQ(UnorderedRemoveAt(letters, 1), 'b');
  EXPECT_THAT(letters, ElementsAre('a', 'd', 'c'));
  EXPECT_EQ(UnorderedRemoveAt(letters, 2), 'c');
  EXPECT_THROW(UnorderedRemoveAt(letters, 2), Engine::IndexError);
  AddRangeUnique(letters, std::string("xdxa"));
  EXPECT_THAT(letters, ElementsAre('a', 'd', 'x'));
  Merge(letters, letters);
  EXPECT_THAT(letters, ElementsAre('a', 'd', 'x', 'a', 'd', 'x'));
  EXPECT_EQ(WrapIndex(std::vector<int>(5), 0, -1), 4);
  EXPECT_EQ(GetClamped(letters, 99), 'x');

  const std::vector<int> many(25, 1);
  const auto chunks = Partition(many, 10);
  ASSERT_EQ(chunks.size(), 3u);
  EXPECT_EQ(chunks[2].size(), 5u);
  EXPECT_THAT(Partition(std::vector<int>(), 10), IsEmpty());

  const std::vector<std::vector<int>> rows = {{0, 1, 2}, {10, 11, 12}, {20, 21, 22}};
  EXPECT_THAT(GetFourNeighbours(rows, 1, 1), ElementsAre(21, 10, 1, 12));
  EXPECT_THAT(GetFourNeighbours(rows, 0, 0), ElementsAre(10, 1));
  const Engine::OrderedMap<std::string, int> one = {{"a", 1}, {"b", 2}}, two = {{"b", 2}, {"a", 1}};
  EXPECT_TRUE(DictionaryUtils::Equals(one, two));
  EXPECT_FALSE(DictionaryUtils::Equals(one, {{"a", 1}, {"c", 2}}));
}

TEST(RandomChoiceTest, FollowsWeights) {
  Engine::App app;
  const WeightedList<int> list(std::vector{1, 2, 3}, {1, 0, 3});
  int counts[4] = {};
  for (int i = 0; i < 4000; ++i) ++counts[list.Sample()];
  EXPECT_NEAR(counts[1], 1000, 150);
  EXPECT_EQ(counts[2], 0);
  EXPECT_EQ(WeightedList<int>({7, 8}, {0, 0}).Sample(), 7) << "a draw on the boundary";

  EXPECT_THAT(Pick(std::vector{1, 2, 3}, 9), UnorderedElementsAre(1, 2, 3));
  EXPECT_EQ(Pick(std::vector{1, 2, 3}, 2).size(), 2u);

  std::vector<std::string> log;
  auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { log.push_back(line.text); });
  EXPECT_EQ(WeightedList<int>().Sample(), 0);
  EXPECT_THAT(log, ElementsAre("Didn't find a value to return..."));
}

}  // namespace
}  // namespace Kelbo
