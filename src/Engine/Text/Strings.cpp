/*
 * Cuts, joins and trims UTF-8 text. Joining the pieces of Split with the same separator restores
 * the text, and Replace works by joining them with another one.
 */
#include "Engine/Text/Strings.h"

#include <algorithm>

#include "Engine/Text/Compare.h"
#include "Engine/Text/Utf.h"

namespace Engine {

static bool IsSpace(char32_t c) {
  return c == ' ' || (c >= '\t' && c <= '\r') || c == 0x85 || c == 0xA0 || c == 0x1680 ||
         (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
         c == 0x3000;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  std::size_t end;
  // An empty separator leaves the text in one piece. Empty pieces are kept: "a,,b" gives "a", ""
  // and "b", and an empty text gives one empty piece.
  while (!separator.empty() && (end = FindBytes(text, separator)) != text.npos) {
    pieces.emplace_back(text.substr(0, end));
    text.remove_prefix(end + separator.size());
  }
  pieces.emplace_back(text);
  return pieces;
}

std::string Join(std::span<const std::string> pieces, std::string_view separator) {
  std::string text;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    if (i > 0) text += separator;
    text += pieces[i];
  }
  return text;
}

std::string Trim(std::string_view text) {
  // `end` still being 0 after the loop means that there was nothing but spaces. For "  a b " the
  // two become 2 and 5, so the inner space stays.
  std::size_t start = text.size(), end = 0;
  for (std::size_t byte = 0; byte < text.size();) {
    const CodePoint c = DecodeAt(text, byte);
    if (!IsSpace(c.value)) {
      start = std::min(start, byte);
      end = byte + c.size;
    }
    byte += c.size;
  }
  return end == 0 ? "" : std::string(text.substr(start, end - start));
}

// What is put in is not searched again, and an empty `what` changes nothing.
std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
  return Join(Split(text, what), with);
}

bool IsBlank(std::string_view text) { return Trim(text).empty(); }

std::string EscapeMarkup(std::string_view text) {
  // An invisible word joiner keeps what follows from being read as the name of a tag.
  return Replace(text, "<", "<\u2060");
}

}  // namespace Engine
