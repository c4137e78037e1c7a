#include "Storage/RuleData.h"

#include <unordered_map>

#include "Engine/Core/Json.h"
#include "Foundation/RuntimeBase.h"

namespace Kelbo {

void TokenData::Describe(Engine::Fields<TokenData>& f) {
  f.Base<VersionedData>().Field("guid", &TokenData::guid).Field("value", &TokenData::value);
}

void ExpressionData::Describe(Engine::Fields<ExpressionData>& f) {
  f.Base<VersionedData>().Field("tokens", &ExpressionData::tokens).Field("id", &ExpressionData::id);
}

// The same words may stand there several times.
static std::vector<std::string> FindIds(const std::vector<ExpressionData>& lines) {
  std::vector<std::string> ids;
  std::unordered_map<std::string, int> counts;
  for (const ExpressionData& line : lines) {
    std::string words = "line";
    for (const TokenData& word : line.tokens) try {
        words += word.guid;
        words += Engine::Json::Write(word.value);
      } catch (const Engine::FormatError&) {
        // A number may be infinite.
      }
    ids.push_back(RuntimeBase::DeriveGuid(words, std::to_string(counts[words]++)));
  }
  return ids;
}

void AddIds(std::vector<ExpressionData>& lines) {
  const auto ids = FindIds(lines);
  for (size_t i = 0; i < lines.size(); ++i)
    if (lines[i].id.empty()) lines[i].id = ids[i];
}

void DropIds(std::vector<ExpressionData>& lines) {
  const auto ids = FindIds(lines);
  for (size_t i = 0; i < lines.size(); ++i)
    if (lines[i].id == ids[i]) lines[i].id.clear();
}

void StatementData::Describe(Engine::Fields<StatementData>& f) {
  f.Base<VersionedData>().Field("when", &StatementData::when).Field("actions", &StatementData::actions);
}

void FunctionData::Describe(Engine::Fields<FunctionData>& f) {
  f.Base<VersionedData>()
      .Field("id", &FunctionData::id)
      .Field("guid", &FunctionData::guid)
      .Field("name", &FunctionData::name)
      .Field("returnType", &FunctionData::returnType)
      .Field("expressions", &FunctionData::expressions);
}

void RuleData::Describe(Engine::Fields<RuleData>& f) {
  f.Base<VersionedData>()
      .Field("name", &RuleData::name)
      .Field("guid", &RuleData::guid)
      .Field("category", &RuleData::category)
      .Field("parameterTypes", &RuleData::parameterTypes)
      .Field("statements", &RuleData::statements)
      .Field("functions", &RuleData::functions);
}

void RuleDataOld::Describe(Engine::Fields<RuleDataOld>& f) {
  f.Base<VersionedData>().Field("guid", &RuleDataOld::guid).Field("data", &RuleDataOld::data);
}

}  // namespace Kelbo
