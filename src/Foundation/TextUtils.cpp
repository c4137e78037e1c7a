#include "Foundation/TextUtils.h"

#include <charconv>
#include <cstdint>
#include <cstdlib>
#include <utility>

#include "Engine/Core/Errors.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"
#include "Services/InviteCode.h"

namespace Kelbo {

std::string FreeName(const std::string& name, const std::function<bool(const std::string&)>& isTaken) {
  std::string free = name;
  for (int number = 2; isTaken(free); ++number) free = name + " " + std::to_string(number);
  return free;
}

std::string Replace(std::string_view str, int startingSymbol, int length,
                    std::string_view replacementString) {
  if (startingSymbol < 0 || length < 0 || int64_t(startingSymbol) + length > Engine::Utf16Length(str))
    throw Engine::IndexError("The part to replace lies outside the text.");
  const size_t start = Engine::ByteOfUtf16(str, startingSymbol);
  const size_t end = Engine::ByteOfUtf16(str, startingSymbol + length);
  return std::string(str).replace(start, end - start, replacementString);
}

std::string ToSentenceCase(std::string_view str) {
  std::string text;
  char last = 0;
  for (char c : str) {
    if (last >= 'a' && last <= 'z' && c >= 'A' && c <= 'Z') text += ' ';
    text += last = c;
  }
  return text;
}

std::string StringUtils::ToHexString(std::string_view bytes) {
  constexpr char digits[] = "0123456789abcdef";
  std::string text;
  for (unsigned char byte : bytes) {
    text += digits[byte >> 4];
    text += digits[byte & 15];
  }
  return text;
}

std::string StringUtils::FromHexString(std::string_view hexString) {
  std::string bytes;
  for (size_t i = 0; i + 1 < hexString.size(); i += 2) {
    unsigned char byte = 0;
    const char* end = hexString.data() + i + 2;
    if (std::from_chars(end - 2, end, byte, 16).ptr != end)
      throw Engine::FormatError("This is no hexadecimal text.");
    bytes += char(byte);
  }
  return bytes;
}

std::string NumberFormat::GetShortNumberString(int value) {
  if (value < 1000) return Engine::ToText(value);
  if (value >= 1000000) return Engine::FormatNumber(float(value) / 1000000, ".0M");
  return Engine::FormatNumber(float(value) / 1000, value < 10000 ? ".0##K" : value < 100000 ? ".0#K" : ".0K");
}

std::string NumberFormat::GetShortNumberString(std::optional<int> value, std::string_view defaultValue) {
  return value ? GetShortNumberString(*value) : std::string(defaultValue);
}

std::string IntExtensions::ToStringAbbreviated(int n) {
  const int64_t size = std::abs(int64_t(n));
  for (const auto& [threshold, suffix] : {std::pair(1000000000, "b"), {1000000, "m"}, {1000, "k"}})
    if (threshold < size)
      return (n < 0 ? "-" : "") + Engine::FormatNumber(float(size) / float(threshold), "0.0") + suffix;
  return Engine::ToText(n);
}

std::string CodeGenerator::GenerateInviteCode(std::string_view guid) { return Services::InviteCodeOf(guid); }

bool InputUtils::IsValidEmail(std::string_view input) {
  const std::string address = Engine::Trim(input);
  return Engine::Utf16Length(address) >= 6 && address.find('@') != address.npos &&
         address.find('.') != address.npos;
}

char32_t TMProUtils::OnValidateCharacterForInputField(std::string_view text, int, char32_t addedChar) {
  std::string candidate(text);
  Engine::AppendCodePoint(candidate, addedChar);
  bool hasSeparator = false;
  for (size_t i = candidate.starts_with('-') ? 1 : 0; i < candidate.size(); ++i) {
    const char c = candidate[i];
    if (c >= '0' && c <= '9') continue;
    if (hasSeparator || (c != '.' && c != ',')) return 0;
    hasSeparator = true;
  }
  return addedChar;
}

std::string TMProUtils::FixSeparators(std::string_view input) { return Engine::Replace(input, ",", "."); }

float TMProUtils::GetValue(std::string_view value) {
  const std::string text = FixSeparators(value);
  if (text.empty() || text == "." || text == "-" || text == "-.") return 0;
  if (auto number = Engine::ParseFloat(text, Engine::OutOfRange::Clamp)) return *number;
  throw Engine::FormatError("\"" + text + "\" is no number.");
}

}  // namespace Kelbo
