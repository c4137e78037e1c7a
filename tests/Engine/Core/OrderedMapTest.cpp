/*
 * Compares OrderedMap with a plain vector of pairs, which keeps insertion order and is searched
 * from the front. The map must hold the same entries in the same order after each kind of change,
 * whichever way it searches at its current size. One test walks steadily up and down in size,
 * another changes at random.
 */
#include <gmock/gmock.h>

#include <random>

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
    // 7919 and 1000 have no common factor, so the 300 keys all differ and come in mixed order: 0,
    // 919, 838.
    map["key" + std::to_string(i * 7919 % 1000)] = i;
    expected.emplace_back("key" + std::to_string(i * 7919 % 1000), i);
    // Small sizes are checked one by one, as the way of searching changes there. Larger ones are
    // sampled, since a check looks up all entries.
    if (i < 40 || i % 50 == 0) check();
  }
  while (!expected.empty()) {
    // Takes entries from inside the list, first at 300 * 5 / 7 = 214, so that those behind must
    // move up and still be found.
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
  // Equality includes the order: the same entries in another sequence make a different map.
  EXPECT_FALSE((map == OrderedMap<int, std::string>{{1, "a"}, {3, "new"}}));
}

// Grows and shrinks again and again, across the size from which on it hashes.
TEST(OrderedMap, RandomChangesAgreeWithAPlainList) {
  std::mt19937 random(1);
  auto pick = [&](int count) { return int(random() % unsigned(count)); };
  OrderedMap<std::string, int> map;
  std::vector<std::pair<std::string, int>> list;
  for (int step = 0; step < 3000; ++step) {
    // Sixty steps of growth alternate with sixty of shrinking. Erasing is drawn 2 times in 10 in
    // the first and 8 in 10 in the second.
    const bool isGrowing = step / 60 % 2 == 0;
    const std::string key = "key" + std::to_string(pick(30));
    auto place = std::ranges::find(list, key, &std::pair<std::string, int>::first);
    const bool isKnown = place != list.end();
    if (pick(10) < (isGrowing ? 2 : 8)) {
      ASSERT_EQ(map.Erase(key), isKnown);
      if (isKnown) list.erase(place);
    } else if (pick(2)) {
      map.Set(key, step);
      isKnown ? void(place->second = step) : void(list.emplace_back(key, step));
    } else {
      ASSERT_EQ(map.Insert(key, step), !isKnown);
      if (!isKnown) list.emplace_back(key, step);
    }
    if (pick(200) == 0) map.Clear(), list.clear();
    // The map is replaced by a copy of itself, which must find its entries without leaning on the
    // old one.
    if (pick(20) == 0) map = OrderedMap(map);
    ASSERT_EQ(std::vector(map.begin(), map.end()), list) << step;
    // Looks for all 30 possible keys, so that erased ones are seen to be gone as well.
    for (int i = 0; i < 30; ++i) {
      const std::string other = "key" + std::to_string(i);
      const auto held = std::ranges::find(list, other, &std::pair<std::string, int>::first);
      const int* found = map.Find(other);
      ASSERT_EQ(found != nullptr, held != list.end()) << step << " " << other;
      ASSERT_TRUE(!found || *found == held->second);
    }
  }
}
