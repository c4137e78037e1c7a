#include "RuleSystem/Function.h"

#include <algorithm>
#include <unordered_map>

#include "RuleSystem/FunctionParser.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {
namespace {

// A type that is no longer known takes part in everything.
RuleType RuleTypeOf(const std::shared_ptr<ParameterType>& type) {
  return type ? type->GetRuleType() : RuleType::Any;
}

template <class T>
void ForEach(const Tokens& tokens, const std::function<void(T&)>& action) {
  for (const auto& token : tokens)
    if (auto* found = dynamic_cast<T*>(token.get())) action(*found);
}

}  // namespace

// ---- Pages

std::vector<LineSegment*> Function::GetResults() const {
  std::vector<LineSegment*> results;
  for (const auto& segment : segments.list)
    for (LineSegment* line : segment->GetResults()) results.push_back(line);
  return results;
}

std::vector<IExpression*> Function::GetLines() const {
  std::vector<IExpression*> lines;
  for (const auto& segment : segments.list)
    for (IExpression* line : segment->GetLines()) lines.push_back(line);
  return lines;
}

Tokens Function::GetAllTokens() const {
  Tokens all;
  for (const auto& segment : segments.list)
    for (const Expression& line : segment->Serialize())
      all.insert(all.end(), line.tokens.begin(), line.tokens.end());
  return all;
}

void Function::UpdateCallTokens(const Callables& callables) {
  ForEach<CallToken>(GetAllTokens(), [&](CallToken& token) {
    auto found =
        std::ranges::find_if(callables, [&](const auto& each) { return each->guid == token.callableGuid; });
    if (found == callables.end()) {
      // Only the call itself fails, when it runs.
      token.type = RuleType::Any;
      token.callableName = Token::Unavailable;
      return;
    }
    token.type = RuleTypeOf((*found)->returnType);
    token.callableName = (*found)->name;
    token.argumentTypes.clear();
    for (const Argument& argument : (*found)->arguments)
      token.argumentTypes.push_back(RuleTypeOf(argument.type));
  });
}

std::shared_ptr<Function> Function::Clone(RuntimeLibrary& library) const {
  auto copy = std::make_shared<Function>();
  for (const auto& segment : segments.list)
    copy->segments.AddSegment(library.functionParser->CloneSegment(*segment, library));
  return copy;
}

void Function::ReadFrom(const FunctionData& data, RuntimeLibrary& library) {
  id = data.id;
  FunctionData page = data;
  AddIds(page.expressions);
  segments.list = library.functionParser->Parse(page, library);
}

void Function::WriteTo(FunctionData& data) const {
  data.id = id;
  Expressions lines;
  for (const auto& segment : segments.list)
    for (Expression& line : segment->Serialize()) lines.push_back(std::move(line));
  StorageHelper::WriteToData(lines, data.expressions);
  DropIds(data.expressions);
}

// ---- Pages that others call

Callable::Callable(std::string callableName, std::string callableGuid, std::shared_ptr<ParameterType> type,
                   SegmentList pageSegments, std::vector<Argument> callableArguments)
    : Function(std::move(pageSegments)),
      name(std::move(callableName)),
      guid(std::move(callableGuid)),
      returnType(std::move(type)),
      arguments(std::move(callableArguments)) {}

void Callable::AssignIndices() {
  Function::AssignIndices();
  UpdateReturnTokens();
}

void Callable::UpdateReturnTokens() {
  ForEach<ReturnToken>(GetAllTokens(), [&](ReturnToken& token) { token.type = RuleTypeOf(returnType); });
}

void Callable::ReadFrom(const FunctionData& data, RuntimeLibrary& library) {
  Function::ReadFrom(data, library);
  name = data.name;
  guid = data.guid;
  const auto& types = library.parameterTypePrototypes;
  auto found = std::ranges::find_if(types, [&](const auto& type) { return type->guid == data.returnType; });
  returnType = found == types.end() ? nullptr : *found;
  _unknownReturnType = data.returnType;
}

void Callable::WriteTo(FunctionData& data) const {
  Function::WriteTo(data);
  data.name = name;
  data.guid = guid;
  data.returnType = returnType ? returnType->guid : _unknownReturnType;
}

// ---- References to line results

void ExpressionUtils::ChangeExpressionsOrder(const std::function<std::vector<LineSegment*>()>& getResultLines,
                                             const std::function<std::vector<IExpression*>()>& getLines,
                                             const std::function<void()>& operation) {
  // Keeps what the operation deletes, so that nothing new can take its address.
  struct Reference {
    std::shared_ptr<Token> token;
    SegmentPtr line;
  };
  std::unordered_map<const Token*, Reference> references;
  const auto oldResults = getResultLines();
  for (IExpression* line : getLines())
    for (const auto& token : line->GetTokens()) {
      auto* result = dynamic_cast<GetActionResultToken*>(token.get());
      if (result && size_t(result->actionIndex) < oldResults.size())
        references[result] = {token, oldResults[size_t(result->actionIndex)]->shared_from_this()};
    }

  operation();

  const auto results = getResultLines();
  for (IExpression* line : getLines()) {
    const Tokens& tokens = line->GetTokens();
    for (size_t i = 0; i < tokens.size(); ++i) {
      auto* result = dynamic_cast<GetActionResultToken*>(tokens[i].get());
      if (!result) continue;
      auto known = references.find(result);
      auto place =
          known == references.end() ? results.end() : std::ranges::find(results, known->second.line.get());
      if (place == results.end()) {
        line->Slice(int(i));
        break;
      }
      result->actionIndex = int(place - results.begin());
    }
  }
}

void SegmentUtils::ReassignClonedResults(const Segment& copy, const std::vector<int>& sourceResults,
                                         int copyBaseIndex) {
  if (sourceResults.empty()) return;
  for (const Expression& line : copy.Serialize())
    ForEach<GetActionResultToken>(line.tokens, [&](GetActionResultToken& token) {
      if (std::ranges::find(sourceResults, token.actionIndex) != sourceResults.end())
        token.actionIndex += copyBaseIndex - sourceResults.front();
    });
}

}  // namespace Kelbo
