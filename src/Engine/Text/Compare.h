#pragma once

#include <string>
#include <string_view>

// One invariant culture for all players. Comparisons give a value below, at or above 0.
namespace Engine {

enum class Case { Exact, Ignore };

int CompareOrdinal(std::string_view a, std::string_view b);  // by UTF-16 unit
// Letters before accents before case: apple, banana, Banana, cherry.
int CompareAlphabetical(std::string_view a, std::string_view b);
// As players count: "Level 2" before "Level 10". Between numbers, alphabetical.
int CompareNatural(std::string_view a, std::string_view b);

// For std::sort and ordered containers.
struct AlphabeticalLess {
  using is_transparent = void;
  bool operator()(std::string_view a, std::string_view b) const { return CompareAlphabetical(a, b) < 0; }
};
struct NaturalLess {
  using is_transparent = void;
  bool operator()(std::string_view a, std::string_view b) const { return CompareNatural(a, b) < 0; }
};

char32_t ToUpper(char32_t c);
char32_t ToLower(char32_t c);
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

bool EqualsIgnoreCase(std::string_view a, std::string_view b);
bool StartsWith(std::string_view text, std::string_view start, Case rule = Case::Exact);
bool EndsWith(std::string_view text, std::string_view end, Case rule = Case::Exact);
bool Contains(std::string_view text, std::string_view part, Case rule = Case::Exact);
// The byte where the part begins; `npos` if there is none. Takes time for the text's
// length only, whatever is in it.
std::size_t FindBytes(std::string_view text, std::string_view part, std::size_t start = 0);
// In UTF-16 units; -1 if the part does not occur from `start` on.
int IndexOf(std::string_view text, std::string_view part, Case rule = Case::Exact, int start = 0);

}  // namespace Engine
