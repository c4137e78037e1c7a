/*
 * Pins down the arithmetic, display and storage of large numbers, the formulas that grow with a
 * level, the reading of state names and the handling of time. Most tests are tables of input and
 * expected result, which need no game; the one on days loads a game, because it shifts the clock
 * by an offset. Expected values are exact unless a tolerance is written beside them.
 */
#include <gmock/gmock.h>

#include <cfloat>

#include "Catch/Core/IdleNum.h"
#include "Catch/Core/Ids.h"
#include "Catch/Core/ValueFormula.h"
#include "Engine/Core/Json.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

// Checks the two parts separately, because comparing whole numbers forgives small differences.
void ExpectParts(const IdleNum& number, double mantissa, uint32_t exponent) {
  EXPECT_DOUBLE_EQ(number.Mantissa(), mantissa) << number.ToString();
  EXPECT_EQ(number.Exponent(), exponent) << number.ToString();
}

TEST(IdleNumTest, KeepsItsMantissaBelowAThousand) {
  ExpectParts(1500, 1.5, 3);
  ExpectParts(999, 999, 0);
  ExpectParts(IdleNum(2500, 0, false) + 0, 2.5, 3);
  // 5 with exponent 4 is 50000; exponents go in steps of three, so it becomes 50 with exponent 3.
  ExpectParts({5, 4}, 50, 3);
  ExpectParts(IdleNum(1, 3) - IdleNum(1, 3), 0, 0);
  ExpectParts(IdleNum(1, 3) + 1, 1.001, 3);
  ExpectParts(IdleNum(1, 6) + 1, 1.000001, 6);
  ExpectParts(IdleNum(0.5, 0) / IdleNum(2, 0), 0.25, 0);
  ExpectParts(IdleNum(2, 3) * IdleNum(3, 6), 6, 9);
  ExpectParts(IdleNum(6, 9) / IdleNum(3, 6), 2, 3);
  // Far beyond the largest double of about 1.8e308, so the product must come from the parts and
  // never from the plain value.
  ExpectParts(IdleNum(2, 900) * IdleNum(1, 0), 2, 900);
  ExpectParts(IdleNum(1.5, 3) * 4, 6, 3);
  ExpectParts(IdleNum(1, 3) / 4.0f, 250, 0);
}

// Applies random operations to an IdleNum and a double side by side. The seed is fixed, so a
// failing step can be reached again.
TEST(IdleNumTest, ReckonsLikeAPlainNumber) {
  Engine::Random random(1);
  IdleNum number = 1;
  double plain = 1;
  for (int step = 0; step < 5000; ++step) {
    const double size = std::pow(10, random.Range(-2, 9));
    const double by = std::round(double(random.Range(1.0f, 10.0f)) * 1000) / 1000 * size;
    const IdleNum other(by, 0);
    switch (random.Range(0, 4)) {
      case 0:
        number += other, plain += by;
        break;
      case 1:
        number -= other, plain -= by;
        break;
      case 2:
        number = number * other, plain *= by;
        break;
      case 3:
        number = number / other, plain /= by;
        break;
    }
    const double value = number.Mantissa() * std::pow(10, number.Exponent());
    // The tolerance follows the larger of result and operand, since a difference of near equals
    // inherits the error of its operands: with by at 1e8, 0.1 is allowed even if the result is
    // close to 0.
    ASSERT_NEAR(value, plain, std::max(std::abs(plain), by) * 1e-9) << "step " << step;
    ASSERT_TRUE(std::abs(number.Mantissa()) < 1000 && number.Exponent() % 3 == 0);
    // Below exponent 3 there is nothing to borrow from, so 0.25 stays as it is; above, a mantissa
    // under 1 is not in normal form.
    ASSERT_TRUE(number.Exponent() == 0 || std::abs(number.Mantissa()) >= 1) << "step " << step;
    // What both have rounded so far shall not add up.
    plain = value;
    // Starts again from 7 before the numbers leave the range in which the comparison means
    // something; a result of exactly zero ends here too.
    if (std::abs(plain) > 1e60 || std::abs(plain) < 1e-3) number = 7, plain = 7;
  }
}

TEST(IdleNumTest, IsAlwaysFinite) {
  const double infinity = std::numeric_limits<double>::infinity();
  for (const IdleNum& number :
       {IdleNum(infinity, 0), IdleNum(-infinity, 3), IdleNum(std::nan(""), 0), IdleNum(1) / IdleNum::zero,
        IdleNum::zero / 0, IdleNum(5, UINT32_MAX) * IdleNum(5, UINT32_MAX), IdleNum(0, 4'000'000'000)}) {
    EXPECT_TRUE(std::isfinite(number.Mantissa()));
    EXPECT_LT(std::abs(number.Mantissa()), 1000);
    EXPECT_TRUE(std::isfinite(number.ToFloat()));
  }
  // Division by zero gives a huge finite number, not zero and not infinity.
  EXPECT_GT(IdleNum(1) / IdleNum::zero, IdleNum(1, 300));
  EXPECT_EQ(IdleNum(1, 30).ToInt(), INT_MAX);
  EXPECT_EQ(IdleNum(-1, 30).ToInt(), INT_MIN);
}

// Exponents decide before signs do: -5000 has exponent 3 and ranks above 1 with exponent 0.
// Equality ignores the 1 in 1000001, though the mantissa keeps it, but sees 1.001 against 1.
TEST(IdleNumTest, ComparesByExponentFirstAndToSixDigits) {
  EXPECT_EQ(IdleNum(1, 6) + 1, IdleNum(1, 6));
  EXPECT_GT(IdleNum(-5, 3), IdleNum(1));
  EXPECT_LT(IdleNum(999), IdleNum(1, 3));
  EXPECT_NE(IdleNum(1.001, 3), IdleNum(1, 3));
  EXPECT_TRUE(IdleNum(5) == 5 && IdleNum(5) < 5.5f && IdleNum(5) >= 5);
}

TEST(IdleNumTest, ShowsUnits) {
  const std::pair<IdleNum, const char*> cases[] = {
      {1500, "1.5K"},      {999, "999"},     {0, "0"},           {{2.25, 6}, "2.25M"},
      {{100, 12}, "100T"}, {{1, 15}, "1AA"}, {{1, 93}, "1BA"},   {999.6f, "1000"},
      {2.5f, "2"},         {{0.25, 0}, "0"}, {{1, 2040}, "1ZZ"}, {{-1.239, 3}, "-1.24K"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(number.ToString(), text);
}

TEST(IdleNumTest, IsStoredAsItStands) {
  const IdleNum number(1.0 / 3, 9);
  IdleNum read;
  Engine::FieldCodec<IdleNum>::Read(
      read, Engine::Json::Parse(Engine::Json::Write(Engine::FieldCodec<IdleNum>::Write(number))), {});
  ExpectParts(read, number.Mantissa(), number.Exponent());
  // The field with the underscore wins over the other. The value stays 2500 without being
  // normalised, and the missing exponent becomes 0 although read still held 9.
  Engine::FieldCodec<IdleNum>::Read(read, Engine::Json::Parse(R"({"_value": 2500, "value": 7})"), {});
  ExpectParts(read, 2500, 0);
}

// Worked out: growing at 3 is (10 + 5 * 3) * 2^3 = 200, additive at 7 is 10 + 2 * (7 - 5) = 14,
// and steps at 5 is 3^3 * 10 = 270. The rows ending in true round down, so -0.5 gives -1, and an
// unknown type gives 0.
TEST(ValueFormulaTest, GrowsWithTheLevel) {
  const ValueFormula additive{FormulaType::Additive, 10, 0, 1, 5, 2, 100};
  const ValueFormula growing{FormulaType::None, 10, 5, 2};
  const ValueFormula steps{FormulaType::Multiplicative, 1, 0, 1, 2, 3, 4, 10};
  const ValueFormula powers{FormulaType::SumInferred, 5, 0, 2, FLT_MAX, 0, FLT_MAX, 0, 99};
  const struct {
    ValueFormula formula;
    int level;
    float value;
  } cases[] = {{additive, 5, 10},
               {additive, 7, 14},
               {growing, 0, 10},
               {growing, 3, 200},
               {steps, 2, 1},
               {steps, 5, 270},
               {powers, 0, 99},
               {powers, 3, 14},
               {{FormulaType::Subtractive, 10, 0, 1, 5, 2}, 7, 6},
               {{FormulaType::None, 2.9f, 0, 1, 0, 0, 0, 0, 0, true}, 4, 2},
               {{FormulaType::None, -0.5f, 0, 1, 0, 0, 0, 0, 0, true}, 4, -1},
               {{FormulaType(9), 10}, 1, 0}};
  for (const auto& test : cases) EXPECT_FLOAT_EQ(test.formula.GetValue(test.level), test.value) << test.level;
}

TEST(IdsTest, DataMayWriteNames) {
  CatchState state = CatchState::None;
  Engine::FieldCodec<CatchState>::Read(state, "Shop", {});
  EXPECT_EQ(state, CatchState::Shop);
  // Goes through Write and back, so it holds whichever form Write chooses; a misspelt name throws
  // instead of falling back to some state.
  Engine::FieldCodec<CatchState>::Read(state, Engine::FieldCodec<CatchState>::Write(CatchState::Raid), {});
  EXPECT_EQ(state, CatchState::Raid);
  EXPECT_THROW(Engine::FieldCodec<CatchState>::Read(state, "Shopp", {}), Engine::FormatError);
}

// The number of parts cuts off from the small end: 3725 seconds are 1h 2m 5s and lose the 5s.
// Forced keeps leading zeros, and 59.9996 is rounded before it is split, so it carries into 1m 0s.
TEST(TimeUtilityTest, WritesTimesShort) {
  const struct {
    float seconds;
    int parts;
    bool forced;
    const char* text;
  } cases[] = {{3725, 2, false, "1h 2m"},   {65, 2, false, "1m 5s"},    {0, 2, false, "0s"},
               {5, 4, true, "0d 0h 0m 5s"}, {90061, 2, false, "1d 1h"}, {59.9996f, 2, false, "1m 0s"},
               {5, 2, true, "0m 5s"},       {3600, 1, false, "1h"}};
  for (const auto& test : cases)
    EXPECT_EQ(TimeUtility::GetTimeString(test.seconds, test.parts, test.forced), test.text);
}

TEST(TimeUtilityTest, CountsDaysWithTheSavedOffset) {
  CatchGame game;
  game.Load();
  // One day's hash is pinned exactly, so a change in how days are hashed fails here.
  EXPECT_EQ(uint32_t(TimeUtility::DayHash(Engine::DateTime::FromIso("2024-01-01"))), 0x91dcca5cu);
  EXPECT_EQ(TimeUtility::startOfNextDay() - TimeUtility::startOfDay(), 86400);
  const int today = TimeUtility::TodayHash();
  const double before = TimeUtility::GetTime();
  // One whole day, so the date, the hash of today and the time must all move; the expected date
  // means that the test's clock starts on 2024-05-01.
  TimeUtility::AddTimeOffset(86400);
  EXPECT_NEAR(TimeUtility::GetTime() - before, 86400, 1e-4);
  EXPECT_EQ(TimeUtility::GetDate(), Engine::DateTime::FromIso("2024-05-02"));
  EXPECT_NE(TimeUtility::TodayHash(), today);
}

}  // namespace
}  // namespace Kelbo
