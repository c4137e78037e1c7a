#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// What a reader takes for one letter may be several characters: marks above and below, joined
// emoji, Indic syllables.
namespace Engine {

// Tells, character after character, where a new letter begins.
class LetterScanner {
 public:
  bool Begins(char32_t character);

 private:
  char32_t _last = 0;
  // The last consonant awaits another one; an odd number of flag halves came just now.
  bool _awaitsConsonant = false, _hasHalfFlag = false;
};

// Japanese and Korean letters may come in pieces, as in names of files. 0 if these are none.
char32_t JoinPieces(char32_t first, char32_t second);

// Where the letter at this byte ends, and where the one before it begins.
std::size_t NextLetter(std::string_view text, std::size_t byte);
std::size_t PreviousLetter(std::string_view text, std::size_t byte);
// Where the letter around this byte begins.
std::size_t LetterAround(std::string_view text, std::size_t byte);
// At most so many UTF-16 units, never ending inside a letter.
std::string Truncate(std::string_view text, int maxUnits);

// Hebrew, Arabic and their neighbours, whose numerals run like ours.
bool IsRightToLeft(char32_t character);
// Signs and numerals have no direction of their own.
bool HasDirection(char32_t character);
// The first letter of a paragraph says how it runs.
bool RunsRightToLeft(std::string_view paragraph);
// Which characters of a line do so; signs go by their neighbours.
std::vector<bool> FindRightToLeft(std::u32string_view line, bool isRightToLeft);

}  // namespace Engine
