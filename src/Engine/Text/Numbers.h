#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// The shortest text that reads back as the same number: "10", "2.5", "1E+20".
std::string ToText(float value);
std::string ToText(double value);
std::string ToText(int value);
std::string ToText(std::int64_t value);
// Seven significant digits: "0.3333333", "1E+07".
std::string ToShortText(double value);

// Formats "F2" (fixed), "N0" (fixed, in groups of three), "D3" (at least three digits), or a picture such
// as "0.##", "00", "#,##0" or ".0##K": 0 always shows a digit, # only one that counts, anything else stands
// for itself. Halves round away from zero.
std::string FormatNumber(float value, std::string_view format);
std::string FormatNumber(double value, std::string_view format);
std::string FormatNumber(int value, std::string_view format);
std::string FormatNumber(std::int64_t value, std::string_view format);

// The whole text must be a finite number with a decimal point; anything else, or a number out of range,
// gives nothing. With Clamp, one out of range gives the nearest that fits.
enum class OutOfRange { Fail, Clamp };
std::optional<std::int64_t> ParseInt64(std::string_view text, OutOfRange rule = OutOfRange::Fail);
std::optional<float> ParseFloat(std::string_view text, OutOfRange rule = OutOfRange::Fail);
std::optional<double> ParseDouble(std::string_view text, OutOfRange rule = OutOfRange::Fail);

}  // namespace Engine
