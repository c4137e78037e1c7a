#include "RuleSystem/Test/Interpreter.h"

#include <algorithm>

#include "RuleSystem/Parselets.h"

namespace Kelbo::RuleSystem::Test {

// ---- Running

Interpreter::Code Interpreter::Process(const ExpressionList& statements) {
  PostfixList list;
  for (const ExpressionPtr& statement : statements) statement->ConvertToRPN(list);
  Code code;
  for (const PostfixToken& each : list) code.push_back(each.token);
  return code;
}

std::optional<RuleValue> Interpreter::Interpret(const Code& code) {
  CallFrame frame;
  for (; !frame.result && size_t(frame.index) < code.size(); ++frame.index) {
    const auto* token = dynamic_cast<const Token*>(code[size_t(frame.index)].get());
    if (!token) throw Engine::CastError(code[size_t(frame.index)]->Name() + " cannot run.");
    token->Evaluate(frame);
  }
  return frame.result;
}

// ---- Printing

std::string ExperimentPrinter::Print(const ExpressionList& expressions) {
  _text.clear();
  _index = 0;
  PrintLines(expressions);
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
  const auto& block = dynamic_cast<const BlockExpression&>(expression);
  _text += "IF ";
  PrintNode(*block.condition);
  _text += " THEN\n";
  PrintLines(block.block);
  _text += "ELSE\n";
  PrintLines(block.elseBlock);
  _text += "ENDIF";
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
