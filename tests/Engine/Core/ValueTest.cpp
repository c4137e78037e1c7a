/*
 * Checks number conversion, access by key and size limits of Value.
 */
#include <gmock/gmock.h>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Value.h"

using namespace Engine;

TEST(Value, ReadersConvertOnlyWithoutLoss) {
  EXPECT_EQ(Value(5.0).AsInt(), 5);
  EXPECT_EQ(Value(5).AsDouble(), 5);
  // The lowest 64-bit integer, -2^63, is exact as a double and fits, while 2^63 is one too many
  // and must fail.
  EXPECT_EQ(Value(-0x1p63).AsInt(), INT64_MIN);
  for (double number : {5.5, 0x1p63, 1e300}) EXPECT_THROW(Value(number).AsInt(), CastError);
  try {
    Value("5").AsInt();
    ADD_FAILURE();
  } catch (const CastError& error) {
    EXPECT_STREQ(error.what(), "expected integer, found text");
  }
  EXPECT_FALSE(Value(5) == Value(5.0));
}

TEST(Value, MapsGrowByKey) {
  Value value;
  value["a"]["b"] = 1;
  EXPECT_EQ(value, Value(Value::Map{{"a", Value::Map{{"b", 1}}}}));
  EXPECT_EQ(value.Find("x"), nullptr);
  EXPECT_EQ(Value(1).Find("x"), nullptr);
  EXPECT_THROW(Value(1)["x"], CastError);
}

TEST(Value, SizeIsBounded) {
  Value value = Value::Map{{"ab", Value::List{1, "xyz"}}};  // 1 + 3 + 1 + 8 + 4
  // A limit equal to the size still fits.
  EXPECT_TRUE(value.FitsIn(17));
  EXPECT_FALSE(value.FitsIn(16));
  // The outer list counts 1 and each empty one 1, so 1001 exceeds the limit.
  EXPECT_FALSE(Value(Value::List(1000, Value::List())).FitsIn(1000)) << "what is empty takes room, too";
}
