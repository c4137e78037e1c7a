#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// A new random identifier: 36 lower-case characters, 8-4-4-4-12.
std::string NewGuid();
// The identifier with these bits; the version says how they came about.
std::string FormatGuid(std::array<uint8_t, 16> bytes, int version);
bool IsGuid(std::string_view text);

}  // namespace Engine
