#include "RuleSystem/RuleTypeRegistry.h"

#include <algorithm>

#include "Engine/Core/Log.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/VariableTokens.h"

namespace Kelbo {

const RuleType* VariableTypeCollection::GetType(std::string_view name) const {
  for (auto scope = _scopes.rbegin(); scope != _scopes.rend(); ++scope)
    if (const RuleType* type = scope->Find(name)) return type;
  return nullptr;
}

std::vector<std::string> VariableTypeCollection::Names() const {
  std::vector<std::string> names;
  for (auto scope = _scopes.rbegin(); scope != _scopes.rend(); ++scope)
    for (const auto& [name, type] : *scope)
      if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
  return names;
}

void RuleTypeRegistry::ScanTypes(const SegmentList& segments) {
  _variables.Clear();
  _resultTypes.clear();
  _resultIndices.clear();
  _allResultIndices.clear();
  for (const SegmentPtr& segment : segments.list)
    for (const LineSegment* line : segment->GetResults()) _allResultIndices.push_back(line->index);
  ScanList(segments);
}

// Scopes stay open where the scan ends early: they are what that segment can see.
bool RuleTypeRegistry::ScanList(const SegmentList& segments) {
  for (const SegmentPtr& segment : segments.list) {
    if (!IsSegmentValid(*segment)) return false;
    if (const Expression* condition = segment->Condition()) UpdateTokens(condition->tokens);
    if (const auto* line = dynamic_cast<const LineSegment*>(segment.get())) ScanLine(*line);
    for (const SegmentList* block : segment->Blocks()) {
      _variables.PushEnvironment();
      if (!ScanList(*block)) return false;
      _variables.PopEnvironment();
    }
  }
  return true;
}

void RuleTypeRegistry::ScanLine(const LineSegment& line) {
  const Tokens& tokens = line.expression.tokens;
  UpdateTokens(tokens);
  if (tokens.size() > 2 && dynamic_cast<const SetVariableActionDefinition*>(&tokens[0]->Definition())) {
    const RuleValue* name = tokens[1]->Constant();
    if (name && !name->IsAbsent() && name->GetValueType() == Engine::Class::Of<Identifier>())
      _variables.AddVariable(name->GetRecord<Identifier>().identifier,
                             _ruleProcessor.GetExpressionType(Tokens(tokens.begin() + 2, tokens.end())));
  }
  _resultTypes.push_back(_ruleProcessor.GetExpressionType(tokens));
  _resultIndices.push_back(line.index);
}

RuleType RuleTypeRegistry::GetResultType(int index) const {
  if (size_t(index) < _resultTypes.size()) return _resultTypes[size_t(index)];
  Engine::Log::Warning("Result type index out of range: " + std::to_string(index));
  return RuleType::Void;
}

void RuleTypeRegistry::UpdateTokens(const Tokens& tokens) {
  for (const auto& token : tokens) {
    if (auto* result = dynamic_cast<GetActionResultToken*>(token.get())) {
      const int index = result->actionIndex;
      const bool isKnown = size_t(index) < _allResultIndices.size();
      result->displayIndex = 1 + (isKnown ? _allResultIndices[size_t(index)] : 0);
      // Lines can be moved above those that they use: these have no value yet.
      const bool comesLater = isKnown && size_t(index) >= _resultTypes.size();
      result->type = comesLater ? RuleType::Void : GetResultType(index);
      if (result->type == RuleType::Error)
        Engine::Log::Error("Error Evaluating Action Type: expression: " + std::to_string(index));
    } else if (auto* variable = dynamic_cast<GetVariableToken*>(token.get())) {
      const RuleType* type = GetVariableType(variable->ValueString());
      variable->type = type ? *type : RuleType::Error;
    }
  }
}

void PartialRuleTypeRegistry::ScanTypes(const SegmentList& segments, const Segment* stopAtSegment) {
  _stopAtSegment = stopAtSegment;
  RuleTypeRegistry::ScanTypes(segments);
}

}  // namespace Kelbo
