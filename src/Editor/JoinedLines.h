#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "Storage/RuleData.h"

namespace Kelbo {

// The words that give a page of a rule its shape, as the editor writes them.
struct PageWords {
  static PageWords Get();
  TokenData ifWord, whileWord, elseWord, endWord;
  std::string result;  // of another line, which it names by its number
};

// What lines of the editor are called in the store, by their ids here.
using LineNames = std::unordered_map<std::string, std::string>;
using PageNames = std::map<std::string, LineNames>;  // by pages

// Puts what was changed here into the page that others have stored. Of a line that both have changed, both
// stay: the one of here becomes a new one, whose name is kept until the editor knows it.
std::vector<ExpressionData> JoinLines(const std::vector<ExpressionData>& before,
                                      const std::vector<ExpressionData>& here,
                                      const std::vector<ExpressionData>& stored, const PageWords& words,
                                      LineNames& names);

}  // namespace Kelbo
