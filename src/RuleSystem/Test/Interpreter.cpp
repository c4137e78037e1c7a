/*
 * Turns parsed expressions into postfix code, runs that code, and prints expression trees. Process
 * flattens the trees into functions, and Interpret runs them on a stack of CallFrames, each with
 * its own operands, names and position. Step evaluates one token; if that leaves a Message on top
 * of the operands, Answer carries it out, except for CALL, which Interpret handles itself because
 * it changes the call stack. The printer works on the trees alone and shares nothing with a run.
 */
#include "RuleSystem/Test/Interpreter.h"

#include <algorithm>
#include <utility>

#include "Engine/Text/Format.h"
#include "Foundation/Collections.h"
#include "RuleSystem/Parselets.h"

namespace Kelbo::RuleSystem::Test {

// ---- Names

RuleValue* Environment::Find(const std::string& name) {
  // Looks here first and then outwards, so an inner name hides an outer one of the same spelling.
  // Null means that no scope has it.
  RuleValue* value = _data.Find(name);
  return value || !parent ? value : parent->Find(name);
}

RuleValue Environment::Get(const std::string& name) {
  const RuleValue* value = Find(name);
  return value ? *value : RuleValue();
}

void Environment::Set(const std::string& name, RuleValue value) {
  // Unlike Add, this changes an outer variable in place. If x belongs to the outer block, Set from
  // the inner one overwrites it, while Add makes a second x that goes away with the inner block.
  if (RuleValue* known = Find(name))
    *known = std::move(value);
  else
    Add(name, std::move(value));
}

std::vector<std::string> Environment::Names() const {
  std::vector<std::string> names;
  for (const auto& [name, value] : _data) names.push_back(name);
  // A name that is hidden by an inner one is already in the list, and is not added again.
  if (parent) AddRangeUnique(names, parent->Names());
  return names;
}

// ---- Running

namespace {

// A function as it runs.
struct CallFrame {
  // Not owned: the functions must stay in place as long as the frame runs.
  const Function* function;
  Stack stack;
  std::vector<RuleValue> results;  // of its statements so far
  // It has no parent, so a called function does not see the names of its caller.
  std::shared_ptr<Environment> env = std::make_shared<Environment>();
  int index = 0;  // of the next token
  // Stays empty if the code runs out without a RET; the caller then gets no value at all.
  std::optional<RuleValue> returned;

  // Each statement gets a name: "@0", "@1" and so on.
  explicit CallFrame(const Function& called) : function(&called) {
    // Statements are counted by their semicolons, which are known by the address of their entry.
    // Code with two of them gets "@0" and "@1", each with a new RuleObject as its first value.
    int statements = 0;
    for (const TokenPtr& token : called.code)
      if (const auto* own = dynamic_cast<const Token*>(token.get());
          own && &own->Definition() == &Definitions::Get().semicolon)
        env->Add(Engine::Format("@{0}", statements++), std::make_shared<RuleObject>());
  }
  // A jump may land just behind the last token, which ends the function like running off its end.
  bool IsOver() const { return returned || !HasIndex(function->code, index); }

  // Runs the next token, and says what that asks for.
  std::optional<Message> Step() {
    // Call this only while IsOver is false, since the index is not checked here.
    const IToken& next = *function->code[size_t(index)];
    // The code can hold other kinds of IToken, which have no Evaluate.
    const auto* token = dynamic_cast<const Token*>(&next);
    if (!token)
      throw Engine::CastError(Engine::Format("{0} {1} ({2}) is not IEvaluatable", next.Name(),
                                             Engine::Class::Of(next.Definition()).Name(), index));
    token->Evaluate(stack);
    // Moves on before the message is answered, so jumps count from the token after them.
    ++index;
    // An empty stack or an absent value on top cannot be a message, and is sorted out before its
    // type is asked for.
    if (stack.values.empty() || stack.values.back().IsAbsent()) return {};
    // Only the type tells a message from an ordinary result, which stays on the stack as an
    // operand for later tokens.
    if (!(stack.values.back().GetValueType() == Engine::Class::Of<Message>())) return {};
    return stack.Pop<Message>();
  }

  void Answer(Message message) {
    switch (message) {
      case Message::JMP:
        // The index already points behind the jump: one at index 4 with distance 2 goes on at 7
        // and skips 5 and 6.
        index += int(stack.Pop<Number>().value);
        return;
      case Message::RET:
        returned = stack.Pop<RuleValue>();
        return;
      case Message::SAV:
        // A statement may leave nothing behind; an absent value then takes its place in the list.
        return results.push_back(stack.values.empty() ? RuleValue() : stack.Pop<RuleValue>());
      case Message::SET: {
        // The name lies on top of the value, so it has to come off first. NEW expects the same
        // order.
        const auto name = stack.Pop<std::string>();
        return env->Set(name, stack.Pop<RuleValue>());
      }
      case Message::GET:
        return stack.Push(env->Get(stack.Pop<std::string>()));
      case Message::NEW: {
        const auto name = stack.Pop<std::string>();
        return env->Add(name, stack.Pop<RuleValue>());
      }
      case Message::BLOCK_START:
        // The new scope holds the old one as its parent, which keeps that alive until the block
        // ends.
        env = std::make_shared<Environment>(env);
        return;
      case Message::BLOCK_END:
        // Leaving the outermost scope would make env null, and the next access to a name would
        // fail.
        if (!env->parent) throw Engine::IndexError("A block ends that has not begun.");
        // The inner scope owns this pointer and may be destroyed by the assignment, so a copy is
        // made first.
        env = std::shared_ptr(env->parent);
        return;
      default:
        throw Engine::Error("The message " + std::to_string(int(message)) + " is not implemented.");
    }
  }
};

void Flatten(Expression& expression, Function& function) {
  // Puts operands before their operator: "2 + 3" becomes 2, 3, +. The tokens are appended, so the
  // statements of one function follow each other in order.
  PostfixList list;
  expression.ConvertToRPN(list);
  for (const PostfixToken& each : list) function.code.push_back(each.token);
}

}  // namespace

std::vector<Function> Interpreter::Process(const ExpressionList& expressions) {
  // "Main" is there even without statements, and must stay first, as Interpret starts with the
  // first function.
  std::vector<Function> functions{{"Main", {}}};
  for (const ExpressionPtr& expression : expressions) {
    const auto* named = dynamic_cast<const FunctionExpression*>(expression.get());
    if (named) functions.push_back({named->Name(), {}});
    // Of statement A, function f and statement B, A and B go to "Main" and f gets its own code.
    Flatten(*expression, named ? functions.back() : functions.front());
  }
  return functions;
}

std::optional<RuleValue> Interpreter::Interpret(const std::vector<Function>& functions) {
  std::vector<CallFrame> callStack{CallFrame(First(functions))};
  while (true) {
    // Fetched anew in each round, because adding or removing a frame can leave an older reference
    // dangling.
    CallFrame& frame = callStack.back();
    if (frame.IsOver()) {
      // Copied out before pop_back destroys the frame that holds it.
      const std::optional<RuleValue> value = frame.returned;
      callStack.pop_back();
      if (callStack.empty()) return value;
      // The result becomes an operand of the caller, which goes on behind its call.
      if (value) callStack.back().stack.Push(*value);
    } else if (const auto message = frame.Step(); message == Message::CALL) {
      const auto name = frame.stack.Pop<std::string>();
      // The first function of that name is taken. A function may call itself, as each call gets a
      // frame of its own.
      const auto called = std::ranges::find(functions, name, &Function::name);
      if (called == functions.end()) throw Engine::MissingKeyError("There is no function " + name + ".");
      callStack.emplace_back(*called);
    } else if (message) {
      frame.Answer(*message);
    }
  }
}

// ---- Printing

std::string ExperimentPrinter::Print(const ExpressionList& expressions) {
  // Starts the numbers again at 0; the text was moved away by the last call and has to be set
  // afresh.
  _text.clear();
  _index = 0;
  PrintLines(expressions);
  return std::move(_text);
}

std::string ExperimentPrinter::Print(const Expression& expression) {
  _text = std::to_string(_index++) + ": ";
  PrintNode(expression);
  return std::move(_text);
}

void ExperimentPrinter::PrintLines(const ExpressionList& expressions) {
  for (const ExpressionPtr& expression : expressions) {
    _text += std::to_string(_index++) + ": ";
    PrintNode(*expression);
    _text += "\n";
  }
}

void ExperimentPrinter::PrintNode(const Expression& expression) {
  if (const auto* simple = dynamic_cast<const SimpleExpression*>(&expression)) return PrintOperands(*simple);
  const auto* block = dynamic_cast<const BlockExpression*>(&expression);
  // Loops and other kinds of expression print nothing, so only their number appears.
  if (!block || block->loops) return;
  _text += "IF ";
  // The condition gets no number, but the statements of both branches take theirs from the same
  // running count.
  PrintNode(*block->condition);
  _text += " THEN\n";
  PrintLines(block->block);
  _text += "ELSE\n";
  PrintLines(block->elseBlock);
  _text += "ENDIF\n";
}

void ExperimentPrinter::PrintOperands(const SimpleExpression& expression) {
  const std::string name = expression.token->Name();
  const auto print = [&](size_t operand, const std::string& after) {
    PrintNode(*expression.operands[operand]);
    _text += after;
  };
  switch (expression.operands.size()) {
    case 0:
      _text += name;
      break;
    case 1:
      // Compared by address of the entry: a listed token gives "x ++", any other "! x".
      if (std::ranges::find(_postfixTokens, &expression.token->Definition()) != _postfixTokens.end()) {
        print(0, " " + name);
      } else {
        _text += name + " ";
        print(0, "");
      }
      break;
    case 2:
      print(0, " " + name + " ");
      print(1, " ");
      break;
    case 3:
      // The sign follows the condition without a blank, as in "a? b: c ".
      print(0, name + " ");
      print(1, ": ");
      print(2, " ");
      break;
    default:
      throw Engine::ArgumentError("Unsupported number of operands " +
                                  std::to_string(expression.operands.size()));
  }
}

}  // namespace Kelbo::RuleSystem::Test
