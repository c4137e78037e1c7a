/*
 * Checks that values survive being written as JSON and read again, and that faults are reported
 * with their line and column. JSON has no type for times, so they are stored as a map with the key
 * "$time", and ordinary maps of that shape must still come back as maps. Writing refuses what
 * reading would refuse, such as too deep nesting.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "Engine/Core/Json.h"

using namespace Engine;
using testing::HasSubstr;

TEST(Json, EveryValueComesBackExactly) {
  Value::Map map{{"z", nullptr}, {"a", true}, {"list", Value::List{1, "two", Value::List{}, Value::Map{}}}};
  // The last number is 2^53 + 1, which a double cannot hold, so integers must not pass through
  // one.
  for (int64_t number : {INT64_MIN, INT64_MAX, int64_t(9007199254740993)})
    map["i" + std::to_string(number)] = number;
  int i = 0;
  for (double number : {5.0, -0.0, 0.1, 1e300, 5e-324, 1e22, 123456789012345678.0, double(0.1f)})
    map["d" + std::to_string(i++)] = number;
  map["text"] = "quote \" slash \\ line\n tab\t \x01 é 🎈";
  map["time"] = DateTime::FromIso("2024-05-01T10:20:30.1234567Z");
  map["unset"] = DateTime();
  // A game's own map may look like a stored time.
  map["fake"] = Value::Map{{"$time", "2024-05-01"}};
  map["faker"] = Value::Map{{"$$time", Value::Map{{"$time", 1}}}, {"$other", 2}};
  Value value = map;
  for (bool indented : {false, true}) {
    Value back = Json::Parse(Json::Write(value, indented));
    EXPECT_EQ(back, value) << Json::Write(value, indented) << Json::Write(back, indented);
    // -0.0 equals 0.0, so the comparison above would not notice a lost sign.
    EXPECT_TRUE(std::signbit(back.Find("d1")->AsDouble()));
  }
}

TEST(Json, WritesInOrderOfInsertion) {
  Value value = Value::Map{{"b", Value::List{1, 5.0}}, {"a", Value::Map{}}};
  EXPECT_EQ(Json::Write(value), R"({"b":[1,5.0],"a":{}})");
  EXPECT_EQ(Json::Write(value, true), "{\n  \"b\": [\n    1,\n    5.0\n  ],\n  \"a\": {}\n}");
}

TEST(Json, FaultsNameTheirPlace) {
  struct Case {
    std::string text;
    const char* message;
  };
  std::string deep(Json::maxDepth + 2, '[');
  for (const Case& c :
       {Case{"{\n  \"a\": 1,\n  \"b\" 2\n}", "line 3, column 8: "}, Case{"", "line 1, column 1"},
        Case{"[1, 2", "line 1, column 5"}, Case{"[1]\n x", "line 2, column 2"},
        Case{"[1e999]", "number overflow"}, Case{"[NaN]", "line 1, column 2"},
        Case{"{\"a\": 1,\n \"a\": 2}", "line 2, column 4: key \"a\" stands there twice"},
        Case{deep, "nested too deep"}, Case{"{\"$time\": \"soon\"}", "\"soon\" is no time"},
        Case{"{\"$time\": 5}", "malformed time"}, Case{"[\"\xff\"]", "line 1, column 3"}})
    try {
      Json::Parse(c.text);
      ADD_FAILURE() << c.text;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.what(), HasSubstr(c.message)) << c.text;
    }
  // The text has 5 bytes and the limit given is 4.
  EXPECT_THROW(Json::Parse("[1,2]", 4), FormatError);
}

TEST(Json, WhatCouldNotBeReadIsNotWritten) {
  EXPECT_THROW(Json::Write(Value::List{NAN}), FormatError);
  EXPECT_THROW(Json::Write(-INFINITY), FormatError);
  Value deepest = DateTime::FromUnixSeconds(1);
  // The time lies within as many lists as are allowed and still comes back, although it is itself
  // stored as a map. One more list is refused.
  for (int i = 0; i < Json::maxDepth; ++i) deepest = Value::List{deepest};
  EXPECT_EQ(Json::Parse(Json::Write(deepest)), deepest);
  EXPECT_THROW(Json::Write(Value::List{deepest}), FormatError);
  // A broken byte is replaced by U+FFFD on writing, whereas reading refuses it, as the last case
  // above shows.
  EXPECT_EQ(Json::Parse(Json::Write("broken \xff text")).AsText(), "broken \xEF\xBF\xBD text");
}

TEST(Json, DocumentKnowsTheLineOfEachValue) {
  JsonDocument document(
      "{\n\"a\": [1,\n2\n,\n{\"b\": \"x\"}],\n\"t\": {\"$time\":\n\"2024-01-01\"},\n\"c\": 3\n}");
  const Value& list = *document.Root().Find("a");
  EXPECT_EQ(document.LineOf(document.Root()), 1);
  EXPECT_EQ(document.LineOf(list), 2);
  EXPECT_EQ(document.LineOf(list.AsList()[0]), 2);
  EXPECT_EQ(document.LineOf(list.AsList()[1]), 3);
  EXPECT_EQ(document.LineOf(*list.AsList()[2].Find("b")), 5);
  EXPECT_EQ(document.LineOf(*document.Root().Find("t")), 6);
  EXPECT_EQ(document.LineOf(*document.Root().Find("c")), 8);
}
