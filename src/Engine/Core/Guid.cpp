/*
 * Makes random identifiers from the system's entropy, formats 16 given bytes as one and checks
 * whether a text has that form, in either letter case and with any version.
 */
#include "Engine/Core/Guid.h"

#include <unistd.h>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

bool IsDash(size_t place) { return place == 8 || place == 13 || place == 18 || place == 23; }

}  // namespace

std::string NewGuid() {
  std::array<uint8_t, 16> bytes;
  if (getentropy(bytes.data(), bytes.size()) != 0) throw Error("The system gives no random numbers.");
  return FormatGuid(bytes, 4);
}

std::string FormatGuid(std::array<uint8_t, 16> bytes, int version) {
  // The version takes the upper half of byte 6, so it must fit four bits: with 4, 0xff becomes
  // 0x4f. Byte 8 gets the variant bits 10, so 0xff becomes 0xbf.
  bytes[6] = uint8_t((bytes[6] & 0x0f) | version << 4);
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  std::string text;
  for (uint8_t byte : bytes) {
    if (IsDash(text.size())) text += '-';
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

bool IsGuid(std::string_view text) {
  if (text.size() != 36) return false;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    bool hex = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
    if (IsDash(i) ? c != '-' : !hex) return false;
  }
  return true;
}

}  // namespace Engine
