#include "RuleSystem/Autocompleter.h"

#include <algorithm>
#include <map>

#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/TokenFactory.h"

namespace Kelbo {
namespace {

bool IsBracket(const Token& word) {
  return dynamic_cast<const OpenParenthesisDefinition*>(&word.Definition());
}

int OperandCount(const Token& word) {
  const auto* call = dynamic_cast<const CallToken*>(&word);
  return call ? int(call->argumentTypes.size()) : word.Definition().ArgumentCount();
}

// Only by its name: what a thing has of that kind reads the same, but is something else.
bool WantsKindOfProperty(const OpenOperand& place) {
  const auto* function =
      place.word ? dynamic_cast<const FunctionTokenDefinition*>(&place.word->Definition()) : nullptr;
  return function && place.missing == 0 && function->TakesProperty();
}

// What binds tighter goes with the last of these operands.
int TightestAfter(const Token& word, int operands) {
  return operands > 0 ? word.Definition().LastOperandPrecedence() : int(Precedence::Max);
}

// Players will still choose the value.
bool IsSameOffer(const Token& a, const Token& b) {
  if (dynamic_cast<const UserValueTokenBase*>(&a)) return &a.Definition() == &b.Definition();
  return a.Equals(b);
}

bool Contains(const Tokens& list, const Token& wanted) {
  return std::ranges::any_of(list, [&](const auto& each) { return IsSameOffer(*each, wanted); });
}

// Others have tokens that differ in what they take and give.
bool HasSameTypesEverywhere(const ITokenDefinition& entry) {
  return dynamic_cast<const FunctionTokenDefinition*>(&entry) ||
         dynamic_cast<const OperatorTokenDefinition*>(&entry);
}

TokenDefinitions WithoutHidden(TokenDefinitions definitions) {
  std::erase_if(definitions, [](const ITokenDefinition* definition) {
    return dynamic_cast<const TokenDefinition&>(*definition).IsHidden();
  });
  return definitions;
}

// The next operand of the same word.
OpenOperand After(const OpenOperand& operand) {
  OpenOperand next;
  next.around = operand.around;
  next.word = operand.word;
  next.before = operand.before;
  next.before.push_back(*operand.type);
  next.missing = operand.missing - 1;
  next.precedence = operand.nextPrecedence;
  return next;
}

}  // namespace

// ---- Whether a value fits

class Autocompleter::Fit {
 public:
  Fit(Autocompleter& owner, Goal goal) : _owner(owner), _goal(goal) {}

  // As it is, or after a few further words, of which none binds tighter than that. Longer ways
  // exist from nearly everything to everything, but nobody would find them.
  bool Accepts(const OpenOperand& place, const RuleType& type, int tightest = int(Precedence::Max)) {
    const auto [entry, isNew] = _accepted[&place][tightest].try_emplace(type, false);
    bool& isAccepted = entry->second;
    if (!isNew) return isAccepted;
    std::vector<std::pair<RuleType, int>> reached{{type, tightest}};
    int mostWords = 4;
    size_t endOfRound = 1;
    for (size_t i = 0; i < reached.size(); ++i) {
      if (i == endOfRound) {
        endOfRound = reached.size();
        --mostWords;
      }
      const auto [current, limit] = reached[i];
      if (Finishes(place, current, limit)) return isAccepted = true;
      if (mostWords == 0) continue;
      for (const Step& step : _owner.StepsAfter(current)) {
        if (step.precedence <= place.precedence || step.precedence > limit) continue;
        const std::pair next(step.result, step.tightest);
        if (step.takesAnything) {
          if (Finishes(place, step.result, step.tightest)) return isAccepted = true;
        } else if (std::ranges::find(reached, next) == reached.end()) {
          reached.push_back(next);
        }
      }
    }
    return false;
  }
  bool AcceptsAny(const OpenOperand& place, const std::vector<RuleType>& types,
                  int tightest = int(Precedence::Max)) {
    return std::ranges::any_of(types, [&](const RuleType& type) { return Accepts(place, type, tightest); });
  }
  // As it is. What goes with the end of a last operand cannot go with the word around it.
  bool Finishes(const OpenOperand& place, const RuleType& type, int tightest = int(Precedence::Max)) {
    if (place.word) {
      std::vector<RuleType> operands = place.before;
      operands.push_back(type);
      return AcceptsAny(*place.around, _owner.ResultsOf(*place.word, operands, place.missing),
                        std::min(place.word->Definition().LastOperandPrecedence(),
                                 place.missing == 0 ? tightest : int(Precedence::Max)));
    }
    if (place.around) return OpenLine::IsValue(type) && Accepts(*place.around, type);
    if (_goal == Goal::Condition) return OpenLine::IsValue(type) && type.CanConvertTo(RuleType::Bool);
    return !(type == RuleType::Error);
  }

 private:
  Autocompleter& _owner;
  const Goal _goal;
  // Their entries stay where they are while others are added.
  using Known = std::unordered_map<RuleType, bool, TypeHash>;
  std::unordered_map<const OpenOperand*, std::map<int, Known>> _accepted;
};

// ---- What may come next

Autocompleter::Autocompleter(std::shared_ptr<Parser> parser, TokenFactory& factory)
    : _parser(std::move(parser)),
      _factory(factory),
      _prefixWords(WithoutHidden(_parser->PrefixDefinitions())),
      _infixWords(WithoutHidden(_parser->InfixDefinitions())) {}

Tokens Autocompleter::GenerateAutocomplete(const Tokens& line, Goal goal, const Segment* stopAtSegment,
                                           const Definitions& disallowedTokens) {
  _factory.ScanAutocompleteTypes(stopAtSegment);
  LookAt(line, goal);
  Tokens proposed;
  for (const Continuation& each : _continuations)
    for (const auto& word : each.words)
      if (!disallowedTokens.contains(&word->Definition()) && !Contains(proposed, *word))
        proposed.push_back(word);
  _factory.SetLine(*_parser, line);
  std::ranges::stable_sort(proposed, {}, [](const auto& word) { return word->GetPrecedence(); });
  return proposed;
}

Tokens Autocompleter::Append(const Tokens& line, Goal goal, const std::shared_ptr<Token>& word) {
  if (_continuations.empty() || line != _line || goal != _goal) LookAt(line, goal);
  std::optional<Tokens> written;
  for (const Continuation& each : _continuations) {
    if (!Contains(each.words, *word)) continue;
    Tokens longer = each.way.line;
    longer.push_back(word);
    // Else further words would have to mend it. A word that waits for more can still become right.
    const bool fits = OperandCount(*word) > 1 || FitsSoFar(longer);
    if (fits || !written) written = std::move(longer);
    if (fits) break;
  }
  _factory.SetLine(*_parser, line);
  if (written) return FinishObject(std::move(*written), goal);
  written = line;
  written->push_back(word);
  return *written;
}

void Autocompleter::LookAt(const Tokens& line, Goal goal) {
  LearnTypes();
  _line = line;
  _goal = goal;
  _continuations.clear();
  for (Way& way : WaysToGoOn(line, goal)) {
    Tokens words = FindNext(way, goal);
    _continuations.push_back({std::move(way), std::move(words)});
  }
}

bool Autocompleter::FitsSoFar(const Tokens& line) const {
  const OpenLine open(*_parser, line);
  return !open.IsBroken() && std::ranges::none_of(open.Operands(), [](const OpenOperand& part) {
    return part.type && *part.type == RuleType::Error;
  });
}

bool Autocompleter::IsFinished(const Tokens& line, Goal goal) const {
  const RuleType type = OpenLine(*_parser, line).Type();
  return goal == Goal::Condition ? OpenLine::IsValue(type) && type.CanConvertTo(RuleType::Bool)
                                 : !(type == RuleType::Error);
}

// Where a thing is wanted at the end, an object stands for the one that is in play.
Tokens Autocompleter::FinishObject(Tokens line, Goal goal) const {
  const OpenLine open(*_parser, line);
  if (open.IsBroken()) return line;
  const OpenOperand& object = open.Operands().back();
  if (!object.word || !object.type || object.type->GetKind() != RuleType::Kind::Entity) return line;
  if (IsFinished(line, goal)) return line;
  Tokens thing = line;
  thing.insert(thing.end() - 1, wordsForThing.begin(), wordsForThing.end());
  return IsFinished(thing, goal) ? thing : line;
}

// The line as it is comes first.
std::vector<Autocompleter::Way> Autocompleter::WaysToGoOn(const Tokens& line, Goal goal) const {
  std::vector<Way> ways{{line}};
  const OpenLine seen(*_parser, line);
  if (seen.IsBroken()) return ways;
  if (!seen.Operands().back().type) {
    if (line.empty() && goal == Goal::Line) return ways;
    for (const Shortcut& each : shortcuts) {
      ways.push_back({line, false, &each});
      ways.back().line.insert(ways.back().line.end(), each.before.begin(), each.before.end());
    }
    return ways;
  }
  if (seen.Operands().back().type->GetKind() == RuleType::Kind::Entity && !wordsForThing.empty()) {
    ways.push_back({line});
    Tokens& thing = ways.back().line;
    thing.insert(thing.end() - 1, wordsForThing.begin(), wordsForThing.end());
  }
  const auto bracket = std::ranges::find_if(
      _prefixWords, [](const auto* each) { return dynamic_cast<const OpenParenthesisDefinition*>(each); });
  if (bracket == _prefixWords.end()) return ways;
  const auto make = [](const ITokenDefinition& entry) {
    return std::static_pointer_cast<Token>(entry.CreateToken());
  };
  const auto& entry = dynamic_cast<const OpenParenthesisDefinition&>(**bracket);
  for (const OpenOperand* part = &seen.Operands().back(); part; part = part->around) {
    if (OpenLine::IsValue(*part->type)) {
      Tokens open = line;
      open.insert(open.begin() + part->firstToken, make(entry));
      Tokens closed = open;
      closed.push_back(make(*entry.closeParenthesis));
      if (closed.size() - size_t(part->firstToken) > 3) ways.push_back({std::move(closed), true});
      if (part->word) ways.push_back({std::move(open), true});
    }
    if (!part->word || part->missing > 0) break;
  }
  return ways;
}

Tokens Autocompleter::FindNext(const Way& way, Goal goal) {
  const Tokens& line = way.line;
  const OpenLine open(*_parser, line);
  Tokens found;
  if (open.IsBroken()) return found;
  _factory.SetLine(*_parser, line);
  const OpenOperand* last = &open.Operands().back();
  if (!last->type) {
    AddOperands(*last, goal, found);
    return found;
  }
  AddInfixWords(open, goal, found);
  if (way.shortcut) {
    std::erase_if(found, [&](const auto& word) {
      return std::ranges::find(way.shortcut->words, &word->Definition()) == way.shortcut->words.end();
    });
    return found;
  }
  while (last->word && last->missing == 0) last = last->around;
  if (last->missing > 0) {
    AddOperands(After(*last), goal, found);
  } else if (last->around && !way.hasNewBracket && Fit(*this, goal).Accepts(*last->around, *last->type)) {
    const Token& bracket = *line[size_t(last->firstToken - 1)];
    const auto& entry = dynamic_cast<const OpenParenthesisDefinition&>(bracket.Definition());
    found.push_back(std::static_pointer_cast<Token>(entry.closeParenthesis->CreateToken()));
  }
  return found;
}

void Autocompleter::AddOperands(const OpenOperand& place, Goal goal, Tokens& found) {
  Fit fit(*this, goal);
  for (const auto& word : Create(_prefixWords)) {
    // A bracket around a single word adds nothing.
    const bool fits = !IsBracket(*word) ? fit.AcceptsAny(place, ResultsOf(*word, {}, OperandCount(*word)),
                                                         TightestAfter(*word, OperandCount(*word)))
                                        : place.precedence < int(Precedence::Max) &&
                                              !WantsKindOfProperty(place) && fit.AcceptsAny(place, _types);
    if (fits) found.push_back(word);
  }
}

// A word goes with the innermost operand to which it binds, whether it fits there or not.
void Autocompleter::AddInfixWords(const OpenLine& line, Goal goal, Tokens& found) {
  Fit fit(*this, goal);
  for (size_t i = 0; i < _infixWords.size(); ++i) {
    const OpenOperand* left = &line.Operands().back();
    while (left && _infixWords[i]->GetPrecedence() <= left->precedence)
      left = left->word && left->missing == 0 ? left->around : nullptr;
    if (!left || !FollowersOf(*left->type)[i]) continue;
    for (const auto& word : Create({_infixWords[i]})) {
      const int missing = OperandCount(*word) - 1;
      if (fit.AcceptsAny(*left, ResultsOf(*word, {*left->type}, missing), TightestAfter(*word, missing)))
        found.push_back(word);
    }
  }
}

// ---- What is still missing

bool Autocompleter::CanBeFinished(const Tokens& line, Goal goal) {
  const OpenLine open(*_parser, line);
  if (open.IsBroken()) return false;
  if (_types.empty()) LearnTypes();
  const OpenOperand& last = open.Operands().back();
  Fit fit(*this, goal);
  return last.type ? fit.Accepts(last, *last.type) : fit.AcceptsAny(last, _types);
}

Tokens Autocompleter::FindFittingValues(const Tokens& line, Goal goal) {
  const OpenLine open(*_parser, line);
  Tokens found;
  if (open.IsBroken()) return found;
  if (_types.empty()) LearnTypes();
  Fit fit(*this, goal);
  const OpenOperand* place = &open.Operands().back();
  while (place->around && place->type && place->missing == 0 && fit.Finishes(*place, *place->type))
    place = place->around;
  // In a bracket belongs what the bracket stands for.
  while (!place->word && !place->type && place->around && place->around->word) place = place->around;
  OpenOperand next = place->missing > 0 && place->type ? After(*place) : *place;
  for (const auto& word : Create(_prefixWords))
    if (OperandCount(*word) == 0 && !IsBracket(*word) && fit.Finishes(next, OpenLine::TypeOf(*word, {})))
      found.push_back(word);
  return found;
}

// ---- Types

Tokens Autocompleter::Create(const TokenDefinitions& definitions) const {
  Tokens words;
  for (const ITokenDefinition* definition : definitions)
    for (const TokenPtr& word : _factory.CreateTokens(*definition))
      words.push_back(std::static_pointer_cast<Token>(word));
  return words;
}

const std::vector<bool>& Autocompleter::FollowersOf(const RuleType& type) {
  const auto [known, isNew] = _followers.try_emplace(type, _infixWords.size(), true);
  if (isNew)
    for (size_t i = 0; i < _infixWords.size(); ++i)
      if (HasSameTypesEverywhere(*_infixWords[i])) {
        const auto word = std::static_pointer_cast<Token>(_infixWords[i]->CreateToken());
        known->second[i] = !ResultsOf(*word, {type}, OperandCount(*word) - 1).empty();
      }
  return known->second;
}

Autocompleter::Types Autocompleter::ResultsOf(const Token& word, const Types& operands, int missing) {
  const TokenDefinition& entry = word.Definition();
  if (!HasSameTypesEverywhere(entry)) return FindResults(word, operands, missing);
  const auto [known, isNew] = _results[&entry].try_emplace(operands);
  if (isNew) known->second = FindResults(word, operands, missing);
  return known->second;
}

// With all that the missing operands could be; nothing where one of them cannot be written.
Autocompleter::Types Autocompleter::FindResults(const Token& word, Types operands, int missing) const {
  Types results;
  const size_t known = operands.size();
  operands.resize(known + size_t(missing), RuleType::Any);
  const RuleType type = OpenLine::TypeOf(word, operands);
  if (type == RuleType::Error || missing == 0) {
    if (!(type == RuleType::Error)) results.push_back(type);
    return results;
  }
  for (size_t i = known; i < operands.size(); ++i) {
    bool isPossible = false;
    for (const RuleType& each : _types) {
      operands[i] = each;
      const RuleType result = OpenLine::TypeOf(word, operands);
      if (result == RuleType::Error) continue;
      isPossible = true;
      if (std::ranges::find(results, result) == results.end()) results.push_back(result);
    }
    if (!isPossible) return {};
    operands[i] = RuleType::Any;
  }
  return results;
}

RuleType Autocompleter::ThingOf(const RuleType& object) const {
  if (object.GetKind() != RuleType::Kind::Entity || wordsForThing.size() != 2) return RuleType::Error;
  const RuleType operands[] = {OpenLine::TypeOf(*wordsForThing[0], {}), object};
  return OpenLine::TypeOf(*wordsForThing[1], operands);
}

const std::vector<Autocompleter::Step>& Autocompleter::StepsAfter(const RuleType& type) {
  const auto [entry, isNew] = _steps.try_emplace(type);
  if (!isNew || !OpenLine::IsValue(type)) return entry->second;
  const RuleType before = std::exchange(_factory.currentExpressionType, type);
  std::vector<Step> steps;
  struct Anything {};
  for (const auto& word : Create(_infixWords)) {
    std::vector<RuleType> operands(size_t(OperandCount(*word)), RuleType::Any);
    operands[0] = RuleType::Make<Anything>();
    const bool takesAnything = !(OpenLine::TypeOf(*word, operands) == RuleType::Error);
    for (const RuleType& result : ResultsOf(*word, {type}, OperandCount(*word) - 1)) {
      const Step step{word->GetPrecedence(), result, TightestAfter(*word, OperandCount(*word) - 1),
                      takesAnything};
      // What could be anything leads everywhere, but hardly ever works.
      const bool isKnown = !(result == RuleType::Any);
      if (isKnown && std::ranges::find(steps, step) == steps.end()) steps.push_back(step);
    }
  }
  _factory.currentExpressionType = before;
  if (const RuleType thing = ThingOf(type); !(thing == RuleType::Error))
    for (const Step& step : StepsAfter(thing)) steps.push_back(step);
  return _steps[type] = std::move(steps);
}

// What the page has come to know since the last time is added.
void Autocompleter::LearnTypes() {
  const size_t known = _types.size();
  for (const auto& word : Create(_prefixWords)) {
    const std::vector<RuleType> operands(size_t(OperandCount(*word)), RuleType::Any);
    LearnType(OpenLine::TypeOf(*word, operands));
  }
  // Some are offered only after certain words.
  for (const ITokenDefinition* definition : _prefixWords)
    if (const auto* literal = dynamic_cast<const LiteralTokenDefinition*>(definition))
      LearnType(literal->Type());
  if (_types.size() == known) return;
  const RuleType before = _factory.currentExpressionType;
  for (size_t i = known; i < _types.size(); ++i) {
    const RuleType type = _factory.currentExpressionType = _types[i];
    for (const auto& word : Create(_infixWords)) {
      std::vector<RuleType> operands(size_t(OperandCount(*word)), RuleType::Any);
      operands[0] = type;
      LearnType(OpenLine::TypeOf(*word, operands));
      // The result may depend on the second operand.
      if (const auto* typed = dynamic_cast<const OperatorTokenDefinition*>(&word->Definition()))
        for (const Signature& signature : typed->Signatures())
          if (RuleType::AreEquivalent(signature.parameters[0], type)) LearnType(signature.result);
    }
  }
  _factory.currentExpressionType = before;
  _steps.clear();
  _followers.clear();
  _results.clear();
}

void Autocompleter::LearnType(const RuleType& type) {
  const bool isUseful = OpenLine::IsValue(type) && !(type == RuleType::Any);
  if (isUseful && std::ranges::find(_types, type) == _types.end()) _types.push_back(type);
}

}  // namespace Kelbo
