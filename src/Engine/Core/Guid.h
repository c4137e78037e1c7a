#pragma once

#include <string>
#include <string_view>

namespace Engine {

// A new random identifier: 36 lower-case characters, 8-4-4-4-12.
std::string NewGuid();
bool IsGuid(std::string_view text);

}  // namespace Engine
