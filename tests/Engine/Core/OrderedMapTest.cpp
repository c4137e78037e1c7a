#include <gmock/gmock.h>

#include "Engine/Core/Errors.h"
#include "Engine/Core/OrderedMap.h"

using namespace Engine;

// Few entries are searched one by one, many by hash: both must agree with a
// plain list at every size on the way up and down.
TEST(OrderedMap, KeepsOrderAndFindsEverythingAtEverySize) {
  OrderedMap<std::string, int> map;
  std::vector<std::pair<std::string, int>> expected;
  auto check = [&] {
    ASSERT_EQ(std::vector(map.begin(), map.end()), expected);
    for (auto& [key, value] : expected) ASSERT_EQ(map.At(key), value);
    ASSERT_FALSE(map.Contains("absent"));
  };
  for (int i = 0; i < 300; ++i) {
    map["key" + std::to_string(i * 7919 % 1000)] = i;
    expected.emplace_back("key" + std::to_string(i * 7919 % 1000), i);
    if (i < 40 || i % 50 == 0) check();
  }
  while (!expected.empty()) {
    size_t at = expected.size() * 5 / 7;
    ASSERT_TRUE(map.Erase(expected[at].first));
    ASSERT_FALSE(map.Erase(expected[at].first));
    expected.erase(expected.begin() + at);
    if (expected.size() < 40 || expected.size() % 50 == 0) check();
  }
}

TEST(OrderedMap, FirstInsertWinsAndSetKeepsThePlace) {
  OrderedMap<int, std::string> map{{3, "c"}, {1, "a"}};
  EXPECT_FALSE(map.Insert(3, "other"));
  EXPECT_EQ(map.At(3), "c");
  map.Set(3, "new");
  EXPECT_EQ(map.begin()->second, "new");
  EXPECT_THROW(map.At(2), MissingKeyError);
  EXPECT_FALSE((map == OrderedMap<int, std::string>{{1, "a"}, {3, "new"}}));
}
