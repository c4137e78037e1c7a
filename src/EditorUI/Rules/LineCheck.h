#pragma once

#include <string>

#include "RuleSystem/Autocompleter.h"

namespace Kelbo {

struct RuleEditing;

// Why a line makes no sense yet, in words for those who write it; empty where it does.
struct LineFault {
  std::string text;
  // The words at fault: from the first one to the one before the end.
  size_t firstWord = SIZE_MAX, endWord = SIZE_MAX;
  bool operator==(const LineFault&) const = default;
};

class LineCheck {
 public:
  explicit LineCheck(RuleEditing& editing) : _editing(editing) {}
  LineFault Find(const Tokens& line, Autocompleter::Goal goal) const;
  // Of the words that may come next, those with which an unfinished line would be done; where no
  // single one does that, those that fit there as they are.
  Tokens FindEnds(const Tokens& line, const Tokens& offered, Autocompleter::Goal goal) const;
  // Only names things or values.
  static bool DoesNothing(const Tokens& line);

 private:
  std::string WhatIsMissing(const Tokens& line, Autocompleter::Goal goal) const;
  LineFault WhatDoesNotFit(const Tokens& line, Autocompleter::Goal goal) const;

  RuleEditing& _editing;
};

}  // namespace Kelbo
