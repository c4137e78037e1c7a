#include "RuleSystem/RegisterRuleSystem.h"

#include "Entity/ColorLibrary.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/TokenDefinitions/ControlTokens.h"
#include "RuleSystem/TokenDefinitions/LiteralTokens.h"
#include "RuleSystem/TokenDefinitions/Vocabulary.h"
#include "Storage/ParameterKinds.h"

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

}  // namespace

void RegisterRuleSystem(Engine::AssetStore& assets) {
  RegisterVocabulary(assets);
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
