#pragma once

#include <cstdint>
#include <string_view>

namespace Kelbo {

// Names become numbers that stay the same when more names are added. Saves and
// raid seeds rest on it, so it never changes.
constexpr int StringHash(std::u16string_view text) {
  uint32_t even = 5381, odd = 5381;
  for (size_t i = 0; i < text.size() && text[i]; i += 2) {
    even = (even * 33) ^ text[i];
    if (i + 1 == text.size() || !text[i + 1]) break;
    odd = (odd * 33) ^ text[i + 1];
  }
  return int(even + odd * 1566083941u);
}
int StringHash(std::string_view utf8);

}  // namespace Kelbo
