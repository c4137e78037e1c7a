#include "RuleSystem/RuleProcessor.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/Function.h"
#include "RuleSystem/ParsingErrorStrategies.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/VariableTokens.h"
#include "Runtime/IParameter.h"

namespace Kelbo {
namespace {

PostfixList ToRPN(RuleSystem::Expression& expression) {
  PostfixList list;
  expression.ConvertToRPN(list);
  return list;
}

// The instructions of one line or condition.
void Append(const PostfixList& line, int segmentIndex, InstructionList& code) {
  for (size_t i = 0; i < line.size(); ++i)
    code.push_back({{.tokenIndex = int(i), .expressionIndex = segmentIndex},
                    std::dynamic_pointer_cast<Token>(line[i].token),
                    line[i].length});
}

void Append(TokenPtr token, int segmentIndex, InstructionList& code) {
  Append(PostfixList{{std::move(token)}}, segmentIndex, code);
}

void Refuse(const TokenPtr& word) { ParsingErrorStrategyThrow().ProcessPostfixError(word, nullptr, {}); }

// What is left over would never run.
void ExpectEnd(Parser& parser) {
  if (!dynamic_cast<const EmptyToken*>(parser.LookAhead().get())) Refuse(parser.LookAhead());
}

// Which word to blame where one gets what it cannot take: that, or the first such operand, whichever was
// written later.
TokenPtr FindMisfit(const RuleSystem::SimpleExpression& part, std::span<const RuleType> operands,
                    const Tokens& line) {
  const auto placeOf = [&](const TokenPtr& word) { return std::ranges::find(line, word) - line.begin(); };
  std::vector<RuleType> known(operands.size(), RuleType::Any);
  for (size_t i = 0; i < operands.size(); ++i) {
    known[i] = operands[i];
    if (part.token->EvaluateType(known) == RuleType::Error)
      return std::ranges::max(part.token, part.operands[i]->token, {}, placeOf);
  }
  return part.token;
}

// Throws where a word gets what it cannot take, and gives the type of the whole. `Any` where that shows
// only when it runs: from variables and other lines, of what was deleted, and of words of older games.
RuleType CheckTypes(const RuleSystem::Expression& part, const Tokens& line) {
  std::vector<RuleType> operands;
  const auto* node = dynamic_cast<const RuleSystem::SimpleExpression*>(&part);
  if (node)
    for (const ExpressionPtr& operand : node->operands) operands.push_back(CheckTypes(*operand, line));
  const auto& word = dynamic_cast<const Token&>(*part.token);
  const auto* end = dynamic_cast<const ReturnToken*>(&word);
  const bool isOpen =
      dynamic_cast<const GetVariableToken*>(&word) || (end && end->type == RuleType::Void) ||  // on a page
      dynamic_cast<const GetActionResultToken*>(&word) || word.Name() == Token::Unavailable ||
      word.Definition().IsHidden() || std::ranges::find(operands, RuleType::Any) != operands.end();
  if (isOpen) return RuleType::Any;
  const RuleType type = word.EvaluateType(operands);
  if (type == RuleType::Error) Refuse(node ? FindMisfit(*node, operands, line) : part.token);
  return type == RuleType::Void ? RuleType::Any : type;
}

// Ends with the conditional jump, which is given back. The condition must be a truth.
std::shared_ptr<JumpToken> AppendCondition(const Expression& condition, const BlockStatementDefinition& block,
                                           int segmentIndex, SegmentCompiler& compiler,
                                           InstructionList& code) {
  compiler.position.expressionIndex = segmentIndex;
  ParsingErrorStrategyThrow strategy;
  compiler.parser.Load(condition.tokens, strategy);
  ExpressionPtr tree = compiler.parser.ParseNextExpression();
  ExpectEnd(compiler.parser);
  if (!tree->EvaluateType().CanConvertTo(RuleType::Bool))
    throw ParsingException("A condition has to be true or false.");
  PostfixList line = ToRPN(*tree);
  auto jump = std::dynamic_pointer_cast<JumpToken>(block.jumpIfFalse->CreateToken());
  line.push_back({jump, int(line.size()) + 1});
  Append(line, segmentIndex, code);
  return jump;
}

void AppendBranch(const SegmentList& branch, const BlockStatementDefinition& block, int segmentIndex,
                  SegmentCompiler& compiler, InstructionList& code) {
  if (branch.list.empty()) return;
  Append(block.blockStart->CreateToken(), segmentIndex, code);
  branch.AppendInstructions(compiler, code);
  Append(block.blockEnd->CreateToken(), segmentIndex, code);
}

// Jumps count from the instruction after them.
std::shared_ptr<JumpToken> AppendJump(const BlockStatementDefinition& block, int segmentIndex,
                                      InstructionList& code) {
  auto jump = std::dynamic_pointer_cast<JumpToken>(block.jump->CreateToken());
  Append(jump, segmentIndex, code);
  return jump;
}

// Each gets a token of its own: the page's token must not learn a distance, or it would
// keep it when the loop changes.
void JoinBreaks(size_t start, InstructionList& code) {
  for (size_t i = start; i < code.size(); ++i) {
    auto* placed = dynamic_cast<const BreakLoopToken*>(code[i].token.get());
    if (!placed || placed->offset != BreakLoopToken::unassigned) continue;
    auto joined = std::make_shared<BreakLoopToken>(placed->Definition(), placed->Name());
    joined->offset = int(code.size() - i) - 1;
    code[i].token = std::move(joined);
  }
}

bool IsAsync(const Instruction& instruction) { return instruction.token->Definition().CanWait(); }

}  // namespace

// ---- Segments

void SegmentList::AppendInstructions(SegmentCompiler& compiler, InstructionList& code) const {
  for (const SegmentPtr& segment : list) segment->AppendInstructions(compiler, code);
}

void LineSegment::AppendInstructions(SegmentCompiler& compiler, InstructionList& code) {
  compiler.position.expressionIndex = index;
  ParsingErrorStrategyThrow strategy;
  compiler.parser.Load(expression.tokens, strategy);
  ExpressionPtr tree = compiler.parser.ParseNextStatement();
  ExpectEnd(compiler.parser);
  std::string fault;
  try {
    CheckTypes(*tree, expression.tokens);
  } catch (const ParsingException& error) {
    fault = error.what();  // the other lines run
  }
  Append(ToRPN(*tree), index, code);
  code.back().fault = std::move(fault);
}

void ConditionSegment::AppendInstructions(SegmentCompiler& compiler, InstructionList& code) {
  auto jumpIfFalse = AppendCondition(condition, _ifDefinition, index, compiler, code);
  size_t start = code.size();
  AppendBranch(thenBranch, _ifDefinition, index, compiler, code);
  auto jump = AppendJump(_ifDefinition, index, code);
  jumpIfFalse->SetOffset(int(code.size() - start));
  start = code.size();
  AppendBranch(elseBranch, _ifDefinition, index, compiler, code);
  jump->SetOffset(int(code.size() - start));
}

void WhileSegment::AppendInstructions(SegmentCompiler& compiler, InstructionList& code) {
  const size_t start = code.size();
  auto jumpIfFalse = AppendCondition(condition, _whileDefinition, index, compiler, code);
  const size_t body = code.size();
  AppendBranch(doBranch, _whileDefinition, index, compiler, code);
  auto jump = AppendJump(_whileDefinition, index, code);
  jumpIfFalse->SetOffset(int(code.size() - body));
  jump->SetOffset(int(start) - int(code.size()));
  JoinBreaks(body, code);
}

// ---- Rules

RuleProcessor::RuleProcessor() = default;
RuleProcessor::~RuleProcessor() = default;

void RuleProcessor::Describe(Engine::Fields<RuleProcessor>& f) { f.Base<Engine::Asset>(); }

void RuleProcessor::Initialize(RuntimeLibrary& library) {
  TokenDefinitions definitions;
  TokenPtr semicolon;
  for (const auto& definition : library.GetRuntimes<TokenDefinition>()) {
    definitions.push_back(definition.get());
    if (dynamic_cast<const SemicolonTokenDefinition*>(definition.get()))
      semicolon = definition->CreateToken();
  }
  _parser = std::make_unique<Parser>(definitions);
  _compileParser = std::make_unique<Parser>(definitions, semicolon);
}

void RuleProcessor::ProcessRules(RuntimeLibrary& library) {
  _instructions.Clear();
  Clear(library);
  for (const auto& rule : library.GetRuntimes<Rule>()) {
    try {
      const auto instructions = std::make_shared<RuleInstructions>(ProcessRule(*rule));
      RegisterStates(*instructions, library);
      _instructions.Insert(rule->guid, instructions);
    } catch (const std::exception& error) {
      // Whatever is wrong with one rule, the others run.
      Engine::Log::Exception(error);
      // One that no thing has any more keeps nobody from playing.
      if (!log || library.entities.GetWithAnyProperty({rule}).empty()) continue;
      auto entry = std::make_shared<ErrorData>();
      entry->rule = rule;
      entry->instructionPosition = _position;
      entry->exceptionType = ErrorData::ExceptionType::ParsingError;
      entry->message = error.what();
      entry->channel = log->errorChannel;
      log->LogItem(std::move(entry));
    }
  }
}

void RuleProcessor::Clear(RuntimeLibrary& library) {
  for (const std::string& guid : std::exchange(_statefulRuntimeGuids, {})) library.RemoveCustomRuntime(guid);
}

// Each instance will keep a value of these types.
void RuleProcessor::RegisterStates(const RuleInstructions& instructions, RuntimeLibrary& library) {
  for (const auto& token : instructions.states) {
    if (library.ContainsRuntime(token->StateGuid())) continue;
    library.AddCustomRuntime(token->StateType());
    _statefulRuntimeGuids.push_back(token->StateGuid());
  }
}

RuleInstructions RuleProcessor::ProcessRule(const Rule& rule) {
  RuleInstructions result;
  _position = {};
  for (const auto& page : rule.Functions())
    if (!dynamic_cast<const Callable*>(page.get()))
      result.pages.push_back(ProcessFunction(rule, *page, int(result.pages.size())));
  for (const auto& callable : rule.GetCallables()) {
    StatementInstructionList page = ProcessFunction(rule, *callable, int(result.callables.size()));
    const InstructionList& code = page.instructions;
    if (std::any_of(code.begin(), code.end(), IsAsync))
      throw ParsingException("The function “" + callable->name + "” waits. Only pages can.");
    // The last line itself must return; the closing token stands after it.
    const auto& segments = callable->segments.list;
    if (segments.empty() || segments.back()->Condition() || code.size() < 2 ||
        !dynamic_cast<const ReturnTokenDefinition*>(&code[code.size() - 2].token->Definition()))
      throw ParsingException("The function “" + callable->name + "” has to return something in the end.");
    CallableInstructionList& list = result.callables.emplace_back();
    static_cast<StatementInstructionList&>(list) = std::move(page);
    list.guid = callable->guid;
    for (const Argument& argument : callable->arguments) list.argumentGuids.push_back(argument.guid);
  }
  for (StatementInstructionList& page : result.pages)
    page.code = CodeWriter::Write(page, {}, result.callables);
  for (CallableInstructionList& page : result.callables)
    page.code = CodeWriter::Write(page, page.argumentGuids, result.callables);
  for (const auto& token : rule.GetAllTokens())
    if (auto state = std::dynamic_pointer_cast<const IStatefulToken>(token);
        state && std::ranges::find(result.states, state) == result.states.end())
      result.states.push_back(std::move(state));
  return result;
}

StatementInstructionList RuleProcessor::ProcessFunction(const Rule& rule, Function& page, int index) {
  _position.statementIndex = index;
  const auto& pages = rule.Functions();
  _position.pageIndex = int(std::ranges::find(pages, &page, &std::shared_ptr<Function>::get) - pages.begin());
  page.AssignIndices();
  SegmentCompiler compiler{*_compileParser, _position};
  StatementInstructionList list;
  page.segments.AppendInstructions(compiler, list.instructions);
  for (Instruction& instruction : list.instructions) {
    if (auto* token = dynamic_cast<const BreakLoopToken*>(instruction.token.get()))
      if (token->offset == BreakLoopToken::unassigned) {
        _position.expressionIndex = instruction.position.expressionIndex;
        throw ParsingException("There is no loop to leave.");
      }
    instruction.position.statementIndex = index;
    instruction.position.pageIndex = _position.pageIndex;
    instruction.position.resultIndex = list.resultCount;
    if (dynamic_cast<const SemicolonTokenDefinition*>(&instruction.token->Definition())) ++list.resultCount;
  }
  return list;
}

std::shared_ptr<const RuleInstructions> RuleProcessor::GetInstructions(const Rule& rule) const {
  const auto* found = _instructions.Find(rule.guid);
  return found ? *found : nullptr;
}

// ---- Types

RuleType RuleProcessor::GetExpressionType(const Tokens& tokens) const {
  ParsingErrorStrategyCheck strategy;
  try {
    _parser->Load(tokens, strategy);
    ExpressionPtr expression = _parser->ParseNextExpression();
    return strategy.success ? expression->EvaluateType() : RuleType::Error;
  } catch (const ParsingException&) {
    return RuleType::Error;  // too long or too deep
  }
}

}  // namespace Kelbo
