#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "RuleSystem/Segment.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

class Function;
class Parser;
class Rule;
class RuleSystemLog;
class SemicolonTokenDefinition;

// Compiles all rules when a game starts, and types lines for the editor.
class RuleProcessor final : public Engine::Asset, public IRuleProcessor {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<RuleProcessor>& f);
  RuleProcessor();
  ~RuleProcessor() override;

  std::shared_ptr<RuleSystemLog> log;

  // Makes the parsers.
  void Initialize(RuntimeLibrary& library) override;
  // Compiles every rule anew. One with an error is logged and has no instructions.
  void ProcessRules(RuntimeLibrary& library);
  // After a run, which may have begun again several times: what its rules kept are no values of the game.
  void Clear(RuntimeLibrary& library);
  // Throws ParsingException.
  RuleInstructions ProcessRule(const Rule& rule);
  // Null where the rule did not compile.
  std::shared_ptr<const RuleInstructions> GetInstructions(const Rule& rule) const;

  // `RuleType::Error` for what does not parse.
  RuleType GetExpressionType(const Tokens& tokens) const;

 private:
  void RegisterStates(const RuleInstructions& instructions, RuntimeLibrary& library);
  StatementInstructionList ProcessFunction(const Rule& rule, Function& page, int index);

  std::unique_ptr<Parser> _parser;         // for types
  std::unique_ptr<Parser> _compileParser;  // closes each line
  InstructionPosition _position;           // of what is being compiled
  Engine::OrderedMap<std::string, std::shared_ptr<RuleInstructions>> _instructions;  // by the rule's GUID
  std::vector<std::string> _statefulRuntimeGuids;
};

}  // namespace Kelbo
