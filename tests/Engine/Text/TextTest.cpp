/*
 * Checks the text helpers against exact results: counting and cutting UTF-8 strings in UTF-16
 * units, turning numbers into text and back, filling numbered placeholders, and splitting,
 * replacing and trimming. The cases call free functions with fixed input and share no state, so
 * they can run alone and in any order. Bad input is part of what they pin down: broken UTF-8 still
 * counts and cuts, text that is no number gives no value, and a placeholder that cannot be filled
 * stays as it was written.
 */
#include <gmock/gmock.h>

#include "Engine/Text/Format.h"
#include "Engine/Text/Numbers.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"

namespace Engine {
namespace {

using testing::ElementsAre;

TEST(Utf, CountsUtf16Units) {
  // The letter a is unit 0, é unit 1, the emoji units 2 and 3, and z unit 4. In bytes they take 1,
  // 2, 4 and 1, so z starts at byte 7.
  const std::string text = "aé😀z";
  EXPECT_EQ(Utf16Length(text), 5);
  EXPECT_EQ(Utf16Substring(text, 1, 3), "é😀");
  EXPECT_EQ(Utf16Substring(text, 4), "z");
  // A start before the text moves to 0 and the length counts from there; a start past the end
  // gives nothing.
  EXPECT_EQ(Utf16Substring(text, -3, 1), "a");
  EXPECT_EQ(Utf16Substring(text, 9, 1), "");
  EXPECT_EQ(ByteOfUtf16(text, 4), 7u);
  EXPECT_EQ(Utf16OfByte(text, 7), 4);
}

TEST(Utf, PiecesCutAnywhereJoinAgain) {
  const std::string text = "👍🏽x日本\xFF😀";
  // Some cuts fall inside a surrogate pair, such as cut 1 in the first emoji. The two halves must
  // still join to the same bytes, and the stray \xFF must pass unchanged.
  for (int cut = 0; cut <= Utf16Length(text); ++cut)
    EXPECT_EQ(Utf16Substring(text, 0, cut) + Utf16Substring(text, cut), text) << cut;
  std::string units;
  for (int i = 0; i < Utf16Length(text); ++i) units += Utf16Substring(text, i, 1);
  EXPECT_EQ(units, text);
}

TEST(Utf, ToleratesMalformedText) {
  EXPECT_EQ(ToUtf8(ToUtf16("aé日😀")), "aé日😀");
  EXPECT_EQ(ToUtf16("😀"), u"\xD83D\xDE00");
  EXPECT_EQ(ToUtf8(u"a\xD83D"), "a\uFFFD");
  // A low half before a high one is no pair, so each is replaced by itself.
  EXPECT_EQ(ToUtf8(u"\xDE00\xD83Dz"), "\uFFFD\uFFFDz");
  // A cut character, a long form of '/', half a pair, one beyond the last code point.
  for (const char* bad : {"\xF0\x9F\x98", "\xC0\xAF", "\xED\xA0\xBD", "\xF4\x90\x80\x80"}) {
    const std::string valid = ToValidUtf8(bad);
    EXPECT_EQ(Replace(valid, "\uFFFD", ""), "");
    // Where nothing decodes, each byte counts as one unit: 3, 2, 3 and 4 here.
    EXPECT_EQ(Utf16Length(bad), static_cast<int>(std::string_view(bad).size()));
  }
}

TEST(Numbers, ShortestText) {
  const std::pair<double, const char*> cases[] = {{0, "0"},
                                                  {-0.0, "0"},
                                                  {10, "10"},
                                                  {2.5, "2.5"},
                                                  {-0.1, "-0.1"},
                                                  {100000, "100000"},
                                                  {0.0001, "0.0001"},
                                                  {0.00001, "1E-05"},
                                                  {1.5e20, "1.5E+20"},
                                                  {1e100, "1E+100"},
                                                  {0.1 + 0.2, "0.30000000000000004"},
                                                  {-INFINITY, "-Infinity"},
                                                  {NAN, "NaN"}};
  for (auto [value, text] : cases) EXPECT_EQ(ToText(value), text);
  // The float overload looks for the shortest text that names this float; widened to double, the
  // same value would need many more digits.
  EXPECT_EQ(ToText(0.1f), "0.1");
  EXPECT_EQ(ToText(1e7f), "1E+07");
  EXPECT_EQ(ToText(16777215.0f), "16777215");
  for (float value = 1e-30f; value < 1e30f; value *= 1.7f) ASSERT_EQ(ParseFloat(ToText(value)), value);
}

TEST(Numbers, SevenDigitsAsPrinted) {
  for (double value :
       {0.0, 1 / 3.0, 1e7, 9999999.0, 9999999.6, 123456789.0, 0.0001, 0.00001234, -2.5, 1e-300}) {
    char expected[40];
    // The C library is the reference. 9999999.6 does not fit seven digits, rounds up and becomes
    // 1E+07, while 9999999 stays plain.
    std::snprintf(expected, sizeof expected, "%.7G", value);
    EXPECT_EQ(ToShortText(value), expected);
  }
}

TEST(Numbers, Formats) {
  // Halves go away from zero as the decimal text reads: 1.005 is stored slightly below that, yet
  // gives 1.01. A result that rounds to zero loses its minus, % is copied without multiplying by
  // 100, and 905 fills the places of 0:00 from the right.
  struct {
    double value;
    const char *format, *text;
  } const cases[] = {{1.005, "0.##", "1.01"},
                     {2, "0.##", "2"},
                     {0.5, "0.##", "0.5"},
                     {-0.001, "0.##", "0"},
                     {0, "0.##", "0"},
                     {9.999, "0.##", "10"},
                     {0.00012, "0.####", "0.0001"},
                     {1.234, ".0##K", "1.234K"},
                     {1, ".0##K", "1.0K"},
                     {0.25, ".0##K", ".25K"},
                     {0.25, "f1", "0.3"},
                     {-1.5, "F2", "-1.50"},
                     {3, "F0", "3"},
                     {7, "00", "07"},
                     {123, "00", "123"},
                     {1234567.8, "#,##0", "1,234,568"},
                     {999, "#,##0", "999"},
                     {-1000, "N0", "-1,000"},
                     {1234.5, "N", "1,234.50"},
                     {1e15, "N0", "1,000,000,000,000,000"},
                     {0, "#", ""},
                     {905, "0:00", "9:05"},
                     {5, "D3", "005"},
                     {0.05, "0%", "0%"},
                     {99.95, "F1", "100.0"},
                     {0.5, "0", "1"},
                     {0.04, "F1", "0.0"}};
  for (const auto& c : cases)
    EXPECT_EQ(FormatNumber(c.value, c.format), c.text) << c.value << " " << c.format;
  EXPECT_EQ(FormatNumber(0.15f, "0.#"), "0.2");
  EXPECT_EQ(FormatNumber(1.001 + 0.134, "0.##"), "1.14");  // 1.1349999999999998
  // The magnitude of this value does not fit a signed 64-bit integer, so it cannot simply be
  // negated before printing.
  EXPECT_EQ(FormatNumber(std::numeric_limits<std::int64_t>::min(), "N0"), "-9,223,372,036,854,775,808");
}

TEST(Numbers, ParsingIsStrict) {
  EXPECT_EQ(ParseDouble("-1.5e3"), -1500);
  EXPECT_EQ(ParseFloat("+.5"), 0.5f);
  EXPECT_EQ(ParseInt64("-42"), -42);
  // Clamp is for well-formed numbers that are too large; it must not let malformed text through.
  for (const char* text : {"", " 1", "1 ", "1,5", "1.5.2", "nan", "inf", "0x10", "+-1", "-", "e5"}) {
    EXPECT_EQ(ParseDouble(text, OutOfRange::Clamp), std::nullopt) << text;
    EXPECT_EQ(ParseInt64(text, OutOfRange::Clamp), std::nullopt) << text;
  }
  EXPECT_EQ(ParseInt64("9223372036854775808"), std::nullopt);
  EXPECT_EQ(ParseInt64("-9223372036854775809", OutOfRange::Clamp), std::numeric_limits<std::int64_t>::min());
  EXPECT_EQ(ParseFloat("1e39"), std::nullopt);
  EXPECT_EQ(ParseFloat("-1e39", OutOfRange::Clamp), std::numeric_limits<float>::lowest());
  // This is 1 followed by 395 zeros once the exponent is applied, still beyond the largest double.
  EXPECT_EQ(ParseDouble("1" + std::string(400, '0') + "e-5", OutOfRange::Clamp),
            std::numeric_limits<double>::max());
  EXPECT_EQ(ParseDouble("1e-999"), 0);
}

TEST(Formatting, FillsPlaceholders) {
  EXPECT_EQ(Format("{0} / {1:0.##}", 3, 2.5f), "3 / 2.5");
  EXPECT_EQ(Format("{1}{0}{1}", "a", std::string("b")), "bab");
  EXPECT_EQ(Format("{0} {1} {2}", true, 0.1f + 0.2f, std::size_t{7}), "True 0.3 7");
  // The placeholder closes at the first brace after 0, and the two that remain make one literal
  // brace.
  EXPECT_EQ(Format("{{0}} {0}}}", 1), "{0} 1}");
  // Text that was filled in is not searched for placeholders again.
  EXPECT_EQ(Format("{0}", "{0}"), "{0}");
}

TEST(Formatting, KeepsWhatItCannotFill) {
  for (const char* text :
       {"{", "}", "{}", "{1}", "{-1}", "{x}", "{0", "{0x}", "{ 0}", "{99999999999999999999}"})
    EXPECT_EQ(Format(text, "a"), text);
  EXPECT_EQ(Format("{9} {0}", "a"), "{9} a");
  EXPECT_EQ(Format("{ {0}", "a"), "{ a");
  EXPECT_EQ(Format("{0}"), "{0}");
}

TEST(Strings, SplitAndReplace) {
  EXPECT_THAT(Split("a,,b,", ","), ElementsAre("a", "", "b", ""));
  EXPECT_THAT(Split("", ","), ElementsAre(""));
  EXPECT_THAT(Split("ab", ""), ElementsAre("ab"));
  // Replaced text is not searched again, or this would never end.
  EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
  EXPECT_EQ(Trim("\u00A0\t é x \u3000\n"), "é x");
  EXPECT_TRUE(IsBlank(" \u2003\r\n"));
  EXPECT_FALSE(IsBlank(" 0 "));
  // A word joiner after the bracket keeps it from opening a tag and takes no room on screen.
  EXPECT_EQ(EscapeMarkup("a <b> c"), "a <\u2060b> c");
}

}  // namespace
}  // namespace Engine
