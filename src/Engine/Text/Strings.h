#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Keeps empty pieces; always gives at least one.
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(std::span<const std::string> pieces, std::string_view separator);
std::string Trim(std::string_view text);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);
bool IsBlank(std::string_view text);  // empty or only white space
// Text from players that is shown where markup is read: its tags appear as typed.
std::string EscapeMarkup(std::string_view text);

}  // namespace Engine
