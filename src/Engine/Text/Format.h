#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace Engine {

// Refers to the text it was made from; meant to live for one call.
class FormatArgument {
 public:
  FormatArgument(std::string_view text) : _value(text) {}
  FormatArgument(const std::string& text) : _value(std::string_view(text)) {}
  FormatArgument(const char* text) : _value(std::string_view(text)) {}
  FormatArgument(float number) : _value(number) {}
  FormatArgument(double number) : _value(number) {}
  FormatArgument(std::same_as<bool> auto truth) : _value(truth) {}
  FormatArgument(std::integral auto number) requires(!std::same_as<decltype(number), bool>)
      : _value(static_cast<std::int64_t>(number)) {}

  std::string ToText(std::string_view format) const;

 private:
  std::variant<std::string_view, std::int64_t, float, double, bool> _value;
};

// Fills "{0}" and "{1:0.##}" in a text that comes from data. What is no placeholder, or asks for an argument
// that is not there, stays as written. "{{" and "}}" give single braces.
std::string FormatSpan(std::string_view format, std::span<const FormatArgument> arguments);

template <class... Arguments>
std::string Format(std::string_view format, const Arguments&... arguments) {
  const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument("")};
  return FormatSpan(format, {list, sizeof...(arguments)});
}

}  // namespace Engine
