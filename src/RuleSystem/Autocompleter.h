#pragma once

#include <unordered_map>
#include <unordered_set>

#include "RuleSystem/OpenLine.h"

namespace Kelbo {

class TokenFactory;

// Proposes what may come next at the end of a line: exactly the words with which it can still
// be finished. That follows from the grammar and the types of the words alone.
class Autocompleter {
 public:
  Autocompleter(std::shared_ptr<Parser> parser, TokenFactory& factory);

  // What a line is for.
  enum class Goal { Line, Condition };
  using Definitions = std::unordered_set<const ITokenDefinition*>;

  // Written before an object of the game, these give the one that is in play.
  Tokens wordsForThing;

  // Loosely binding words first, each once.
  Tokens GenerateAutocomplete(const Tokens& line, Goal goal, const Segment* stopAtSegment,
                              const Definitions& disallowedTokens = {});
  // The line with the next word, and with the brackets that it needs around what is there.
  Tokens Append(const Tokens& line, Goal goal, const std::shared_ptr<Token>& word);
  // Whether something can still make it a line.
  bool CanBeFinished(const Tokens& line, Goal goal);
  // The values that players could write next, and that would fit as they are.
  Tokens FindFittingValues(const Tokens& line, Goal goal);

 private:
  // What may follow a value, whatever else the line holds.
  struct Step {
    int precedence;
    RuleType result;
    int tightest;  // what binds tighter goes with the word's last operand instead
    // Its word takes any value, so it says nothing about where this one leads.
    bool takesAnything;
    bool operator==(const Step&) const = default;
  };
  struct TypeHash {
    size_t operator()(const RuleType& type) const { return type.Hash(); }
  };
  // Whether a value may stand in the place of an operand.
  class Fit;

  struct Way {
    Tokens line;
    bool hasNewBracket = false;  // to close it at once, or one around it, would change nothing
  };
  std::vector<Way> WaysToGoOn(const Tokens& line) const;
  Tokens FindNext(const Way& way, Goal goal);
  bool FitsSoFar(const Tokens& line) const;
  void AddOperands(const OpenOperand& place, Goal goal, Tokens& found);
  void AddInfixWords(const OpenLine& line, Goal goal, Tokens& found);

  Tokens Create(const TokenDefinitions& definitions) const;
  std::vector<RuleType> ResultsOf(const Token& word, std::vector<RuleType> operands, int missing) const;
  const std::vector<Step>& StepsAfter(const RuleType& type);
  RuleType ThingOf(const RuleType& object) const;
  void LearnTypes();
  void LearnType(const RuleType& type);

  std::shared_ptr<Parser> _parser;
  TokenFactory& _factory;
  TokenDefinitions _prefixWords, _infixWords;
  // All that can be written as an operand.
  std::vector<RuleType> _types;
  std::unordered_map<RuleType, std::vector<Step>, TypeHash> _steps;
};

}  // namespace Kelbo
