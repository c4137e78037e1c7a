#pragma once

#include <map>
#include <string>
#include <vector>

#include "Engine/Core/Value.h"
#include "Engine/Math/Random.h"
#include "RuleSystem/RuleType.h"
#include "Storage/RuleData.h"

namespace Kelbo {

class RuntimeLibrary;
class TokenDefinition;

// Writes pages that no one would write, but that compile: any word of the vocabulary
// with operands of the types that it takes.
class RandomRules {
 public:
  // Values that words carry, by the GUID of the word.
  using StoredValues = std::map<std::string, std::vector<Engine::Value>>;

  RandomRules(const RuntimeLibrary& library, StoredValues values);

  FunctionData Page(Engine::Random& random) const;

 private:
  struct Word {
    const TokenDefinition* entry;
    std::vector<RuleType> operands;
    RuleType result;
    bool isPrefix;
  };
  using Line = std::vector<TokenData>;
  struct Writing;

  void AddWords(const TokenDefinition& entry);
  std::string GuidOf(const char* entry) const;
  TokenData Write(const TokenDefinition& entry, Engine::Random& random) const;

  void WriteBlock(Writing& page, int depth) const;
  void WriteLoop(Writing& page, int depth) const;
  Line Expression(Writing& page, const RuleType& type, int depth) const;
  Line Operand(Writing& page, const RuleType& type, int depth) const;

  StoredValues _values;
  std::vector<Word> _words;
  std::map<std::string, std::string> _guids;  // by the name of the entry
};

}  // namespace Kelbo
