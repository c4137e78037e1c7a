#include "Storage/RuleData.h"

namespace Kelbo {

void TokenData::Describe(Engine::Fields<TokenData>& f) {
  f.Base<VersionedData>().Field("guid", &TokenData::guid).Field("value", &TokenData::value);
}

void ExpressionData::Describe(Engine::Fields<ExpressionData>& f) {
  f.Base<VersionedData>().Field("tokens", &ExpressionData::tokens);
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
