#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "Engine/Core/Value.h"

namespace Services {

// Adds a line of JSON to a file that several programs may write, and that only its owner may
// read. A full file becomes the old one, in the place of the one before.
void AppendLine(const std::string& path, const Engine::Value& entry, size_t maxBytes = SIZE_MAX);

}  // namespace Services
