#pragma once

#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/Function.h"
#include "Runtime/Property.h"
#include "Storage/RuleData.h"

namespace Kelbo {

class InstanceRule;
class NumberListParameterType;
class NumberParameterType;
class NumberTokenDefinition;
class ReturnTokenDefinition;
class RuleProcessor;
class RuntimeLibrary;
class StatementCompatibilityProcessor;
struct RuleInstructions;

// The property that scripts an entity: a list of pages. All instances share it;
// each has an `InstanceRule`.
class Rule final : public Property {
 public:
  static void Describe(Engine::Fields<Rule>& f);
  // With the two parameters that every rule has.
  Rule();

  // ---- The same for all rules; copies of the prototype take them over
  Engine::Ref<RuleProcessor> ruleProcessor;  // whose log may hold rules
  std::shared_ptr<StatementCompatibilityProcessor> statementCompatibilityProcessor;
  Engine::Ref<RuntimeLibrary> runtimeLibrary;  // which owns the rules
  // Where an instance stands: the page to run next, and where to go on in each.
  std::shared_ptr<NumberParameterType> statementIndex;
  std::shared_ptr<NumberListParameterType> instructionIndexes;
  std::shared_ptr<ParameterType> defaultCallableReturnType;
  std::shared_ptr<ReturnTokenDefinition> returnTokenDefinition;
  std::shared_ptr<NumberTokenDefinition> numberTokenDefinition;
  std::string defaultCallableName;

  std::string category;

  // ---- Pages
  const std::vector<std::shared_ptr<Function>>& Functions() const { return _functions; }
  Callables GetCallables() const;
  // As players read it.
  std::string PageName(int index) const;
  void AddFunction() { AddFunction(std::make_shared<Function>()); }
  void AddFunction(std::shared_ptr<Function> page);
  // It returns the number 0.
  void AddCallable();
  void RemovePage(int index);
  // Appends a plain page with the same lines.
  void DuplicatePage(int index);
  void ReorderPage(int currentIndex, int moveToIndex);
  Tokens GetAllTokens() const;
  void UpdateReferencedTypes() override;

  // Those that players do not see.
  bool IsInternalParameter(const ParameterType& type) const;
  std::vector<std::shared_ptr<ParameterType>> PublicParameterTypes() const;
  bool HasPublicParameterType(std::string_view guid) const;
  // A copy with a GUID and pages of its own.
  std::shared_ptr<Rule> Clone() const;

  // ---- Stored form, in two phases
  void Initialize(const RuleData& data);
  void ReadFrom(const RuleData& data, RuntimeLibrary& library);
  void WriteTo(RuleData& data) const;

  // ---- As a property
  // Null where the rule did not compile.
  std::shared_ptr<const RuleInstructions> GetInstructions() const;
  void Apply(Instance& instance, const PropertyState& state) override;
  InstanceProperty* GetInstanceProperty(const Instance& instance) const override;
  // Nothing happens where the instance does not have it.
  void UpdateInstance(const Instance& instance, const PropertyState& state) override;
  void UpdateProperty(InstanceProperty& component, const PropertyState& state) override;
  // What its words remember.
  size_t HiddenValueCount() const override;
  Engine::Class GetInstanceType() const override;

 private:
  std::vector<std::shared_ptr<Function>> _functions;
  std::vector<StatementData> _statementsData;  // the old format as it was read, written back unchanged
  std::vector<std::pair<size_t, std::string>> _unknownParameterTypes;  // so are these
};

}  // namespace Kelbo
