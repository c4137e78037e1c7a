/*
 * Adds the "print" word, which writes the value of its line to the rule log and the engine log,
 * and sets up the channels for messages and errors. When a rule runs, Evaluate reads the value on
 * top of the stack, turns it into text with PlainText and logs it with a note of where it came
 * from. The definition works only once registration has given it its log and channel.
 */
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Vocabulary/PlainText.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

// Shows the value of its line, which stays what it is.
class PrintToChannelTokenDefinition final : public TokenDefinition {
 public:
  // Filled in by the setup in RegisterPrintTokens. Evaluate uses it without a null test, so it
  // must be set before a rule runs.
  std::shared_ptr<RuleSystemLog> log;
  std::shared_ptr<LogChannelData> channel;

  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 1; }
  bool Acts() const override { return true; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PrefixOperatorParselet>());
  }
  // Passes on the type of the operand, which matches Evaluate leaving that value on the stack.
  RuleType EvaluateType(const IToken&, std::span<const RuleType> input) const override {
    return input.size() == 1 ? input[0] : RuleType::Error;
  }
  // Only at the start of a line.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override {
    // The cast to a reference throws if the factory is of another type, so this definition can
    // only be offered by a TokenFactory.
    if (!dynamic_cast<TokenFactory&>(factory).currentExpression.empty()) return {};
    return {CreateToken()};
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    // Top reads the value without popping it; removing it would leave the line without the result
    // that EvaluateType promises.
    const std::string text = PlainText(context.Top());
    // Names the source as the entity's title and the rule's handler, in the form "Lamp > touched".
    const std::string details =
        context.GetInstance().GetEntity().Title() + " > " + context.GetInstanceRule().GetRule().handlerName;
    log->LogItem(std::make_shared<PrintData>(text, details, token.Icon(), channel));
    Engine::Log::Info(text);
  }
};

}  // namespace

void RegisterPrintTokens(Vocabulary& words) {
  words.Category("Messages");
  const auto log = words.assets.Get<RuleSystemLog>();
  const auto declareChannel = [&](std::string_view guid, std::string_view name, Engine::Color color) {
    // The inner lambda refers to the parameters of declareChannel, so Declare has to run it before
    // returning. The name serves both as the asset's name and as the displayed one.
    return words.assets.Declare<LogChannelData>(name, [&](LogChannelData& channel) {
      channel.guid = guid;
      channel.displayName = name;
      channel.color = color;
    });
  };
  // Set on the shared log itself, so errors have a channel even if no rule uses "print".
  log->errorChannel = declareChannel("bf92e581-5a2c-43e2-a957-a2c2e220d712", "Errors", Engine::Color::Red);
  words.Add<PrintToChannelTokenDefinition>(
      {"d9728c8c-1f97-496c-b6df-0bf7a10b5006", "PrintToChannelTokenDefinition", "print"}, [&](auto& entry) {
        entry.log = log;
        entry.channel =
            declareChannel("d2ba2ab3-1d03-468f-a0c7-bb0ca0de7d1c", "Messages", Engine::Color::White);
      });
}

}  // namespace Kelbo
