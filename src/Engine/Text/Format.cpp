/*
 * Fills the placeholders of a text in one pass from left to right, each step taking something off
 * the front of the format and adding to the result. What an argument adds is not looked at again,
 * so braces inside it stay plain text.
 */
#include "Engine/Text/Format.h"

#include <charconv>

#include "Engine/Text/Numbers.h"

namespace Engine {

std::string FormatArgument::ToText(std::string_view format) const {
  return std::visit(
      [format](auto value) -> std::string {
        using T = decltype(value);
        if constexpr (std::same_as<T, std::string_view>) {
          return std::string(value);
        } else if constexpr (std::same_as<T, bool>) {
          return value ? "True" : "False";
        } else {
          if (!format.empty()) return FormatNumber(value, format);
          // Players need no more digits than a float is sure of.
          if constexpr (std::same_as<T, float>) return ToShortText(value);
          // The qualifier is needed, since the member of the same name hides the free functions.
          return Engine::ToText(value);
        }
      },
      _value);
}

std::string FormatSpan(std::string_view format, std::span<const FormatArgument> arguments) {
  std::string result;
  while (!format.empty()) {
    const char c = format[0];
    if (format.starts_with("{{") || format.starts_with("}}")) {
      result += c;
      format.remove_prefix(2);
      continue;
    }
    const std::size_t close = c == '{' ? format.find('}') : format.npos;
    if (close != format.npos) {
      std::size_t index = 0;
      const char* end = format.data() + close;
      const auto [stop, error] = std::from_chars(format.data() + 1, end, index);
      // "{1:0.##}" stops at the colon and passes on "0.##", while "{}" has no number and fails
      // here.
      if (error == std::errc() && index < arguments.size() && (stop == end || *stop == ':')) {
        result += arguments[index].ToText(stop == end ? "" : std::string_view(stop + 1, end));
        format.remove_prefix(close + 1);
        continue;
      }
    }
    // An ordinary character, or a brace that belongs to no valid placeholder. What follows it is
    // read afresh.
    result += c;
    format.remove_prefix(1);
  }
  return result;
}

}  // namespace Engine
