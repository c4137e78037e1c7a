#include "RuleSystem/Entry.h"

#include "Engine/Core/Fields.h"
#include "Engine/Scene/Template.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/RuleTokens.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"

namespace Kelbo {
namespace EntryTypes {

const std::string& TextOf(const RuleValue& value) {
  static const std::string none;
  return value.IsAbsent() ? none : value.GetRecord<std::string>();
}

void ThrowAbsent(const std::type_info& type) { Engine::ThrowMissing(type); }

}  // namespace EntryTypes

RuleType StaticTypeTokenDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  for (const Signature& signature : _signatures)
    if (signature.Matches(input)) return signature.result;
  return RuleType::Error;
}

// ---- Functions and actions

void FunctionTokenDefinition::Describe(Engine::Fields<FunctionTokenDefinition>& f) {
  f.Base<TokenDefinition>();
}

void FunctionTokenDefinition::SetCall(RuleCall call, Signature signature) {
  _call = std::move(call);
  if (signature.result == RuleType::Void) _precedence = Precedence::Action;
  _signatures = {std::move(signature)};
}

FunctionTokenDefinition& FunctionTokenDefinition::OfEntity(size_t operand) {
  return Types([signature = _signatures.front(), operand](std::span<const RuleType> input) {
    if (!signature.Matches(input)) return RuleType::Error;
    const auto entity = input[operand].GetEntity();
    if (!entity) return signature.result;
    return signature.result == RuleType::Make<Instance>() ? RuleType::InstanceType(entity)
                                                          : RuleType::ListInstanceType(entity);
  });
}

bool FunctionTokenDefinition::TakesProperty() const {
  return _signatures.front().parameters.back() == RuleType::Make<Property>();
}

void FunctionTokenDefinition::RegisterWithParser(Parser& parser) const {
  if (_isPrefix)
    parser.RegisterOperator(*this, std::make_unique<PrefixOperatorParselet>());
  else if (ArgumentCount() == 1)
    parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
  else if (ArgumentCount() == 2)
    parser.RegisterOperator(*this, std::make_unique<BinaryOperatorParselet>());
  else
    parser.RegisterOperator(*this, std::make_unique<GenericParselet>(ArgumentCount()));
}

RuleType FunctionTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType> input) const {
  return _typeRule ? _typeRule(input) : StaticTypeTokenDefinition::EvaluateType(token, input);
}

std::vector<TokenPtr> FunctionTokenDefinition::CreatePossibleTokens(ITokenFactory& factory) const {
  return _offer ? _offer(*this, factory) : StaticTypeTokenDefinition::CreatePossibleTokens(factory);
}

void FunctionTokenDefinition::Compile(CodeWriter& code, const Token&) const {
  _canWait ? code.Evaluate() : code.Call(_call, _fast);
}

void FunctionTokenDefinition::Evaluate(EvaluationContext& context, const Token&) const {
  RuleValue values[6], result;
  const RuleValue* operands[6];
  for (int i = ArgumentCount(); i-- > 0;) operands[i] = &(values[i] = context.Pop<RuleValue>());
  _call.code(_call.data.get(), context, operands, result);
  // Who waits is asked again, with the operands that still stand there.
  const bool mustWait = context.flowControlCommand == FlowControlCommand::YieldStatement ||
                        context.flowControlCommand == FlowControlCommand::YieldRule;
  if (HasResult() && !mustWait) context.Push(result);
}

// ---- Operators

void OperatorTokenDefinition::Describe(Engine::Fields<OperatorTokenDefinition>& f) {
  f.Base<TokenDefinition>();
}

void OperatorTokenDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<BinaryOperatorParselet>());
}

// A slash would read as part of a path; the division sign is a character of its own.
TokenPtr OperatorTokenDefinition::CreateToken() const {
  std::string text = displayName;
  for (size_t at = text.find('/'); at != std::string::npos; at = text.find('/', at))
    text.replace(at, 1, "\u2215");
  return std::make_shared<SimpleToken>(*this, text);
}

OperatorTokenDefinition::Kind OperatorTokenDefinition::KindOf(const RuleValue& value) {
  switch (value.Tag()) {
    case RuleValueType::Number:
      return Number;
    case RuleValueType::Vector2:
      return Vector2;
    case RuleValueType::Vector3:
      return Vector3;
    case RuleValueType::Boolean:
      return Boolean;
    default:
      // An absent value joins texts as an empty one.
      return value.IsAbsent() || value.GetValueType() == Engine::Class::Of<std::string>() ? Text : Other;
  }
}

OperatorTokenDefinition::Kind OperatorTokenDefinition::KindOf(const RuleType& type) {
  if (type == RuleType::Number) return Number;
  if (type == RuleType::Make<Engine::Vector2>()) return Vector2;
  if (type == RuleType::Make<Engine::Vector3>()) return Vector3;
  if (type == RuleType::Bool) return Boolean;
  if (type == RuleType::String) return Text;
  throw Engine::ArgumentError("Operators do not take a " + type.Name() + ".");
}

void OperatorTokenDefinition::AddOverload(RuleCall call, Signature signature) {
  _overloads[KindOf(signature.parameters.at(0))][KindOf(signature.parameters.at(1))] = std::move(call);
  _signatures.push_back(std::move(signature));
}

// Each time anew: the kinds of both values are at hand, so it costs no more than
// remembering the choice.
void OperatorTokenDefinition::Apply(const void* entry, EvaluationContext& context,
                                    const RuleValue* const* operands, RuleValue& result) {
  const auto& self = *static_cast<const OperatorTokenDefinition*>(entry);
  const RuleCall& overload = self._overloads[KindOf(*operands[0])][KindOf(*operands[1])];
  if (!overload.code) throw Engine::ArgumentError("\"" + self.displayName + "\" does not take these values.");
  overload.code(overload.data.get(), context, operands, result);
}

void OperatorTokenDefinition::Compile(CodeWriter& code, const Token&) const {
  code.Call({&Apply, std::shared_ptr<const void>(std::shared_ptr<void>(), this)}, _fast);
}

// ---- Others

void LiteralTokenDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<LiteralParselet>());
}

}  // namespace Kelbo
