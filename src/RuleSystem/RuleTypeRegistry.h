#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "RuleSystem/Segment.h"

namespace Kelbo {

class GetVariableToken;
class RuleProcessor;

// The types of the variables that a line of a page can see, scope by scope.
class VariableTypeCollection {
 public:
  void AddVariable(const std::string& name, const RuleType& type) { _scopes.back()[name] = type; }
  // Of the nearest scope that has it; null if none does.
  const RuleType* GetType(std::string_view name) const;
  bool HasVariable(std::string_view name) const { return _scopes.back().Contains(name); }  // in this scope
  void PushEnvironment() { _scopes.emplace_back(); }
  void PopEnvironment() { _scopes.pop_back(); }
  void Clear() { _scopes.assign(1, {}); }
  // Inner scopes first, each name once.
  std::vector<std::string> Names() const;

 private:
  std::vector<Engine::OrderedMap<std::string, RuleType>> _scopes{1};
};

// Learns the types of a page's variables and line results, and tells them to the
// tokens that read these.
class RuleTypeRegistry {
 public:
  explicit RuleTypeRegistry(const RuleProcessor& ruleProcessor) : _ruleProcessor(ruleProcessor) {}
  virtual ~RuleTypeRegistry() = default;

  void ScanTypes(const SegmentList& segments);
  const RuleType* GetVariableType(std::string_view name) const { return _variables.GetType(name); }
  RuleType GetResultType(int index) const;
  std::vector<std::string> VariableNames() const { return _variables.Names(); }
  // For each line result, the index of its line.
  const std::vector<int>& ResultIndices() const { return _resultIndices; }

 protected:
  virtual bool IsSegmentValid(const Segment&) const { return true; }
  virtual void UpdateTokens(const Tokens& tokens);

 private:
  bool ScanList(const SegmentList& segments);
  void ScanLine(const LineSegment& line);

  const RuleProcessor& _ruleProcessor;
  VariableTypeCollection _variables;
  std::vector<RuleType> _resultTypes;
  std::vector<int> _resultIndices;
  std::vector<int> _allResultIndices;  // those of later lines, too
};

// Knows what a segment can see, and changes no token.
class PartialRuleTypeRegistry final : public RuleTypeRegistry {
 public:
  using RuleTypeRegistry::RuleTypeRegistry;
  void ScanTypes(const SegmentList& segments, const Segment* stopAtSegment);

 protected:
  bool IsSegmentValid(const Segment& segment) const override { return &segment != _stopAtSegment; }
  void UpdateTokens(const Tokens&) override {}

 private:
  const Segment* _stopAtSegment = nullptr;
};

}  // namespace Kelbo
