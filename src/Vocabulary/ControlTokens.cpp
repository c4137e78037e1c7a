#include "RuleSystem/ControlTokens.h"

#include "Vocabulary/Vocabulary.h"

namespace Kelbo {

void RegisterControlTokens(Vocabulary& words) {
  words.Category("Control");

  auto shared = [&]<class T>(T& entry) { return std::static_pointer_cast<T>(entry.shared_from_this()); };

  auto jump = shared(words.Add<JumpTokenDefinition>(
      {"31aac482-fd8d-4d8f-836b-db53acd5d7cb", "JumpTokenDefinition", "jump"}));
  auto jumpIfFalse = shared(words.Add<JumpIfFalseTokenDefinition>(
      {"d56c317f-ad33-43cb-8fef-8c7f062a659d", "JumpIfFalseTokenDefinition", "jump if false"}));
  auto blockStart = shared(words.Add<BlockTokenDefinition>(
      {"016dc4cd-8d6d-4297-8926-271a7a2312f9", "BlockTokenDefinition.Start", "block start"}));
  auto blockEnd = shared(words.Add<BlockTokenDefinition>(
      {"5eb581cc-c5e3-48bd-92b2-b811ab39056e", "BlockTokenDefinition.End", "block end"},
      [](BlockTokenDefinition& entry) { entry.isStart = false; }));
  auto elseToken = shared(words.Add<ConsumableTokenDefinition>(
      {"33aaa5b3-52cf-4fd5-954d-171a5f89abd2", "ConsumableTokenDefinition.Else", "else"}));
  auto endToken = shared(words.Add<ConsumableTokenDefinition>(
      {"b5ac3555-aa57-4989-8de3-3588d4010ee9", "ConsumableTokenDefinition.End", "end"}));
  auto link = [&](BlockStatementDefinition& entry) {
    entry.jump = jump;
    entry.jumpIfFalse = jumpIfFalse;
    entry.blockStart = blockStart;
    entry.blockEnd = blockEnd;
    entry.endToken = endToken;
  };
  words.Add<IfTokenDefinition>({"4537e700-ed2c-42ad-9a54-5aac4ea894c8", "IfTokenDefinition", "if"},
                               [&](IfTokenDefinition& entry) {
                                 link(entry);
                                 entry.elseToken = elseToken;
                               });
  words.Add<WhileTokenDefinition>({"97b71e33-6a0e-450a-8d33-2658f74f733a", "WhileTokenDefinition", "while"},
                                  link);
  words.Add<BreakLoopTokenDefinition>(
      {"07818efc-1e93-4fe8-9c49-42793eb1e69f", "BreakLoopTokenDefinition", "leave loop"});
  words.Add<CallTokenDefinition>({"28933a68-3558-4137-a20a-1eff149e8f2c", "CallTokenDefinition", "call"});
  words.Add<ReturnTokenDefinition>(
      {"ad749e35-997f-4304-a9d0-9a683f3e367e", "ReturnTokenDefinition", "return"});
  words.Add<ReturnVoidTokenDefinition>(
      {"7c84e223-f1a6-4890-b7c4-3c46d44139eb", "ReturnVoidTokenDefinition", "return nothing"});
  words.Add<GetActionResultTokenDefinition>(
      {"a83b5216-a0d7-4648-b764-af956c100673", "GetActionResultTokenDefinition", "line"});
  // Only functions of older games have any.
  words.Add<GetArgumentTokenDefinition>(
      {"b6dc6be1-ecd2-4196-91f7-4b619db40e84", "GetArgumentTokenDefinition", "argument"},
      [](auto& entry) { entry.SetHidden(true); });
  words.Add<SemicolonTokenDefinition>(
      {"b9e8d40e-31c4-41c4-93af-e28ee459a301", "SemicolonTokenDefinition", ";"},
      [](SemicolonTokenDefinition& entry) { entry.SetHidden(true); });
  words.Add<DeprecatedTokenDefinition>(
      {"81dbf5c4-310a-4ae3-bdf5-df6edf42d39e", "DeprecatedTokenDefinition", "no longer available"},
      [](auto& entry) { entry.SetHidden(true); });
}

}  // namespace Kelbo
