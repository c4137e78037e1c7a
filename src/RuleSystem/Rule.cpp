#include "RuleSystem/Rule.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/RuleTypeRegistry.h"
#include "Runtime/ParameterKinds.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {
namespace {

std::shared_ptr<Function> ReadPage(const FunctionData& data, RuntimeLibrary& library) {
  auto page = data.guid.empty() ? std::make_shared<Function>() : std::make_shared<Callable>();
  page->ReadFrom(data, library);
  return page;
}

// Pages of older games are called by their places, so that all who open one call them alike.
void AddIds(std::vector<FunctionData>& pages) {
  for (size_t i = 0; i < pages.size(); ++i)
    if (pages[i].id.empty()) pages[i].id = "#" + std::to_string(i);
}

}  // namespace

void Rule::Describe(Engine::Fields<Rule>& f) {
  f.Base<Property>()
      .CopyOnly("statementIndex", &Rule::statementIndex)
      .CopyOnly("instructionIndexes", &Rule::instructionIndexes)
      .CopyOnly("ruleProcessor", &Rule::ruleProcessor)
      .CopyOnly("statementCompatibilityProcessor", &Rule::statementCompatibilityProcessor)
      .CopyOnly("runtimeLibrary", &Rule::runtimeLibrary)
      .CopyOnly("defaultCallableReturnType", &Rule::defaultCallableReturnType)
      .CopyOnly("returnTokenDefinition", &Rule::returnTokenDefinition)
      .CopyOnly("numberTokenDefinition", &Rule::numberTokenDefinition)
      .CopyOnly("defaultCallableName", &Rule::defaultCallableName)
      .CopyOnly("category", &Rule::category);
}

Rule::Rule() {
  guid = "407fe84f-1678-4749-b0ae-6161f5e42731";
  handlerName = "Rule";
  // Where a run goes on; nothing for makers to set.
  statementIndex = AddParameter<NumberParameterType>("statementIndex", "Page", [](auto& type) {
    type.isPerInstance = true;
    type.SetHidden(true);
    type.maxValue = float(1 << 24);
  });
  instructionIndexes = AddParameter<NumberListParameterType>("instructionIndexes", "Places", [](auto& type) {
    type.isPerInstance = true;
    type.SetHidden(true);
  });
}

// ---- Pages

Callables Rule::GetCallables() const {
  Callables callables;
  for (const auto& page : _functions)
    if (auto callable = std::dynamic_pointer_cast<Callable>(page)) callables.push_back(std::move(callable));
  return callables;
}

std::string Rule::PageName(int index) const {
  const auto page = size_t(index) < _functions.size() ? _functions[size_t(index)] : nullptr;
  const auto callable = std::dynamic_pointer_cast<Callable>(page);
  return callable ? callable->name : "Page " + std::to_string(index + 1);
}

void Rule::AddFunction(std::shared_ptr<Function> page) {
  if (page->id.empty()) page->id = Engine::NewGuid();
  _functions.push_back(std::move(page));
}

void Rule::AddCallable() {
  Tokens line{std::static_pointer_cast<Token>(returnTokenDefinition->CreateToken()),
              numberTokenDefinition->CreateTokenWithValue(0)};
  SegmentList segments({std::make_shared<LineSegment>(std::move(line))});
  AddFunction(std::make_shared<Callable>(defaultCallableName, Engine::NewGuid(), defaultCallableReturnType,
                                         std::move(segments)));
}

void Rule::RemovePage(int index) {
  if (size_t(index) < _functions.size()) _functions.erase(_functions.begin() + index);
}

void Rule::DuplicatePage(int index) { AddFunction(_functions.at(size_t(index))->Clone(*runtimeLibrary)); }

void Rule::ReorderPage(int currentIndex, int moveToIndex) {
  auto page = _functions.at(size_t(currentIndex));
  RemovePage(currentIndex);
  _functions.insert(_functions.begin() + moveToIndex, std::move(page));
}

Tokens Rule::GetAllTokens() const {
  Tokens all;
  for (const auto& page : _functions) {
    Tokens tokens = page->GetAllTokens();
    all.insert(all.end(), tokens.begin(), tokens.end());
  }
  return all;
}

void Rule::UpdateReferencedTypes() {
  RuleTypeRegistry registry(*ruleProcessor);
  const Callables callables = GetCallables();
  for (const auto& page : _functions) {
    page->AssignIndices();
    page->UpdateCallTokens(callables);
    registry.ScanTypes(page->segments);
  }
}

bool Rule::IsInternalParameter(const ParameterType& type) const {
  return &type == statementIndex.get() || &type == instructionIndexes.get();
}

std::vector<std::shared_ptr<ParameterType>> Rule::PublicParameterTypes() const {
  std::vector<std::shared_ptr<ParameterType>> types;
  for (const auto& type : _parameterTypes)
    if (!IsInternalParameter(*type)) types.push_back(type);
  return types;
}

bool Rule::HasPublicParameterType(std::string_view typeGuid) const {
  for (const auto& type : PublicParameterTypes())
    if (type->guid == typeGuid) return true;
  return false;
}

std::shared_ptr<Rule> Rule::Clone() const {
  auto copy = Engine::App::Current().assets.Clone(*this);
  copy->guid = Engine::NewGuid();
  for (const auto& page : _functions) {
    FunctionData data;
    page->WriteTo(data);
    copy->AddFunction(ReadPage(data, *runtimeLibrary));
  }
  copy->_unknownParameterTypes = _unknownParameterTypes;
  copy->UpdateReferencedTypes();
  return copy;
}

// ---- Stored form

void Rule::Initialize(const RuleData& data) {
  guid = data.guid;
  handlerName = data.name;
  category = data.category;
}

void Rule::ReadFrom(const RuleData& data, RuntimeLibrary& library) {
  _statementsData = data.statements;
  _functions.clear();
  std::vector<FunctionData> pages = data.functions;
  if (pages.empty())
    for (const StatementData& statement : data.statements)
      pages.push_back(statementCompatibilityProcessor->ConvertStatementDataToFunctionData(statement));
  AddIds(pages);
  for (const FunctionData& page : pages) AddFunction(ReadPage(page, library));

  _unknownParameterTypes.clear();
  std::erase_if(_parameterTypes, [this](const auto& type) { return !IsInternalParameter(*type); });
  for (size_t i = 0; i < data.parameterTypes.size(); ++i) {
    const std::string& typeGuid = data.parameterTypes[i];
    auto type =
        std::dynamic_pointer_cast<ParameterType>(library.GetRuntimeWithoutException<RuntimeBase>(typeGuid));
    if (!type) {
      Engine::Log::Warning("Custom parameter type not found: " + typeGuid);
      _unknownParameterTypes.emplace_back(i, typeGuid);
    } else if (!HasParameterType(*type)) {
      PushParameterType(std::move(type));
    }
  }
  UpdateReferencedTypes();
}

void Rule::WriteTo(RuleData& data) const {
  data.guid = guid;
  data.name = handlerName;
  data.category = category;
  StorageHelper::WriteToData(_functions, data.functions);
  // Without pages they would come back as pages.
  if (!_statementsData.empty() && !_functions.empty()) data.statements = _statementsData;
  data.parameterTypes.clear();
  for (const auto& type : _parameterTypes) data.parameterTypes.push_back(type->guid);
  StorageHelper::Restore(data.parameterTypes, _unknownParameterTypes);
}

std::shared_ptr<const RuleInstructions> Rule::GetInstructions() const {
  return ruleProcessor ? ruleProcessor->GetInstructions(*this) : nullptr;
}

}  // namespace Kelbo
