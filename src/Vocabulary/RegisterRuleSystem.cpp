#include "Vocabulary/RegisterRuleSystem.h"

#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/RuleProcessor.h"
#include "Runtime/ParameterKinds.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

std::shared_ptr<FunctionParser> DeclareFunctionParser(Engine::AssetStore& assets) {
  auto ifToken = assets.Get<IfTokenDefinition>("IfTokenDefinition");
  auto whileToken = assets.Get<WhileTokenDefinition>("WhileTokenDefinition");
  auto ifBlock = assets.Declare<ConditionSegmentFactory>("If", [&](ConditionSegmentFactory& factory) {
    factory.displayName = "If";
    factory.ifToken = ifToken;
    factory.elseToken = ifToken->elseToken;
    factory.endToken = ifToken->endToken;
  });
  auto whileBlock = assets.Declare<WhileSegmentFactory>("While", [&](WhileSegmentFactory& factory) {
    factory.displayName = "While";
    factory.whileToken = whileToken;
    factory.endToken = whileToken->endToken;
  });
  auto line = assets.Declare<LineSegmentFactory>(
      "Line", [](LineSegmentFactory& factory) { factory.displayName = "Line"; });
  auto parser = assets.Get<FunctionParser>();
  parser->segmentFactories = {ifBlock, whileBlock, line};  // a line can be anything
  return parser;
}

std::shared_ptr<StatementCompatibilityProcessor> DeclareStatementProcessor(Engine::AssetStore& assets) {
  auto word = [&](const char* name) { return assets.Get<TokenDefinition>(name); };
  auto processor = assets.Get<StatementCompatibilityProcessor>();
  processor->words = {.boolean = word("BooleanTokenDefinition"),
                      .ifToken = word("IfTokenDefinition"),
                      .elseToken = word("ConsumableTokenDefinition.Else"),
                      .endToken = word("ConsumableTokenDefinition.End"),
                      .breakToken = word("BreakTokenDefinition"),
                      .andToken = word("AndTokenDefinition"),
                      .notToken = word("NotTokenDefinition"),
                      .getActionResult = word("GetActionResultTokenDefinition"),
                      .breakWithResult = word("BreakWithResultTokenDefinition")};
  return processor;
}

void DeclareEases(Engine::AssetStore& assets) {
  auto library = assets.Get<EasingLibrary>();
  auto declare = [&](const char* name, const char* title, const char* guid, Engine::Curve curve) {
    library->eases.push_back(assets.Declare<EasingData>(name, [&](EasingData& ease) {
      ease.title = title;
      ease.guid = guid;
      ease.curve = std::move(curve);
    }));
  };
  using Keys = std::vector<Engine::CurveKey>;
  declare("Linear", "Linear", "b2bdefbf-f76f-4a0d-8cba-d6b8c36d75c7", Engine::Curve::Linear(0, 0, 1, 1));
  declare("EaseInOut", "Smooth", "6c39292b-7bca-4752-b075-101860230efc",
          Engine::Curve::EaseInOut(0, 0, 1, 1));
  declare("EaseIn", "Speed up", "85719e33-48e8-4dc2-811b-d95cd65878ad",
          Engine::Curve(Keys{{0, 0, 0, 0}, {1, 1, 2, 2}}));
  declare("EaseOut", "Slow down", "736346fd-8cc3-4522-ba83-5adf2ec683e3",
          Engine::Curve(Keys{{0, 0, 2, 2}, {1, 1, 0, 0}}));
  declare("Overshoot", "Overshoot", "5fe7f160-8657-4c87-b020-a39f895ad51a",
          Engine::Curve(Keys{{0, 0, 3, 3}, {0.6f, 1.1f, 0, 0}, {1, 1, 0, 0}}));
  declare(
      "Bounce", "Bounce", "5498103c-9b2d-4e93-b897-3375f413a53b",
      Engine::Curve(Keys{{0, 0, 0, 0}, {0.45f, 1, 4.4f, -2.6f}, {0.8f, 1, 2.6f, -1.3f}, {1, 1, 1.3f, 0}}));
}

}  // namespace

void RegisterRuleSystem(Engine::AssetStore& assets) {
  RegisterVocabulary(assets);
  DeclareEases(assets);
  auto library = assets.Get<RuntimeLibrary>();
  auto processor = assets.Get<RuleProcessor>();
  processor->log = assets.Get<RuleSystemLog>();
  library->ruleProcessor = processor;
  library->functionParser = DeclareFunctionParser(assets);
  library->deprecatedToken = assets.Get<DeprecatedTokenDefinition>("DeprecatedTokenDefinition");
  library->colorLibrary = assets.Get<ColorLibrary>();
  library->rulePrototype = assets.Declare<Rule>("Rule", [&](Rule& rule) {
    rule.ruleProcessor = processor.get();
    rule.statementCompatibilityProcessor = DeclareStatementProcessor(assets);
    rule.runtimeLibrary = library.get();
    rule.defaultCallableReturnType = assets.Get<NumberParameterType>("Number");
    rule.returnTokenDefinition = assets.Get<ReturnTokenDefinition>("ReturnTokenDefinition");
    rule.numberTokenDefinition = assets.Get<NumberTokenDefinition>("NumberTokenDefinition");
    rule.defaultCallableName = "New function";
  });
}

}  // namespace Kelbo
