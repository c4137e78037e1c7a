#include <algorithm>

#include "Engine/Core/Fields.h"
#include "RuleSystem/FunctionParser.h"

namespace Kelbo {
namespace {

using Lines = std::vector<ExpressionData>;

ExpressionData Line(std::vector<TokenData> tokens) { return {{}, std::move(tokens)}; }
TokenData Of(const std::shared_ptr<TokenDefinition>& definition, Engine::Value value = {}) {
  return {{}, definition->guid, std::move(value)};
}

// Damaged data may hold anything.
int64_t ResultIndex(const TokenData& token) {
  const Engine::Value* index = token.value.Find("_actionIndex");
  if (!index) return 0;
  const auto kind = index->GetKind();
  const bool isNumber = kind == Engine::Value::Kind::Int || kind == Engine::Value::Kind::Double;
  return isNumber ? Number(float(index->AsDouble())).ToInt() : 0;
}

}  // namespace

void StatementCompatibilityProcessor::Describe(Engine::Fields<StatementCompatibilityProcessor>& f) {
  f.Base<Engine::Asset>().CopyOnly("words", &StatementCompatibilityProcessor::words);
}

// The last condition decides whether the actions run; the lines before it only
// compute, or end the page by themselves.
FunctionData StatementCompatibilityProcessor::ConvertStatementDataToFunctionData(
    const StatementData& statement) const {
  FunctionData page;
  Lines& lines = page.expressions;
  const auto& when = statement.when;
  if (when.empty()) {
    lines = statement.actions;
    return page;
  }
  for (size_t i = 0; i + 1 < when.size(); ++i) AddCondition(lines, when[i]);

  // A line that breaks with a result has that result as its value.
  ExpressionData gate = when.back();
  auto isBreak = [&](const TokenData& token) { return token.guid == words.breakWithResult->guid; };
  auto found = std::ranges::find_if(gate.tokens, isBreak);
  if (found != gate.tokens.end()) gate.tokens.erase(gate.tokens.begin(), found + 1);
  lines.push_back(Line({Of(words.ifToken)}));
  AddLine(lines, gate, 0);
  lines.push_back(Line({Of(words.elseToken)}));
  lines.push_back(Line({Of(words.boolean, true), Of(words.breakToken)}));
  lines.push_back(Line({Of(words.endToken)}));

  for (const ExpressionData& action : statement.actions) AddLine(lines, action, int(when.size()));
  return page;
}

// A line that breaks with a result ends the page where that is false.
void StatementCompatibilityProcessor::AddCondition(Lines& lines, const ExpressionData& condition) const {
  auto isBreak = [&](const TokenData& token) { return token.guid == words.breakWithResult->guid; };
  auto found = std::ranges::find_if(condition.tokens, isBreak);
  if (found == condition.tokens.end()) return AddLine(lines, condition, 0);
  ExpressionData test = condition;
  auto place = test.tokens.begin() + (found - condition.tokens.begin());
  *place = Of(words.andToken);
  test.tokens.insert(place + 1, Of(words.notToken));
  lines.push_back(Line({Of(words.ifToken)}));
  AddLine(lines, test, 0);
  lines.push_back(Line({Of(words.boolean, true), Of(words.breakToken)}));
  lines.push_back(Line({Of(words.endToken)}));
}

// Actions count the results of the conditions, too.
void StatementCompatibilityProcessor::AddLine(Lines& lines, const ExpressionData& line,
                                              int resultOffset) const {
  lines.push_back(line);
  for (TokenData& token : lines.back().tokens)
    if (token.guid == words.getActionResult->guid)
      token =
          Of(words.getActionResult, Engine::Value::Map{{"_actionIndex", ResultIndex(token) + resultOffset},
                                                       {"_expressionType", int(ExpressionGroup::Action)}});
}

}  // namespace Kelbo
