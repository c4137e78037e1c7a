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
  // Words that players look for at once, though others have to stand before them: choosing
  // one writes those, too. Only where a value is wanted.
  struct Shortcut {
    Tokens before;
    TokenDefinitions words;
  };
  std::vector<Shortcut> shortcuts;

  // Loosely binding words first, each once.
  Tokens GenerateAutocomplete(const Tokens& line, Goal goal, const Segment* stopAtSegment,
                              const Definitions& disallowedTokens = {});
  // The line with the next word, and with the brackets that it needs around what is there.
  Tokens Append(const Tokens& line, Goal goal, const std::shared_ptr<Token>& word);
  bool IsFinished(const Tokens& line, Goal goal) const;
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
    const Shortcut* shortcut = nullptr;
  };
  // With the words that may come next.
  struct Continuation {
    Way way;
    Tokens words;
  };
  void LookAt(const Tokens& line, Goal goal);
  std::vector<Way> WaysToGoOn(const Tokens& line, Goal goal) const;
  Tokens FindNext(const Way& way, Goal goal);
  bool FitsSoFar(const Tokens& line) const;
  Tokens FinishObject(Tokens line, Goal goal) const;
  void AddOperands(const OpenOperand& place, Goal goal, Tokens& found);
  void AddInfixWords(const OpenLine& line, Goal goal, Tokens& found);

  Tokens Create(const TokenDefinitions& definitions) const;
  using Types = std::vector<RuleType>;
  Types ResultsOf(const Token& word, const Types& operands, int missing);
  Types FindResults(const Token& word, Types operands, int missing) const;
  const std::vector<Step>& StepsAfter(const RuleType& type);
  // Which infix words could take this as their first operand, wherever they stand.
  const std::vector<bool>& FollowersOf(const RuleType& type);
  RuleType ThingOf(const RuleType& object) const;
  void LearnTypes();
  void LearnType(const RuleType& type);

  std::shared_ptr<Parser> _parser;
  TokenFactory& _factory;
  TokenDefinitions _prefixWords, _infixWords;
  // All that can be written as an operand.
  std::vector<RuleType> _types;
  std::unordered_map<RuleType, std::vector<Step>, TypeHash> _steps;
  std::unordered_map<RuleType, std::vector<bool>, TypeHash> _followers;
  struct TypesHash {
    size_t operator()(const Types& types) const {
      size_t hash = types.size();
      for (const RuleType& type : types) hash = hash * 31 + type.Hash();
      return hash;
    }
  };
  // Of words that have the same types wherever they stand.
  std::unordered_map<const ITokenDefinition*, std::unordered_map<Types, Types, TypesHash>> _results;
  // What was last looked at: a word is offered before it is chosen.
  Tokens _line;
  Goal _goal = Goal::Line;
  std::vector<Continuation> _continuations;
};

}  // namespace Kelbo
