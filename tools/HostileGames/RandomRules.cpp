#include "tools/HostileGames/RandomRules.h"

#include "RuleSystem/Entry.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

using Engine::Random;
using Engine::Value;

namespace {

constexpr int deepest = 4;
constexpr const char* variables[] = {"a", "b", "c"};

template <class List>
const auto& Any(Random& random, const List& list) {
  return list[size_t(random.Range(0, int(std::size(list))))];
}

void Append(std::vector<TokenData>& line, std::vector<TokenData> more) {
  line.insert(line.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
}

}  // namespace

struct RandomRules::Writing {
  Random& random;
  FunctionData data;
  int lines = 0;

  void Add(Line line) { data.expressions.push_back({{}, std::move(line)}); }
};

RandomRules::RandomRules(const RuntimeLibrary& library, StoredValues values) : _values(std::move(values)) {
  for (const auto& entry : library.GetRuntimes<TokenDefinition>()) {
    _guids[entry->name] = entry->guid;
    AddWords(*entry);
  }
}

void RandomRules::AddWords(const TokenDefinition& entry) {
  if (const auto* function = dynamic_cast<const FunctionTokenDefinition*>(&entry)) {
    for (const Signature& signature : function->Signatures())
      _words.push_back({&entry, signature.parameters, signature.result, function->IsPrefix()});
  } else if (const auto* operation = dynamic_cast<const StaticTypeTokenDefinition*>(&entry)) {
    for (const Signature& signature : operation->Signatures())
      _words.push_back({&entry, signature.parameters, signature.result, false});
  } else if (const auto* literal = dynamic_cast<const LiteralTokenDefinition*>(&entry)) {
    _words.push_back({&entry, {}, literal->Type(), false});
  }
}

std::string RandomRules::GuidOf(const char* entry) const { return _guids.at(entry); }

TokenData RandomRules::Write(const TokenDefinition& entry, Random& random) const {
  if (const auto known = _values.find(entry.guid); known != _values.end() && random.Range(0, 4) > 0)
    return {{}, entry.guid, Any(random, known->second)};
  const Value guesses[] = {Value(),
                           random.Range(-10, 100),
                           random.Range(-1e9f, 1e9f),
                           true,
                           "text",
                           Value::Map{{"x", random.Range(-9, 9)}, {"y", 1}, {"z", random.Range(-9, 9)}}};
  if (entry.guid == GuidOf("NumberTokenDefinition")) return {{}, entry.guid, guesses[random.Range(1, 3)]};
  return {{}, entry.guid, Any(random, guesses)};
}

FunctionData RandomRules::Page(Random& random) const {
  Writing page{random, {}};
  WriteBlock(page, 0);
  return std::move(page.data);
}

void RandomRules::WriteBlock(Writing& page, int depth) const {
  Random& random = page.random;
  for (int count = random.Range(1, 6); count > 0 && page.lines < 60; --count) {
    ++page.lines;
    const int kind = random.Range(0, 10);
    if (kind < 2 && depth < 3) {
      WriteLoop(page, depth);
    } else if (kind < 4) {
      Line line = {{{}, GuidOf("SetVariableActionDefinition"), {}},
                   {{}, GuidOf("IdentifierTokenDefinition"), Any(random, variables)}};
      Append(line, Expression(page, RuleType::Any, 1));
      page.Add(std::move(line));
    } else {
      page.Add(Expression(page, RuleType::Void, 0));
    }
  }
}

void RandomRules::WriteLoop(Writing& page, int depth) const {
  Random& random = page.random;
  page.Add({{{}, GuidOf(random.Range(0, 2) ? "IfTokenDefinition" : "WhileTokenDefinition"), {}}});
  if (random.Range(0, 2))
    page.Add({{{}, GuidOf("BooleanTokenDefinition"), true}});
  else
    page.Add(Expression(page, RuleType::Bool, 1));
  WriteBlock(page, depth + 1);
  page.Add({{{}, GuidOf("ConsumableTokenDefinition.End"), {}}});
}

RandomRules::Line RandomRules::Expression(Writing& page, const RuleType& type, int depth) const {
  Random& random = page.random;
  if (depth > 0 && random.Range(0, 10) == 0)
    return {{{}, GuidOf("GetVariableTokenDefinition"), Any(random, variables)}};
  std::vector<const Word*> fitting;
  for (const Word& word : _words) {
    const bool fits = type == RuleType::Void ? word.result == type : word.result.CanConvertTo(type);
    if (fits && (depth < deepest || word.operands.empty())) fitting.push_back(&word);
  }
  if (fitting.empty()) return {{{}, GuidOf("NumberTokenDefinition"), random.Range(0, 9)}};
  const Word& word = *Any(random, fitting);
  Line line;
  const TokenData token = Write(*word.entry, random);
  if (word.operands.empty() || word.isPrefix) line.push_back(token);
  for (size_t i = 0; i < word.operands.size(); ++i) {
    Append(line, Operand(page, word.operands[i], depth + 1));
    if (i == 0 && !word.isPrefix) line.push_back(token);
  }
  return line;
}

RandomRules::Line RandomRules::Operand(Writing& page, const RuleType& type, int depth) const {
  Line inner = Expression(page, type, depth);
  if (inner.size() == 1) return inner;
  Line line = {{{}, GuidOf("OpenParenthesisDefinition"), {}}};
  Append(line, std::move(inner));
  line.push_back({{}, GuidOf("ConsumableTokenDefinition.CloseParenthesis"), {}});
  return line;
}

}  // namespace Kelbo
