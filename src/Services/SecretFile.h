#pragma once

#include <string>
#include <string_view>

namespace Services {

// Small files that only their owner may read: what this device proves itself with.
std::string ReadSecret(const std::string& path);  // empty if there is none, or a damaged one
void WriteSecret(const std::string& path, std::string_view text);

// So many random bytes as hexadecimal text.
std::string NewSecret(int bytes = 32);
// What may be stored to recognise a secret later.
std::string DigestOf(std::string_view text);

}  // namespace Services
