#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "RuleSystem/Test/Definitions.h"

namespace Kelbo::RuleSystem::Test {

// The names of a block, inside those of the blocks around it.
class Environment {
 public:
  explicit Environment(std::shared_ptr<Environment> outer = nullptr) : parent(std::move(outer)) {}
  const std::shared_ptr<Environment> parent;

  // From the innermost scope that has the name; nothing if none has.
  RuleValue Get(const std::string& name);
  void Add(const std::string& name, RuleValue value) { _data.Set(name, std::move(value)); }
  // Where the name is, or else here.
  void Set(const std::string& name, RuleValue value);
  Environment& GetRoot() { return parent ? parent->GetRoot() : *this; }
  void Clear() { _data.Clear(); }
  // Inner ones first, each once.
  std::vector<std::string> Names() const;

 private:
  RuleValue* Find(const std::string& name);

  Engine::OrderedMap<std::string, RuleValue> _data;
};

struct Function {
  std::string name;
  std::vector<TokenPtr> code;  // operands stand before what takes them
};

// Runs programs: each token works on the stack, and leaves a `Message` there for all else.
class Interpreter {
 public:
  // "Main", of all statements that are no function, comes first.
  static std::vector<Function> Process(const ExpressionList& expressions);
  // What the first one returns, if it does. Nothing is left of a run that failed.
  static std::optional<RuleValue> Interpret(const std::vector<Function>& functions);
};

// Writes parse trees, each node with its number.
class ExperimentPrinter {
 public:
  // These stand after their operand.
  explicit ExperimentPrinter(TokenDefinitions postfixTokens) : _postfixTokens(std::move(postfixTokens)) {}
  std::string Print(const ExpressionList& expressions);
  // Its numbers go on from those before.
  std::string Print(const Expression& expression);

 private:
  void PrintLines(const ExpressionList& expressions);
  void PrintNode(const Expression& expression);
  void PrintOperands(const SimpleExpression& expression);

  const TokenDefinitions _postfixTokens;
  std::string _text;
  int _index = 0;
};

}  // namespace Kelbo::RuleSystem::Test
