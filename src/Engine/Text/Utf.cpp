/*
 * Walks UTF-8 one character at a time and converts it to and from UTF-16 text and positions.
 * DecodeAt does the reading for the other functions, directly or through the CodePoints iterator,
 * and AppendCodePoint does the writing. A bad byte has size 1, so each loop moves on and tries
 * again at the next byte.
 */
#include "Engine/Text/Utf.h"

#include <algorithm>

namespace Engine {

static constexpr char32_t Malformed = 0xFFFD;
static bool IsSurrogate(char32_t c) { return c >= 0xD800 && c <= 0xDFFF; }

CodePoint DecodeAt(std::string_view text, std::size_t byte) {
  if (byte >= text.size()) return {};
  const auto first = static_cast<unsigned char>(text[byte]);
  if (first < 0x80) return {first, 1};
  const std::size_t size = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  // Bytes 0x80 to 0xBF only continue a character, and those above 0xF4 would start values beyond
  // 0x10FFFF. The length check keeps the loop below inside the text.
  if (first < 0xC0 || first > 0xF4 || byte + size > text.size()) return {Malformed, 1};
  // The mask keeps the payload of the first byte: 0x1F for two bytes, 0x0F for three, 0x07 for
  // four.
  char32_t value = first & (0x7F >> size);
  for (std::size_t i = 1; i < size; ++i) {
    const auto next = static_cast<unsigned char>(text[byte + i]);
    if ((next & 0xC0) != 0x80) return {Malformed, 1};
    value = value << 6 | (next & 0x3F);
  }
  constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
  // Refuses values written with more bytes than they need: C0 80 decodes to 0, which is below the
  // 0x80 that two bytes start at.
  if (value < smallest[size] || value > 0x10FFFF || IsSurrogate(value)) return {Malformed, 1};
  return {value, size};
}

void AppendCodePoint(std::string& text, char32_t value) {
  if (value > 0x10FFFF || IsSurrogate(value)) value = Malformed;
  const auto add = [&text](char32_t byte) { text += static_cast<char>(byte); };
  if (value < 0x80) return add(value);
  if (value < 0x800) {
    add(0xC0 | value >> 6);
  } else {
    if (value < 0x10000) {
      add(0xE0 | value >> 12);
    } else {
      add(0xF0 | value >> 18);
      add(0x80 | (value >> 12 & 0x3F));
    }
    add(0x80 | (value >> 6 & 0x3F));
  }
  add(0x80 | (value & 0x3F));
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string result;
  for (char32_t c : CodePoints(text)) {
    // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 offset in the same step. U+1F600
    // becomes 0xD83D, then 0xDE00.
    if (c > 0xFFFF) result += static_cast<char16_t>(0xD7C0 + (c >> 10));
    result += static_cast<char16_t>(c > 0xFFFF ? 0xDC00 | (c & 0x3FF) : c);
  }
  return result;
}

std::string ToUtf8(std::u16string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t c = text[i];
    // A half without its partner goes on alone, and AppendCodePoint turns it into U+FFFD.
    const bool pair = c >= 0xD800 && c < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
    if (pair) c = 0x10000 + ((c & 0x3FF) << 10 | (text[++i] & 0x3FF));
    AppendCodePoint(result, c);
  }
  return result;
}

std::string ToValidUtf8(std::string_view text) {
  std::string result;
  for (char32_t c : CodePoints(text)) AppendCodePoint(result, c);
  return result;
}

std::size_t ByteOfUtf16(std::string_view text, int unit) {
  std::size_t byte = 0;
  while (byte < text.size()) {
    const CodePoint c = DecodeAt(text, byte);
    unit -= c.Units();
    // Unit 1 of a character that takes two leaves -1, so the byte stays at its start. A negative
    // unit gives 0, one past the end the size of the text.
    if (unit < 0) break;
    byte += c.size;
  }
  return byte;
}

int Utf16OfByte(std::string_view text, std::size_t byte) {
  int units = 0;
  for (std::size_t at = 0; at < text.size();) {
    const CodePoint c = DecodeAt(text, at);
    at += c.size;
    if (at > byte) break;
    units += c.Units();
  }
  return units;
}

int Utf16Length(std::string_view text) { return Utf16OfByte(text, text.size()); }

std::string Utf16Substring(std::string_view text, int start, int length) {
  start = std::max(start, 0);
  const std::size_t from = ByteOfUtf16(text, start);
  // Counted from the start of the text, or a start inside a character would shift the end.
  const int end = length > 0x7FFFFFFF - start ? 0x7FFFFFFF : start + std::max(length, 0);
  return std::string(text.substr(from, ByteOfUtf16(text, end) - from));
}

}  // namespace Engine
