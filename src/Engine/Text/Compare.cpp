/*
 * Orders, matches and searches UTF-8 text without asking for a locale. One table of capitals
 * drives case changes in both directions, and comparisons that ignore case fold their text through
 * it first. The natural order cuts both texts into runs and hands those that are not both numbers
 * to the alphabetical one, which falls back on the ordinal one for its last tie. IndexOf searches
 * by bytes and turns the place it finds into UTF-16 units at the end.
 */
#include "Engine/Text/Compare.h"

#include <harfbuzz/hb.h>

#include <algorithm>
#include <cstring>

#include "Engine/Text/Utf.h"

namespace Engine {

namespace {

// Capitals from `first` to `last`, every `step`th, each `distance` before its small letter.
struct CaseRange {
  char32_t first, last;
  // With a step of 2, capitals and small letters alternate: 0x100 is a capital and 0x101 its small
  // letter. A negative distance points back: 0x178 less 121 is 0xFF.
  int distance, step;
};
constexpr CaseRange Ranges[] = {
    {'A', 'Z', 32, 1},       {0xC0, 0xD6, 32, 1},    {0xD8, 0xDE, 32, 1},  // Latin
    {0x100, 0x12E, 1, 2},    {0x132, 0x136, 1, 2},   {0x139, 0x147, 1, 2},  {0x14A, 0x176, 1, 2},
    {0x178, 0x178, -121, 1}, {0x179, 0x17D, 1, 2},   {0x1A0, 0x1A4, 1, 2},  {0x1AF, 0x1AF, 1, 1},
    {0x1CD, 0x1DB, 1, 2},    {0x1DE, 0x1EE, 1, 2},   {0x1F8, 0x21E, 1, 2},  {0x222, 0x232, 1, 2},
    {0x1E00, 0x1E94, 1, 2},  {0x1EA0, 0x1EFE, 1, 2}, {0x386, 0x386, 38, 1}, {0x388, 0x38A, 37, 1},
    {0x38C, 0x38C, 64, 1},  // Greek
    {0x38E, 0x38F, 63, 1},   {0x391, 0x3A1, 32, 1},  {0x3A3, 0x3AB, 32, 1}, {0x400, 0x40F, 80, 1},
    {0x410, 0x42F, 32, 1},   {0x460, 0x480, 1, 2},  // Cyrillic
    {0x48A, 0x4BE, 1, 2},    {0x4C0, 0x4C0, 15, 1},  {0x4C1, 0x4CD, 1, 2},  {0x4D0, 0x52E, 1, 2},
    {0x531, 0x556, 48, 1},  // Armenian
};
constexpr char32_t FinalSigma = 0x3C2;

bool IsCapitalOf(const CaseRange& range, char32_t c) {
  // The difference is unsigned, so it means something only once c is known not to lie below the
  // range.
  return c >= range.first && c <= range.last && (c - range.first) % range.step == 0;
}

// Makes one letter of the two small sigmas, 0x3C2 and 0x3C3, which ToLower leaves apart.
char32_t Fold(char32_t c) { return c == FinalSigma ? c + 1 : ToLower(c); }

template <class Change>
std::string Changed(std::string_view text, Change change) {
  std::string result;
  result.reserve(text.size());
  for (char32_t c : CodePoints(text)) AppendCodePoint(result, change(c));
  return result;
}
// Keeps every position: no letter changes its length.
std::string Folded(std::string_view text) { return Changed(text, Fold); }

// Small letters that are sorted like another one, though they are no other one with a mark.
constexpr std::pair<char32_t, char32_t> Alike[] = {{U'đ', 'd'}, {U'ħ', 'h'}, {U'ı', 'i'}, {U'ł', 'l'},
                                                   {U'ŀ', 'l'}, {U'ø', 'o'}, {U'ŧ', 't'}, {U'ё', U'е'}};

// The letter that a small one is sorted under: "ế" under "e".
char32_t BaseLetter(char32_t c) {
  // In other scripts letters with marks have a place of their own.
  const bool isLatinOrGreek = (c >= 0xC0 && c < 0x400) || (c >= 0x1E00 && c < 0x2000);
  hb_codepoint_t base, mark;
  // Each round takes off one mark: "ế" gives "ê", then "e". A character that decomposes into a
  // single other one yields no mark and ends the loop.
  while (isLatinOrGreek && hb_unicode_decompose(hb_unicode_funcs_get_default(), c, &base, &mark) && mark)
    c = base;
  // Comes after the marks are off, so that "ǿ" goes by way of "ø" to "o".
  for (const auto& [letter, other] : Alike)
    if (letter == c) return other;
  return c;
}

// Signs before digits before letters.
char32_t SortKey(char32_t folded) {
  // The offsets lie above the last code point, 0x10FFFF, so the three groups cannot overlap. The
  // character must be folded already: a capital "A" would count as a sign.
  if (folded >= '0' && folded <= '9') return 0x200000 + folded;
  return folded >= 0x80 || (folded >= 'a' && folded <= 'z') ? 0x400000 + BaseLetter(folded) : folded;
}

template <class T>
int Order(T a, T b) {
  return a < b ? -1 : a > b ? 1 : 0;
}

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Takes the leading run of digits, or of anything else, off the text.
std::string_view TakeRun(std::string_view& text) {
  // The text must not be empty, as its first character decides the kind of run. "Level 10" gives
  // "Level " and leaves "10".
  std::size_t size = 1;
  while (size < text.size() && IsDigit(text[size]) == IsDigit(text[0])) ++size;
  const std::string_view run = text.substr(0, size);
  text.remove_prefix(size);
  return run;
}

int CompareRuns(std::string_view a, std::string_view b) {
  if (!IsDigit(a[0]) || !IsDigit(b[0])) return CompareAlphabetical(a, b);
  // Without leading zeros the longer number is the larger, and equal lengths compare digit by
  // digit, so nothing overflows however long the run is. "007" against "12" is one digit against
  // two. A run of zeros becomes empty and sorts below other numbers.
  a.remove_prefix(std::min(a.find_first_not_of('0'), a.size()));
  b.remove_prefix(std::min(b.find_first_not_of('0'), b.size()));
  return a.size() != b.size() ? Order(a.size(), b.size()) : a.compare(b);
}

}  // namespace

char32_t ToLower(char32_t c) {
  for (const CaseRange& range : Ranges)
    if (IsCapitalOf(range, c)) return c + range.distance;
  return c;
}

char32_t ToUpper(char32_t c) {
  // There is no capital at 0x3A2, so the final sigma takes that of the ordinary one.
  if (c == FinalSigma) ++c;
  // Steps back to the would-be capital and tests that. Where the step goes below 0 it wraps to a
  // huge value outside the ranges.
  for (const CaseRange& range : Ranges)
    if (IsCapitalOf(range, c - range.distance)) return c - range.distance;
  return c;
}

std::string ToUpper(std::string_view text) {
  return Changed(text, [](char32_t c) { return ToUpper(c); });
}
std::string ToLower(std::string_view text) {
  return Changed(text, [](char32_t c) { return ToLower(c); });
}

int CompareOrdinal(std::string_view a, std::string_view b) {
  // UTF-16 puts characters above 0xFFFF, written with surrogates from 0xD800 on, before those from
  // 0xE000 to 0xFFFF. Comparing the UTF-8 bytes would put them after.
  const int units = ToUtf16(a).compare(ToUtf16(b));
  return units ? units : a.compare(b);  // malformed bytes read alike, but are not equal
}

int CompareAlphabetical(std::string_view a, std::string_view b) {
  int marks = 0, cases = 0;
  auto left = CodePoints(a).begin(), right = CodePoints(b).begin();
  const CodePoints::End end;
  for (; left != end && right != end; ++left, ++right) {
    const char32_t x = Fold(*left), y = Fold(*right);
    if (const int letters = Order(SortKey(x), SortKey(y))) return letters;
    if (marks == 0) marks = Order(x, y);
    // A character that folding leaves alone counts 0 and one that it changes counts 1, so "banana"
    // comes before "Banana". Only the first such difference is kept.
    if (cases == 0) cases = Order(*left != x, *right != y);
  }
  // Length decides before marks and case do: "é" comes before "ea".
  if (left != end || right != end) return left == end ? -1 : 1;
  return marks ? marks : cases ? cases : CompareOrdinal(a, b);
}

int CompareNatural(std::string_view a, std::string_view b) {
  std::string_view left = a, right = b;
  while (!left.empty() && !right.empty())
    if (const int runs = CompareRuns(TakeRun(left), TakeRun(right))) return runs;
  if (!left.empty() || !right.empty()) return left.empty() ? -1 : 1;
  // Only leading zeros differ: fewer come first.
  return a.size() != b.size() ? Order(a.size(), b.size()) : CompareOrdinal(a, b);
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return Folded(a) == Folded(b); }

bool StartsWith(std::string_view text, std::string_view start, Case rule) {
  return rule == Case::Exact ? text.starts_with(start) : Folded(text).starts_with(Folded(start));
}
bool EndsWith(std::string_view text, std::string_view end, Case rule) {
  return rule == Case::Exact ? text.ends_with(end) : Folded(text).ends_with(Folded(end));
}
bool Contains(std::string_view text, std::string_view part, Case rule) {
  return IndexOf(text, part, rule) >= 0;
}

// `find` of the library takes the product of both lengths where both repeat themselves.
std::size_t FindBytes(std::string_view text, std::string_view part, std::size_t start) {
  if (start > text.size()) return text.npos;
  // An empty part is found right at `start`, even at the very end of the text.
  if (part.empty()) return start;
  const void* found = memmem(text.data() + start, text.size() - start, part.data(), part.size());
  return found ? std::size_t(static_cast<const char*>(found) - text.data()) : text.npos;
}

int IndexOf(std::string_view text, std::string_view part, Case rule, int start) {
  // Folding keeps positions, so the index also holds for the text as it was given.
  if (rule == Case::Ignore) return IndexOf(Folded(text), Folded(part), Case::Exact, start);
  const std::size_t byte = FindBytes(text, part, ByteOfUtf16(text, start));
  return byte == text.npos ? -1 : Utf16OfByte(text, byte);
}

}  // namespace Engine
