#include "RuleSystem/RuntimeEvaluator.h"

#include <algorithm>
#include <chrono>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/StepBudget.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/Game.h"
#include "Runtime/Instance.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/Stage.h"

namespace Kelbo {
namespace {

constexpr int callRegisters = 20'000;
constexpr int sliceInstructions = 1'000;
// Rules get as far in a sanitized build as in a player's.
#ifdef __SANITIZE_ADDRESS__
constexpr int slowness = 4;
#else
constexpr int slowness = 1;
#endif
// A slow frame may have a good reason, so the rules of a run have half a second to spare, though
// not all at once. Rules that take long in every frame soon have none left, so that the game can
// be paused and left.
constexpr std::chrono::milliseconds frameTime(30 * slowness), firstSavings(500 * slowness),
    savedAFrame(slowness), mostOvertime(15 * slowness);
constexpr std::chrono::microseconds leastPageTime(5'000 * slowness), leastLatePageTime(10 * slowness);
constexpr int instructionsToLook = 100'000, pagesToLook = 8;

std::chrono::nanoseconds Nanoseconds(double seconds) {
  return std::chrono::nanoseconds(int64_t(seconds * 1e9));
}
std::chrono::nanoseconds WorkedTime() { return Nanoseconds(Engine::App::Current().clock.WorkedSeconds()); }

// Where things take long to move, little of the frame is left for the rules.
std::chrono::nanoseconds LongSteps() {
  constexpr std::chrono::milliseconds usual(10 * slowness);
  const auto* steps = Engine::App::Current().FindSystem<Engine::StepBudget>();
  return std::max<std::chrono::nanoseconds>(Nanoseconds(steps ? steps->seconds : 0) - usual, {});
}

bool AreNumbers(const RuleValue& left, const RuleValue& right) {
  return left.Tag() == RuleValueType::Number && right.Tag() == RuleValueType::Number;
}

// What was never set is the number 0 and counts as false; no other number is a truth.
bool TruthOf(const RuleValue& value) {
  if (value.Tag() != RuleValueType::Boolean && value != RuleValue())
    throw Engine::ArgumentError("This is neither true nor false.");
  return value.GetValue<bool>();
}

// Instructions that take as long as a word does with this value, beyond what each word counts as.
int WeightOf(const RuleValue& value) {
  constexpr size_t bytesAnInstruction = 4, instructionsAnItem = 2;
  if (value.Tag() != RuleValueType::Reference || value.IsAbsent()) return 0;
  const Engine::Class type = value.GetValueType();
  if (type == Engine::Class::Of<std::string>())
    return int(value.GetRecord<std::string>().size() / bytesAnInstruction);
  if (type == Engine::Class::Of<TextList>())
    return int(value.GetValue<std::shared_ptr<TextList>>()->TextSize() / bytesAnInstruction);
  if (type == Engine::Class::Of<InstanceList>())
    return int(value.GetValue<std::shared_ptr<InstanceList>>()->items.size() * instructionsAnItem);
  return 0;
}

float NumberOf(const RuleValue& value) { return value.GetValue<Number>().value; }

// The comparison of `Number`, with a short way for numbers that clearly differ.
int Compare(float left, float right) {
  float difference = left - right;
  if (std::abs(difference) > 2e-6f * (std::abs(left) + std::abs(right)) + 1e-38f)
    return difference < 0 ? -1 : 1;
  return Number(left).CompareTo(right);
}

}  // namespace

RuntimeEvaluator::RuntimeEvaluator() : _saved(firstSavings) { _frames.reserve(RuleLimits::callDepth + 1); }

void RuntimeEvaluator::BeginFrame(const Game* game) {
  const int64_t frame = Engine::App::Current().clock.FrameCount();
  if (frame == _budgetFrame) return;
  _budgetFrame = frame;
  _frameBudget = _budgetAtLook = RuleLimits::frameInstructions;
  _saved = std::clamp<Duration>(_saved - std::exchange(_overtime, {}) + savedAFrame, {}, firstSavings);
  const Duration longSteps = LongSteps();
  _frameStart = WorkedTime() - longSteps;
  _usualEnd = std::chrono::steady_clock::now() + frameTime - longSteps;
  _hasCrowd = game && game->GetStage() && game->GetStage()->Instances().size() > 300;
  _firstPage = std::exchange(_isFull, false) ? _pageNumber : 0;
  _pageNumber = 0;
}

// In a crowd each page may be short, and all together still take long. Those for which a frame
// has no time left come first in the next one.
bool RuntimeEvaluator::HasTurn() {
  if (_isFull) return false;
  if (_pageNumber++ < _firstPage) return false;
  if (_pageNumber % pagesToLook && _frameBudget > _budgetAtLook - instructionsToLook) return true;
  _budgetAtLook = _frameBudget;
  UpdateOvertime();
  _isFull = _overtime > mostOvertime + leastPageTime;
  return true;
}

// When pages together take too long, each one still gets a small share, so that
// endless ones do not stop the others.
int RuntimeEvaluator::TakeBudget() const {
  // Of thousands of endless pages each gets no more than a page without loops needs.
  const bool isLate = _frameBudget <= -RuleLimits::instructions;
  const int least = isLate ? 3 * sliceInstructions : RuleLimits::instructions / 100;
  return std::clamp(_frameBudget, least, RuleLimits::instructions);
}

void RuntimeEvaluator::TakeSlice() {
  LookAtClock();
  const int slice = std::max(sliceInstructions, -_slice);
  if (_budget < slice) throw RuleLimitError("The page runs too long.");
  _budget -= slice;
  _slice += slice;
}

// Few instructions can take long, too, where texts and lists are long. So the clock is
// asked now and then, but never for pages that end soon.
void RuntimeEvaluator::LookAtClock() {
  _callsToLook = RuleLimits::callsPerLook;
  UpdateOvertime();
  if (_overtime == Duration()) return;
  // Thousands of pages that each take their least time would stop the frame as well.
  const Duration spare = std::min<Duration>(_saved, mostOvertime);
  const Duration least = _overtime < spare + frameTime ? leastPageTime : leastLatePageTime;
  if (_pageEnd == Duration()) _pageEnd = std::max(spare, _overtime + least);
  if (_overtime > _pageEnd) throw RuleLimitError("The page runs too long.");
}

void RuntimeEvaluator::UpdateOvertime() {
  const auto now = std::chrono::steady_clock::now();
  if (now < _usualEnd) return;
  const Duration overtime = WorkedTime() - _frameStart - frameTime;
  if (overtime > Duration())
    _overtime = overtime;
  else
    _usualEnd = now - overtime;  // on a busy machine it takes at least as long
}

int RuntimeEvaluator::Evaluate(EvaluationContext& context, const RuleInstructions& rule, int page,
                               int instruction, RuleSystemLog* log, Game* game) {
  const RuleCode& code = *rule.pages.at(size_t(page)).code;
  BeginFrame(game);
  if (!HasTurn()) return instruction;
  if (instruction < 0 || size_t(instruction) >= code.operationOf.size()) instruction = 0;
  const bool isSameWait = context._registers && context._suspendedAt == instruction;
  // Pages stop only where they wait; a checkpoint brings back the place, but not the values.
  context._isResumed = isSameWait || instruction > 0;
  context._suspendedAt = -1;
  context._game = game;
  context.flowControlCommand = FlowControlCommand::Continue;
  if (!context._registers)
    context._registers = std::make_unique<RuleValue[]>(size_t(code.registerCount));
  else if (!isSameWait)
    std::fill(&context._registers[instruction > 0 ? 0 : EvaluationContext::stackSize],
              &context._registers[code.registerCount], RuleValue());

  const int budget = TakeBudget();
  // Short pages end within it, and never ask the clock.
  _slice = sliceInstructions;
  _budget = budget - _slice;
  _pageEnd = {};
  // Once they are late, short pages count together.
  if (_overtime == Duration()) _callsToLook = RuleLimits::callsPerLook;
  _frames.clear();
  _frames.push_back({&code, &code.operations[size_t(code.operationOf[size_t(instruction)])],
                     context._registers.get(), nullptr});
  Run(context, rule, log);
  _frameBudget -= budget - _budget - _slice;
  return std::max(context._suspendedAt, 0);
}

void RuntimeEvaluator::Call(const RuleCode& code, const RuleOperation& call) {
  const Frame& caller = _frames.back();
  if (!_registers) _registers = std::make_unique<RuleValue[]>(callRegisters);
  RuleValue* registers =
      _frames.size() == 1 ? _registers.get() : caller.registers + caller.code->registerCount;
  if (_frames.size() > RuleLimits::callDepth || registers + code.registerCount > &_registers[callRegisters])
    throw RuleLimitError("Too many pages call each other.");
  _slice -= int(code.operations.size());
  if (_slice < 0) TakeSlice();

  std::fill(registers + EvaluationContext::stackSize, registers + code.registerCount, RuleValue());
  for (int i = 0; i < call.count; ++i) {
    int place = caller.code->operandPlaces[size_t(call.jump + i)];
    const RuleValue* values =
        place < 0 ? caller.code->constants.data() + caller.code->constants.size() : caller.registers;
    registers[code.firstArgument + i] = values[place];
  }
  _frames.push_back({&code, code.operations.data(), registers, &caller.registers[call.target]});
}

bool RuntimeEvaluator::EndFrame(const RuleValue& result) {
  RuleValue* place = _frames.back().result;
  if (place) *place = result;
  _frames.pop_back();
  return _frames.empty();
}

bool RuntimeEvaluator::EvaluateToken(EvaluationContext& context, const RuleOperation& operation) {
  const auto& token = *static_cast<const Token*>(operation.data);
  RuleValue* registers = _frames.back().registers;
  context._bottom = registers + operation.target;
  context._top = context._bottom + operation.count;
  context._limit = registers + EvaluationContext::stackSize;
  token.Definition().Evaluate(context, token);
  context._isResumed = false;
  const FlowControlCommand command = context.flowControlCommand;
  if (command == FlowControlCommand::YieldStatement || command == FlowControlCommand::YieldRule) {
    context._suspendedAt = operation.instruction;
    return true;
  }
  const bool givesValue = operation.jump != 0;
  if (givesValue && context._top == context._bottom) EvaluationContext::ThrowEmpty();
  if (givesValue && context._top != context._bottom + 1) *context._bottom = context._top[-1];
  return false;
}

void RuntimeEvaluator::Run(EvaluationContext& context, const RuleInstructions& rule, RuleSystemLog* log) {
  const RuleOperation* at = nullptr;
  const RuleOperation* operations = nullptr;
  RuleValue* registers = nullptr;
  const RuleValue* constants = nullptr;
  auto enter = [&] {
    const Frame& frame = _frames.back();
    at = frame.next;
    operations = frame.code->operations.data();
    registers = frame.registers;
    constants = frame.code->constants.data() + frame.code->constants.size();
  };
  auto value = [&](int16_t place) -> const RuleValue& { return (place < 0 ? constants : registers)[place]; };
  auto callEntry = [&](const RuleOperation& operation) {
    CountCall();
    const RuleValue* operands[] = {&value(operation.left), &value(operation.right)};
    if (HasLongValues()) _slice -= WeightOf(*operands[0]) + WeightOf(*operands[1]);
    operation.call(operation.data, context, operands, registers[operation.target]);
  };

#define ARITHMETIC(name, expression)                                    \
  case RuleOpcode::name: {                                              \
    const RuleValue &left = value(at->left), &right = value(at->right); \
    if (AreNumbers(left, right)) {                                      \
      float a = NumberOf(left), b = NumberOf(right);                    \
      registers[at->target] = Number(expression);                       \
    } else {                                                            \
      callEntry(*at);                                                   \
    }                                                                   \
    ++at;                                                               \
    break;                                                              \
  }
#define COMPARISON(name, condition)                                     \
  case RuleOpcode::name: {                                              \
    const RuleValue &left = value(at->left), &right = value(at->right); \
    if (AreNumbers(left, right)) {                                      \
      float a = NumberOf(left), b = NumberOf(right);                    \
      registers[at->target] = RuleValue(condition);                     \
    } else {                                                            \
      callEntry(*at);                                                   \
    }                                                                   \
    ++at;                                                               \
    break;                                                              \
  }                                                                     \
  case RuleOpcode::Unless##name: {                                      \
    const RuleValue &left = value(at->left), &right = value(at->right); \
    bool holds;                                                         \
    if (AreNumbers(left, right)) {                                      \
      float a = NumberOf(left), b = NumberOf(right);                    \
      holds = condition;                                                \
    } else {                                                            \
      callEntry(*at);                                                   \
      holds = registers[at->target].GetValue<bool>();                   \
    }                                                                   \
    at = holds ? at + 1 : operations + at->jump;                        \
    break;                                                              \
  }

  enter();
  while (true) {
    try {
      while (true) {
        switch (at->opcode) {
          ARITHMETIC(Add, a + b)
          ARITHMETIC(Subtract, a - b)
          ARITHMETIC(Multiply, a * b)
          ARITHMETIC(Divide, b == 0 ? throw DivideByZeroError() : a / b)
          COMPARISON(Less, Compare(a, b) < 0)
          COMPARISON(LessOrEqual, Compare(a, b) <= 0)
          COMPARISON(Greater, Compare(a, b) > 0)
          COMPARISON(GreaterOrEqual, Compare(a, b) >= 0)
          COMPARISON(NotEqual, Compare(a, b) != 0)
          COMPARISON(Equals, a == b)
          case RuleOpcode::And:
            registers[at->target] = RuleValue(TruthOf(value(at->left)) && TruthOf(value(at->right)));
            ++at;
            break;
          case RuleOpcode::Or:
            registers[at->target] = RuleValue(TruthOf(value(at->left)) || TruthOf(value(at->right)));
            ++at;
            break;
          case RuleOpcode::Not:
            registers[at->target] = RuleValue(!TruthOf(value(at->left)));
            ++at;
            break;
          case RuleOpcode::JumpIfFalse:
            at = value(at->left).GetValue<bool>() ? at + 1 : operations + at->jump;
            break;
          case RuleOpcode::Jump:
            at = operations + at->jump;
            break;
          case RuleOpcode::JumpBack: {
            const RuleOperation* target = operations + at->jump;
            _slice -= int(at - target);
            if (_slice < 0) TakeSlice();
            at = target;
            break;
          }
          case RuleOpcode::Copy:
            registers[at->target] = value(at->left);
            ++at;
            break;
          case RuleOpcode::Call: {
            CountCall();
            const RuleValue* operands[6];
            const RuleCode::Place* places = _frames.back().code->operandPlaces.data() + at->jump;
            for (int i = 0; i < at->count; ++i) operands[i] = &value(places[i]);
            if (HasLongValues())
              for (int i = 0; i < at->count; ++i) _slice -= WeightOf(*operands[i]);
            at->call(at->data, context, operands, registers[at->target]);
            if (_hasCrowd) _slice -= WeightOf(registers[at->target]);
            ++at;
            break;
          }
          case RuleOpcode::Evaluate: {
            CountCall();
            bool waits = EvaluateToken(context, *at);
            if (waits && _frames.size() == 1) return;
            if (!waits && context.flowControlCommand != FlowControlCommand::Break) {
              ++at;
              break;
            }
            // A callable cannot wait.
            context._suspendedAt = -1;
            context.flowControlCommand = FlowControlCommand::Continue;
            if (EndFrame(0)) return;
            enter();
            break;
          }
          case RuleOpcode::Bind: {
            RuleValue& depth = registers[at->target + 1];
            if (NumberOf(depth) == 0) depth = Number(at->jump);
            ++at;
            break;
          }
          case RuleOpcode::Unbind:
            if (NumberOf(registers[at->target + 1]) >= float(at->jump))
              registers[at->target] = registers[at->target + 1] = RuleValue();
            ++at;
            break;
          case RuleOpcode::Rebind: {
            RuleValue& depth = registers[at->target + 1];
            if (NumberOf(depth) > float(at->jump)) depth = Number(at->jump);
            ++at;
            break;
          }
          case RuleOpcode::CallPage:
            Call(*rule.callables[size_t(at->left)].code, *at);
            _frames[_frames.size() - 2].next = at + 1;
            enter();
            break;
          case RuleOpcode::Return:
            if (EndFrame(value(at->left))) return;
            enter();
            break;
          case RuleOpcode::End:
            if (EndFrame(0)) return;
            enter();
            break;
          case RuleOpcode::Fail:
            throw Engine::IndexError(_frames.back().code->messages[size_t(at->jump)]);
        }
      }
    } catch (const std::exception& error) {
      LogError(context, *at, error, log);
      context.flowControlCommand = FlowControlCommand::Continue;
      context._isResumed = false;
      // What went beyond a limit would only go on in the caller.
      if (dynamic_cast<const RuleLimitError*>(&error) || EndFrame(0)) return;
      enter();
    }
  }
#undef ARITHMETIC
#undef COMPARISON
}

void RuntimeEvaluator::LogError(const EvaluationContext& context, const RuleOperation& operation,
                                const std::exception& error, RuleSystemLog* log) const {
  if (!log) {
    Engine::Log::Info(error.what());
    return;
  }
  const auto& instructions = _frames.back().code->instructions;
  auto entry = std::make_shared<ErrorData>();
  if (size_t(operation.instruction) < instructions.size()) {
    const Instruction& instruction = instructions[size_t(operation.instruction)];
    entry->instructionPosition = instruction.position;
    entry->token = instruction.token;
  }
  if (context._instanceRule) {
    entry->rule = context._instanceRule->RulePointer();
    entry->instanceName = context.GetInstance().Name();
  }
  entry->exceptionType = ErrorData::GetExceptionType(&error);
  // These say in plain words what went too far, or is not there.
  if (dynamic_cast<const RuleLimitError*>(&error) || dynamic_cast<const Engine::IndexError*>(&error))
    entry->message = error.what();
  log->LogError(std::move(entry), error);
}

}  // namespace Kelbo
