/*
 * Finds the key for a written name, either by arithmetic on a single letter or digit or by a
 * search through a table that runs parallel to `Key` from `Space` on.
 */
#include "Engine/Input/InputEvents.h"

namespace Engine {
namespace {

// Must stay in the order of `Key`, since the index found is added to `Key::Space`; the assertion
// below compares only the counts.
constexpr std::string_view Names[] = {"Space",  "Enter",    "Escape", "Tab",     "Backspace", "Delete",
                                      "Left",   "Right",    "Up",     "Down",    "Home",      "End",
                                      "PageUp", "PageDown", "Shift",  "Control", "Alt"};
static_assert(std::size(Names) == size_t(Key::Count) - size_t(Key::Space));

char ToLower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }

}  // namespace

Key KeyNamed(std::string_view name) {
  if (name.size() == 1) {
    const char c = ToLower(name[0]);
    if (c >= 'a' && c <= 'z') return Key(int(Key::A) + c - 'a');
    if (c >= '0' && c <= '9') return Key(int(Key::Digit0) + c - '0');
  }
  const auto same = [](char a, char b) { return ToLower(a) == ToLower(b); };
  for (size_t i = 0; i < std::size(Names); ++i)
    if (std::equal(name.begin(), name.end(), Names[i].begin(), Names[i].end(), same))
      return Key(size_t(Key::Space) + i);
  return Key::None;
}

}  // namespace Engine
