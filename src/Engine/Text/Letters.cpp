/*
 * Finds where letters begin as a reader sees them, and which way text runs. LetterScanner carries
 * its state from character to character, so the functions that look for a letter near a byte scan
 * from the front of the text each time. The direction of a paragraph comes from fixed ranges of
 * characters, that of the single characters in a line from FriBidi.
 */
#include "Engine/Text/Letters.h"

#include <fribidi/fribidi.h>
#include <harfbuzz/hb.h>

#include "Engine/Text/Utf.h"

namespace Engine {
namespace {

constexpr char32_t Joiner = 0x200D;

bool IsIn(char32_t c, char32_t first, char32_t last) { return c >= first && c <= last; }

hb_unicode_general_category_t CategoryOf(char32_t c) {
  return hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
}

// Vowels and ends of Korean syllables.
bool IsPieceOfSyllable(char32_t c) { return IsIn(c, 0x1160, 0x11FF); }

// Belongs to the character before it.
bool IsMark(char32_t c) {
  if (c < 0x300) return false;
  const auto category = CategoryOf(c);
  return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
         category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
         category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK || c == Joiner || c == 0x200C ||
         c == 0x0E33 || c == 0x0EB3 ||  // vowels of Thai and Lao that hold a mark
         IsIn(c, 0x1F3FB, 0x1F3FF) ||   // tones of skin
         IsIn(c, 0xE0020, 0xE007F) ||   // names of flags
         IsPieceOfSyllable(c);
}

// Joins the consonants around it, from Hindi to Burmese and Khmer; the Tamil and the Sinhala one do not.
bool IsVirama(char32_t c) {
  constexpr int Virama = 9;
  return ((IsIn(c, 0x900, 0xD7F) && c != 0xBCD) || c == 0x1039 || c == 0x17D2) &&
         hb_unicode_combining_class(hb_unicode_funcs_get_default(), c) == Virama;
}

}  // namespace

bool LetterScanner::Begins(char32_t c) {
  const char32_t last = std::exchange(_last, c);
  const bool hadHalfFlag = std::exchange(_hasHalfFlag, false);
  // Neither character can be a mark here, and no consonant is awaited, as only a character from
  // 0x300 on sets that. Just the line end of two characters stays whole.
  if (c < 0x300 && last < 0x300) return !(last == '\r' && c == '\n');
  if (last && IsMark(c)) {
    // A joiner after a virama keeps the wait alive, another mark ends it. So 0x915, 0x94D and
    // 0x937 make one letter.
    _awaitsConsonant = IsVirama(c) || (_awaitsConsonant && c == Joiner);
    return false;
  }
  if (std::exchange(_awaitsConsonant, false) && CategoryOf(c) == HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER)
    return false;
  const bool isSinhala = IsIn(c, 0xD80, 0xDFF);
  if (last == Joiner && (isSinhala || CategoryOf(c) == HB_UNICODE_GENERAL_CATEGORY_OTHER_SYMBOL))
    return false;
  if (!IsIn(c, 0x1F1E6, 0x1F1FF)) return true;
  // Halves pair up from the left: of four in a row, the first and the third begin a letter.
  _hasHalfFlag = !hadHalfFlag;
  return !hadHalfFlag;
}

char32_t JoinPieces(char32_t first, char32_t second) {
  hb_codepoint_t whole = 0;
  // A syllable of three pieces takes two calls: 0x1100 and 0x1161 give 0xAC00, which with 0x11A8
  // gives 0xAC01.
  if (IsPieceOfSyllable(second) || second == 0x3099 || second == 0x309A)
    hb_unicode_compose(hb_unicode_funcs_get_default(), first, second, &whole);
  return whole;
}

std::size_t NextLetter(std::string_view text, std::size_t byte) {
  LetterScanner scanner;
  for (std::size_t at = 0;;) {
    const CodePoint point = DecodeAt(text, at);
    // The scanner is asked before the position is, as it must see the characters up to the byte
    // too.
    if (point.size == 0 || (scanner.Begins(point.value) && at > byte)) return at;
    at += point.size;
  }
}

std::size_t PreviousLetter(std::string_view text, std::size_t byte) {
  LetterScanner scanner;
  std::size_t start = 0;
  for (std::size_t at = 0; at < byte;) {
    const CodePoint point = DecodeAt(text, at);
    if (point.size == 0) break;
    if (scanner.Begins(point.value)) start = at;
    at += point.size;
  }
  return start;
}

std::size_t LetterAround(std::string_view text, std::size_t byte) {
  // Looks up the end of the letter first, because from a letter's first byte PreviousLetter alone
  // would find the one before.
  return byte < text.size() ? PreviousLetter(text, NextLetter(text, byte)) : text.size();
}

// A letter that does not fit is dropped whole, so the result may be empty even if the text is not.
std::string Truncate(std::string_view text, int maxUnits) {
  return std::string(text.substr(0, LetterAround(text, ByteOfUtf16(text, maxUnits))));
}

bool IsRightToLeft(char32_t c) {
  return IsIn(c, 0x590, 0x65F) || IsIn(c, 0x66A, 0x6EF) || IsIn(c, 0x6FA, 0x8FF) || c == 0x200F ||
         IsIn(c, 0xFB1D, 0xFDFF) || IsIn(c, 0xFE70, 0xFEFE);
}

bool HasDirection(char32_t c) {
  // These lie inside the wide range below and would otherwise count as running left to right.
  if (IsIn(c, 0x660, 0x669) || IsIn(c, 0x6F0, 0x6F9)) return false;  // numerals
  return IsRightToLeft(c) || IsIn(c, 'a', 'z') || IsIn(c, 'A', 'Z') || IsIn(c, 0xC0, 0x1FFF) ||
         IsIn(c, 0x2E80, 0x1EFFF);
}

bool RunsRightToLeft(std::string_view paragraph) {
  for (char32_t c : CodePoints(paragraph))
    if (HasDirection(c)) return IsRightToLeft(c);
  return false;
}

std::vector<bool> FindRightToLeft(std::u32string_view line, bool isRightToLeft) {
  const std::vector<FriBidiChar> text(line.begin(), line.end());
  std::vector<FriBidiLevel> levels(line.size());
  FriBidiParType paragraph = isRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  fribidi_log2vis(text.data(), FriBidiStrIndex(text.size()), &paragraph, nullptr, nullptr, nullptr,
                  levels.data());
  std::vector<bool> result;
  // Odd levels run right to left. A Latin word in an Arabic line has level 2 and gives false.
  for (const FriBidiLevel level : levels) result.push_back(level % 2 != 0);
  return result;
}

}  // namespace Engine
