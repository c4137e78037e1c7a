/*
 * Checks three ways of ordering strings, and changing case and searching in them. The orders are
 * tried on every pair and triple of a list of awkward names, then on short lists with a known
 * result. The other tests use letters of several scripts, where counting bytes or handling only
 * ASCII would give wrong answers.
 */
#include <gmock/gmock.h>

#include "Engine/Text/Compare.h"

namespace Engine {
namespace {

using testing::ElementsAre;

const std::vector<std::string> NastyNames = {"",
                                             "a",
                                             "A",
                                             "á",
                                             "Á",
                                             "ab",
                                             "aB",
                                             "Ab",
                                             "b",
                                             "a1",
                                             "a01",
                                             "a1b",
                                             "a1c",
                                             "a01b",
                                             "a001",
                                             "A1",
                                             "a10",
                                             "a2",
                                             "1",
                                             "01",
                                             "10",
                                             "1a",
                                             "0",
                                             "00",
                                             " ",
                                             "-",
                                             "a-1",
                                             "a 1",
                                             "a1 ",
                                             "_1",
                                             "é1",
                                             "ß",
                                             "日本",
                                             "😀",
                                             "\uFFFD",
                                             "я",
                                             "Я",
                                             "ё",
                                             "99999999999999999999",
                                             "100000000000000000000",
                                             "a99999999999999999999",
                                             "٣",
                                             "a٣",
                                             "z",
                                             "Z9",
                                             "z10",
                                             "a0b1",
                                             "a00b0",
                                             "\xFF",
                                             "\uE000"};

using Comparison = int (*)(std::string_view, std::string_view);

// Tries what std::sort relies on: swapping the arguments turns the result round, and a <= b with b
// <= c gives a <= c. Beyond that, only equal strings may compare as equal, so "a1" and "a01" need
// a fixed order too.
void ExpectTotalOrder(Comparison compare) {
  // Only the sign of a comparison has a meaning, so 5 and -3 have to count as opposites.
  const auto sign = [compare](const std::string& a, const std::string& b) {
    const int order = compare(a, b);
    return (order > 0) - (order < 0);
  };
  for (const auto& a : NastyNames) {
    for (const auto& b : NastyNames) {
      ASSERT_EQ(sign(a, b), -sign(b, a)) << a << " | " << b;
      ASSERT_EQ(sign(a, b) == 0, a == b) << a << " | " << b;
      for (const auto& c : NastyNames) {
        if (sign(a, b) <= 0 && sign(b, c) <= 0) {
          ASSERT_LE(sign(a, c), 0) << a << " | " << b << " | " << c;
        }
      }
    }
  }
}

TEST(Compare, EveryOrderIsTotal) {
  ExpectTotalOrder(CompareOrdinal);
  ExpectTotalOrder(CompareAlphabetical);
  ExpectTotalOrder(CompareNatural);
}

// Takes the names by value and sorts that copy. std::sort may swap equal elements, but these
// orders have none among different strings.
template <class Less>
std::vector<std::string> Sorted(std::vector<std::string> names, Less less) {
  std::sort(names.begin(), names.end(), less);
  return names;
}

TEST(Compare, LettersBeforeMarksBeforeCase) {
  // Case and accents only decide when the letters are the same: "Éclair" comes before "eclipse"
  // because a is before i, and "banana" before "Banana" because nothing else differs.
  EXPECT_THAT(Sorted({"Banana", "cherry", "apple", "banana", "Éclair", "eclipse", "10", "_x", "app"},
                     AlphabeticalLess()),
              ElementsAre("_x", "10", "app", "apple", "banana", "Banana", "cherry", "Éclair", "eclipse"));
  // The Vietnamese letters go with their base letter, so "đá" comes before "e". The Cyrillic й is
  // a letter of its own after и; taken as и with a mark, "йа" would come before "ий".
  EXPECT_THAT(Sorted({"zoo", "ưa", "ếch", "đá", "e", "u", "ơi", "ий", "йа", "ик"}, AlphabeticalLess()),
              ElementsAre("đá", "e", "ếch", "ơi", "u", "ưa", "zoo", "ий", "ик", "йа"));
}

TEST(Compare, NaturalOrderCounts) {
  // Digits compare by value, so 2 is before 10. Leading zeros matter last: "Level 02" follows
  // "Level 2" but still precedes "Level 2b". Numbers of 20 and 21 digits must work without
  // overflowing an integer.
  EXPECT_THAT(Sorted({"Level 10", "Level 2", "level 1", "Level 02", "Level 2b", "Level 100000000000000000000",
                      "Level 99999999999999999999", "Level"},
                     NaturalLess()),
              ElementsAre("Level", "level 1", "Level 2", "Level 02", "Level 2b", "Level 10",
                          "Level 99999999999999999999", "Level 100000000000000000000"));
}

TEST(Compare, OrdinalGoesByUtf16Unit) {
  EXPECT_LT(CompareOrdinal("Z", "a"), 0);
  // In UTF-16 the emoji begins with the unit D83D, which is less than E000, while its code point
  // 1F600 is greater.
  EXPECT_LT(CompareOrdinal("😀", "\uE000"), 0);  // the other way round by code point
}

TEST(Compare, CaseOfManyLetters) {
  // Each pair must convert both ways. So ß stays as it is instead of becoming SS, and ı doesn't
  // become I, which would not lead back to it. The signs ÷ and × lie 32 apart like many letter
  // pairs but are no letters.
  const std::pair<const char*, const char*> cases[] = {{"hello ß1", "HELLO ß1"},
                                                       {"àéîõüÿçø", "ÀÉÎÕÜŸÇØ"},
                                                       {"čďěłńőřšťžŷ", "ČĎĚŁŃŐŘŠŤŽŶ"},
                                                       {"αβγάέόύώϊ", "ΑΒΓΆΈΌΎΏΪ"},
                                                       {"абвяёђџґ", "АБВЯЁЂЏҐ"},
                                                       {"ạễơư", "ẠỄƠƯ"},
                                                       {"հայ", "ՀԱՅ"},
                                                       {"÷×ı", "÷×ı"}};
  for (auto [lower, upper] : cases) {
    EXPECT_EQ(ToUpper(lower), upper);
    EXPECT_EQ(ToLower(upper), lower);
  }
  // Greek writes a small sigma at the end of a word as ς, and it has to match Σ as σ does.
  EXPECT_TRUE(EqualsIgnoreCase("Σας", "ΣΑΣ"));
  EXPECT_FALSE(EqualsIgnoreCase("a", "á"));
}

TEST(Compare, FindsParts) {
  // Positions count UTF-16 units: the emoji takes two and é one, so "a" is at 3, not at byte 6.
  EXPECT_EQ(IndexOf("😀éa", "a"), 3);
  EXPECT_EQ(IndexOf("😀ÉA", "éa", Case::Ignore), 2);
  // The search starts at unit 1 and skips the match at 0, but the result still counts from the
  // beginning.
  EXPECT_EQ(IndexOf("abab", "ab", Case::Exact, 1), 2);
  EXPECT_EQ(IndexOf("abab", "AB"), -1);
  EXPECT_TRUE(StartsWith("Éa", "é", Case::Ignore));
  EXPECT_FALSE(EndsWith("abC", "c"));
  EXPECT_TRUE(EndsWith("abC", "c", Case::Ignore));
}

}  // namespace
}  // namespace Engine
