#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "Engine/Text/Compare.h"
#include "Engine/Text/Numbers.h"

// What the app does with texts beyond Engine/Text. Positions count UTF-16 units.
namespace Kelbo {

// The name itself or, where it is taken, with the first free number behind it: "My rule 2".
std::string FreeName(const std::string& name, const std::function<bool(const std::string&)>& isTaken);

// The order of lists that players pick from.
struct FastAlphanumericComparer {
  int Compare(std::string_view s1, std::string_view s2) const { return Engine::CompareNatural(s1, s2); }
  bool operator()(std::string_view s1, std::string_view s2) const { return Compare(s1, s2) < 0; }
};

// Puts `replacementString` in the place of so many characters; throws IndexError
// if they are not there.
std::string Replace(std::string_view str, int startingSymbol, int length, std::string_view replacementString);
// "playerHealthBar" becomes "player Health Bar".
std::string ToSentenceCase(std::string_view str);

// Texts as they are, numbers as they read, anything else by its `ToText`.
template <class T>
std::string TextOf(const T& value) {
  if constexpr (std::is_convertible_v<T, std::string>)
    return value;
  else if constexpr (std::is_floating_point_v<T>)
    return Engine::ToText(value);
  else if constexpr (std::is_arithmetic_v<T>)
    return std::to_string(value);
  else if constexpr (requires { *value; })
    return value ? TextOf(*value) : "null";
  else
    return value.ToText();
}

namespace StringUtils {
template <class T>
std::string Join(std::string_view separator, const std::vector<T>& values) {
  std::string text;
  for (size_t i = 0; i < values.size(); ++i) {
    if (i > 0) text += separator;
    text += TextOf(values[i]);
  }
  return text;
}
// Two lower-case digits for each byte.
std::string ToHexString(std::string_view bytes);
// An odd last digit is left out; throws FormatError.
std::string FromHexString(std::string_view hexString);
}  // namespace StringUtils

// "(1, 2, 3)"
template <class T>
std::string ToSmartString(const std::vector<T>& list) {
  return "(" + StringUtils::Join(", ", list) + ")";
}

namespace NumberFormat {
// 1500 is "1.5K", 2000000 is "2.0M".
std::string GetShortNumberString(int value);
std::string GetShortNumberString(std::optional<int> value, std::string_view defaultValue);
}  // namespace NumberFormat

namespace IntExtensions {
// 1000 stays as it is, 1500 is "1.5k", -2500000 is "-2.5m".
std::string ToStringAbbreviated(int n);
}  // namespace IntExtensions

namespace CodeGenerator {
// The code under which others find a shared game.
std::string GenerateInviteCode(std::string_view guid);
}  // namespace CodeGenerator

namespace InputUtils {
// Only plausible: sending a message is the real test.
bool IsValidEmail(std::string_view input);
}  // namespace InputUtils

// Text fields for numbers. Both "." and "," separate decimals.
namespace TMProUtils {
// The character itself, or 0 to refuse it. It counts as typed at the end.
char32_t OnValidateCharacterForInputField(std::string_view text, int charIndex, char32_t addedChar);
std::string FixSeparators(std::string_view input);
// What is only begun, such as "-", is 0; throws FormatError for what is no number.
float GetValue(std::string_view value);
}  // namespace TMProUtils

}  // namespace Kelbo
