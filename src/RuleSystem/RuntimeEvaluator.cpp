#include "RuleSystem/RuntimeEvaluator.h"

#include <algorithm>
#include <chrono>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/Instance.h"

namespace Kelbo {
namespace {

constexpr int callRegisters = 30 * RuleLimits::callDepth;
constexpr int sliceInstructions = 1'000;
// Rules get as far in a sanitized build as in a player's.
#ifdef __SANITIZE_ADDRESS__
constexpr int slowness = 4;
#else
constexpr int slowness = 1;
#endif
// Seconds of all rules in one frame. A game that takes both is paused by the frame loop.
constexpr double longFrame = 1.0 * slowness, restOfFrame = 0.25 * slowness;

// Of the processor, so that a busy machine makes no difference. The ways through a level are found
// for whichever page asks first, and are none of its work.
double WorkedSeconds() {
  Engine::App& app = Engine::App::Current();
  const auto* ways = app.FindSystem<Engine::NavigationWorld>();
  return app.clock.WorkedSeconds() - (ways ? ways->secondsBuilding : 0);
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

// Few games have any.
bool HasLongTexts() { return BoxedTexts::size > 10'000; }

// Words go through the texts that they are given. Of lists they say so themselves.
size_t StepsThrough(const RuleValue& value) {
  const bool isText = value.Tag() == RuleValueType::Reference && !value.IsAbsent() &&
                      value.GetValueType() == Engine::Class::Of<std::string>();
  return isText ? value.GetRecord<std::string>().size() : 0;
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

RuntimeEvaluator::RuntimeEvaluator() { _frames.reserve(RuleLimits::callDepth + 1); }

void RuntimeEvaluator::BeginFrame() {
  _countedFrame = Engine::App::Current().clock.FrameCount();
  _sliceEnd = _slice = sliceInstructions;
  _frameShare = RuleLimits::frameInstructions;
  _frameEnd = WorkedSeconds() + longFrame;
  _nextLook = std::chrono::steady_clock::now() + std::chrono::seconds(1);
  _isGivenUp = false;
}

void RuntimeEvaluator::NextSlice() {
  _sliceEnd = Counted() + sliceInstructions;
  _slice = sliceInstructions;
  if (std::chrono::steady_clock::now() >= _nextLook) LookAtClock();
}

void RuntimeEvaluator::TakeSlice() {
  NextSlice();
  if (_isGivenUp || Counted() - _pageStart > _pageShare) throw RuleLimitError("The page runs too long.");
}

// Some words take far longer than they count as. After a second the long page ends, and the short
// ones still run; where even those find no end, the player must get a frame in which to leave.
void RuntimeEvaluator::LookAtClock() {
  const double now = WorkedSeconds();
  if (now < _frameEnd) return;
  _isGivenUp = _frameShare == 0;
  _frameEnd = now + restOfFrame;
  _frameShare = 0;
  _pageShare = RuleLimits::shortPage;
}

int RuntimeEvaluator::Evaluate(EvaluationContext& context, const RuleInstructions& rule, int page,
                               int instruction, RuleSystemLog* log, Game* game) {
  const RuleCode& code = *rule.pages.at(size_t(page)).code;
  if (!BeginPage(context, code, game)) return instruction;
  if (instruction < 0 || size_t(instruction) >= code.operationOf.size()) instruction = 0;
  const bool isSameWait = context._registers && context._suspendedAt == instruction;
  // Pages stop only where they wait; a checkpoint brings back the place, but not the values.
  context._isResumed = isSameWait || instruction > 0;
  context._suspendedAt = -1;
  if (!context._registers)
    context._registers = std::make_unique<RuleValue[]>(size_t(code.registerCount));
  else if (!isSameWait)
    std::fill(&context._registers[instruction > 0 ? 0 : EvaluationContext::stackSize],
              &context._registers[code.registerCount], RuleValue());
  RunPage(context, rule, code, code.operationOf[size_t(instruction)], log);
  return std::max(context._suspendedAt, 0);
}

void RuntimeEvaluator::EvaluateFrom(EvaluationContext& context, const RuleInstructions& rule,
                                    const RuleCode& code, int operation, std::span<const RuleValue> registers,
                                    RuleSystemLog* log, Game* game) {
  if (!BeginPage(context, code, game)) return;
  context._registers = std::make_unique<RuleValue[]>(registers.size());
  std::ranges::copy(registers, context._registers.get());
  RunPage(context, rule, code, operation, log);
}

bool RuntimeEvaluator::BeginPage(EvaluationContext& context, const RuleCode& code, Game* game) {
  if (_countedFrame != Engine::App::Current().clock.FrameCount()) BeginFrame();
  if (_isGivenUp) return false;
  _slice -= int(code.operations.size());
  if (_slice < 0) NextSlice();
  context._game = game;
  context._slice = &_slice;
  context.flowControlCommand = FlowControlCommand::Continue;
  return true;
}

void RuntimeEvaluator::RunPage(EvaluationContext& context, const RuleInstructions& rule, const RuleCode& code,
                               int operation, RuleSystemLog* log) {
  _pageStart = Counted();
  _pageShare = std::clamp<int64_t>(_frameShare - _pageStart, RuleLimits::shortPage, RuleLimits::instructions);
  _frames.clear();
  _frames.push_back({&code, &code.operations[size_t(operation)], context._registers.get(), nullptr});
  Run(context, rule, log);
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
    if (HasLongTexts()) context.CountSteps(StepsThrough(*operands[0]) + StepsThrough(*operands[1]));
    operation.call(operation.data, context, operands, registers[operation.target]);
  };

#define CALCULATION(name, result)                                       \
  case RuleOpcode::name: {                                              \
    const RuleValue &left = value(at->left), &right = value(at->right); \
    if (AreNumbers(left, right)) {                                      \
      float a = NumberOf(left), b = NumberOf(right);                    \
      registers[at->target] = result;                                   \
    } else {                                                            \
      callEntry(*at);                                                   \
    }                                                                   \
    ++at;                                                               \
    break;                                                              \
  }
#define COMPARISON(name, condition)                                     \
  CALCULATION(name, RuleValue(condition))                               \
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
          CALCULATION(Add, Number(a + b))
          CALCULATION(Subtract, Number(a - b))
          CALCULATION(Multiply, Number(a * b))
          CALCULATION(Divide, Number(b == 0 ? throw DivideByZeroError() : a / b))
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
          case RuleOpcode::AskForEnd:
            if (context._instanceRule) {
              const RuleCode& code = *_frames.back().code;
              _slice -= code.registerCount;
              context._instanceRule->NoteQuestionForEnd(code, int(at - operations),
                                                        value(at->left).GetValue<bool>(), registers);
            }
            [[fallthrough]];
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
            if (HasLongTexts())
              for (int i = 0; i < at->count; ++i) context.CountSteps(StepsThrough(*operands[i]));
            at->call(at->data, context, operands, registers[at->target]);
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
#undef CALCULATION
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
    // Things of one kind have the same faults, which are told once.
    entry->instanceName = context.GetInstance().GetEntity().Title();
  }
  entry->exceptionType = ErrorData::GetExceptionType(&error);
  // These say in plain words what went too far, is not there or does not fit.
  if (dynamic_cast<const RuleLimitError*>(&error) || dynamic_cast<const Engine::IndexError*>(&error) ||
      dynamic_cast<const Engine::ArgumentError*>(&error))
    entry->message = error.what();
  log->LogError(std::move(entry), error);
}

}  // namespace Kelbo
