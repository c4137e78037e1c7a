#pragma once

#include "Engine/Scene/Component.h"
#include "RuleSystem/Test/Interpreter.h"

namespace Engine {
class Label;
class TextField;
}  // namespace Engine

namespace Kelbo::RuleSystem::Test {

// A workbench for the parser: shows how a typed program is parsed, what it gives and
// what could come next.
class RuleSystemExperiment final : public Engine::Component {
 public:
  RuleSystemExperiment();

  // ---- Set by the scene
  Engine::Ref<Engine::TextField> input;
  Engine::Ref<Engine::Label> tokensText;
  Engine::Ref<Engine::Label> errorText;  // or the result
  Engine::Ref<Engine::Label> autoCompleteText;

  // Of the whole text.
  void Evaluate();
  void ParseExpression(const std::string& text);
  void UpdateAutoComplete(const std::string& text);

  void OnStart() override { ParseExpression(""); }
  void OnUpdate() override;

 private:
  // Throws ParsingException, also where the types do not fit.
  ExpressionList Parse(const std::string& text);

  Parser _parser;
  ExperimentPrinter _printer;
  int _lastCaretPosition = 0;
};

}  // namespace Kelbo::RuleSystem::Test
