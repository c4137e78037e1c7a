#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Texts are UTF-8; positions that players and rules see count UTF-16 units. A position inside a character
// counts as its start, so pieces cut anywhere join to the same text. Each malformed byte and each lone half
// of a surrogate pair reads as U+FFFD.
namespace Engine {

struct CodePoint {
  char32_t value = 0;
  std::size_t size = 0;  // in bytes; 0 at the end of the text
  constexpr int Units() const { return value > 0xFFFF ? 2 : 1; }
};
CodePoint DecodeAt(std::string_view text, std::size_t byte);
void AppendCodePoint(std::string& text, char32_t value);

// for (char32_t c : CodePoints(text))
class CodePoints {
 public:
  explicit CodePoints(std::string_view text) : _text(text) {}

  struct End {};
  class Iterator {
   public:
    explicit Iterator(std::string_view text) : _text(text), _now(DecodeAt(text, 0)) {}
    char32_t operator*() const { return _now.value; }
    Iterator& operator++() {
      _byte += _now.size;
      _now = DecodeAt(_text, _byte);
      return *this;
    }
    bool operator==(End) const { return _now.size == 0; }

   private:
    std::string_view _text;
    std::size_t _byte = 0;
    CodePoint _now;
  };
  Iterator begin() const { return Iterator(_text); }
  End end() const { return {}; }

 private:
  std::string_view _text;
};

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
// For what refuses malformed text.
std::string ToValidUtf8(std::string_view text);

int Utf16Length(std::string_view text);
// Start and length in UTF-16 units, both clamped to the text.
std::string Utf16Substring(std::string_view text, int start, int length = 0x7FFFFFFF);
// Positions in bytes and in UTF-16 units.
std::size_t ByteOfUtf16(std::string_view text, int unit);
int Utf16OfByte(std::string_view text, std::size_t byte);

}  // namespace Engine
