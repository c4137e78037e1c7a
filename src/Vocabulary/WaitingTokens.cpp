#include <limits>

#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/RuleTokens.h"
#include "Runtime/Instance.h"
#include "Runtime/ParameterKinds.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/PlainText.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

class StatefulToken final : public Token, public IStatefulToken {
 public:
  StatefulToken(const TokenDefinition& definition, std::shared_ptr<ParameterType> type)
      : Token(definition), _type(std::move(type)) {
    _type->guid = Engine::NewGuid();
    _type->displayName = definition.displayName;
  }
  std::string Name() const override { return Definition().displayName; }
  std::string ValueString() const override { return Name(); }
  std::shared_ptr<ParameterType> StateType() const override { return _type; }
  const std::string& StateGuid() const override { return _type->guid; }
  std::shared_ptr<IParameter> GetParameter() const override { return _type->CreateValue(); }

 private:
  std::shared_ptr<ParameterType> _type;
};

// What this token remembers of the running instance.
template <class T>
class State {
 public:
  State(const EvaluationContext& context, const Token& token)
      : _rule(context.GetInstanceRule()), _guid(static_cast<const StatefulToken&>(token).StateGuid()) {}
  const T& Get() const { return _rule.GetParameters().At(_guid)->template Get<T>(); }
  void Set(const T& value) { _rule.SetParameter(_guid, RuleValue::Create(value)); }

 private:
  InstanceRule& _rule;
  const std::string& _guid;
};

// Written after its operand.
class PostfixTokenDefinition : public TokenDefinition {
 public:
  int GetPrecedence() const override { return int(Precedence::Action); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
  }
};

// ---- Words that remember the last evaluation

// True where the condition has just become true.
class OnceifyTokenDefinition final : public PostfixTokenDefinition {
 public:
  RuleType EvaluateType(const IToken&, std::span<const RuleType> input) const override {
    const bool fits = input.size() == 1 && RuleType::AreEquivalent(input[0], RuleType::Bool);
    return fits ? RuleType::Bool : RuleType::Error;
  }
  TokenPtr CreateToken() const override {
    return std::make_shared<StatefulToken>(*this, std::make_shared<BoolParameterType>());
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    const bool condition = context.Pop<bool>();
    State<bool> state(context, token);
    const bool previous = state.Get();
    if (condition != previous) state.Set(condition);
    context.Push(condition && !previous);
  }
};

// The names that players read tell neither things of one kind apart, nor all colours.
std::string ComparedText(const RuleValue& value) {
  if (value.IsAbsent() || value.Tag() == RuleValueType::Number) return value.ToText();
  const Engine::Class type = value.GetValueType();
  if (type == Engine::Class::Of<ColorData>())
    return value.GetValue<std::shared_ptr<ColorData>>()->color.ToHtmlWithAlpha();
  return type == Engine::Class::Of<Instance>() ? value.ToText() : PlainText(value);
}

// Values are compared as they read, so any can follow any other.
class ValueChangedTokenDefinition final : public PostfixTokenDefinition {
 public:
  RuleType EvaluateType(const IToken&, std::span<const RuleType> input) const override {
    return input.size() == 1 ? RuleType::Bool : RuleType::Error;
  }
  TokenPtr CreateToken() const override {
    return std::make_shared<StatefulToken>(*this, std::make_shared<StringParameterType>());
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    // The mark tells an empty text from none.
    const std::string text = "=" + ComparedText(context.Pop<RuleValue>());
    State<std::string> state(context, token);
    const bool hasChanged = state.Get() != text;
    const bool isFirst = state.Get().empty();
    if (hasChanged) state.Set(text);
    context.Push(hasChanged && !isFirst);
  }
};

// ---- Waiting

class WaitForSecondsTokenDefinition final : public TokenDefinition {
 public:
  bool CanWait() const override { return true; }
  FlowControlCommand yieldType = FlowControlCommand::YieldStatement;

  int GetPrecedence() const override { return int(Precedence::Action); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PrefixOperatorParselet>());
  }
  RuleType EvaluateType(const IToken&, std::span<const RuleType> input) const override {
    // Nothing takes it as an operand.
    struct TimedWait {};
    const bool fits = input.size() == 1 && RuleType::AreEquivalent(input[0], RuleType::Number);
    return fits ? RuleType::Make<TimedWait>() : RuleType::Error;
  }
  TokenPtr CreateToken() const override {
    auto seconds = std::make_shared<NumberParameterType>();
    seconds->minValue = std::numeric_limits<float>::lowest();
    seconds->maxValue = std::numeric_limits<float>::max();
    return std::make_shared<StatefulToken>(*this, std::move(seconds));
  }
  bool HasResult() const override { return false; }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    const Number duration = context.Pop<Number>();
    State<Number> remaining(context, token);
    const float seconds = remaining.Get() > 0 ? remaining.Get() : duration;
    remaining.Set(seconds - Engine::App::Current().clock.DeltaTime());
    if (remaining.Get() > 0) context.flowControlCommand = yieldType;
  }
};

class WaitUntilNextFrameTokenDefinition final : public LiteralTokenDefinition {
 public:
  bool CanWait() const override { return true; }
  FlowControlCommand yieldType = FlowControlCommand::YieldStatement;

  RuleType Type() const override { return RuleType::Yield; }
  bool HasResult() const override { return false; }
  void Evaluate(EvaluationContext& context, const Token&) const override {
    if (!context.IsResumed()) context.flowControlCommand = yieldType;
  }
};

}  // namespace

void RegisterWaitingTokens(Vocabulary& words) {
  const auto holdRule = [](auto& entry) { entry.yieldType = FlowControlCommand::YieldRule; };
  words.Category("Waiting");
  words.Add<WaitForSecondsTokenDefinition>(
      {"c38c63b7-b470-4de5-b9a9-b6748f8c1cad", "WaitForSecondsTokenDefinition", "wait"});
  words.Add<WaitUntilNextFrameTokenDefinition>(
      {"0ec31834-b0c6-4ad1-abca-235f29740c68", "WaitUntilNextFrameTokenDefinition", "wait a frame"});
  // These keep the other pages waiting, too.
  words.Add<WaitForSecondsTokenDefinition>(
      {"755e3a15-21c5-4bf4-aa86-383f9f8729cb", "WaitForSecondsTokenDefinition.Rule", "hold all pages"},
      holdRule);
  words.Add<WaitUntilNextFrameTokenDefinition>(
      {"0cf1bb66-f12e-4db7-b098-dfc4630a3931", "WaitUntilNextFrameTokenDefinition.Rule",
       "hold all pages a frame"},
      holdRule);
  words.Add<OnceifyTokenDefinition>(
      {"a632bb77-0104-4e9e-b348-5116a85d841e", "OnceifyTokenDefinition", "once"});
  words.Add<ValueChangedTokenDefinition>(
      {"b8d89195-c24b-46bc-9cd8-6f9aadbbd1e3", "ValueChangedTokenDefinition", "changed"});
  words
      .Function({"83607dcf-12f1-4c4c-b583-ccc87ed8e8c9", "BreakTokenDefinition", "stop page"},
                [](EvaluationContext& context, bool stops) {
                  if (stops) context.flowControlCommand = FlowControlCommand::Break;
                })
      .Binds(Precedence::Postfix)
      .Waits();
  // Its result, which nothing takes as an operand, is that of the page.
  words
      .Function({"712db1b3-9c73-4885-8b63-5a2bb3ffe5c2", "BreakWithResultTokenDefinition", "stop page with"},
                [](EvaluationContext& context, bool stops, bool result) {
                  if (stops) context.flowControlCommand = FlowControlCommand::Break;
                  return result;
                })
      .AlsoActs()
      .Types(Signature{{RuleType::Bool, RuleType::Bool}, RuleType::Make<FlowControlCommand>()})
      .Waits();
}

}  // namespace Kelbo
