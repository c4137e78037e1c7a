/*
 * Ties a text field to the parser, interpreter and printer of the test language. Evaluate parses
 * and type-checks the whole input, shows its tree, then runs it and shows what it returns. Apart
 * from that, OnUpdate watches the caret and lists the words that could come next. Both paths share
 * one parser, which is loaded anew for each use.
 */
#include "RuleSystem/Test/RuleSystemExperiment.h"

#include <algorithm>

#include "Engine/Core/Log.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"

namespace Kelbo::RuleSystem::Test {
namespace {

// Leaves out any thought of place: every token that an entry can make is offered, and FindFitting
// sorts out by type those that do not fit.
class AnyPlaceFactory final : public ITokenFactory {
 public:
  std::vector<TokenPtr> CreateTokens(const ITokenDefinition& definition) override {
    return definition.CreatePossibleTokens(*this);
  }
};

// The whole line is typed with each word that could stand at its end.
std::vector<TokenPtr> FindFitting(Parser& parser, ParsingErrorStrategyExtract& errorStrategy,
                                  std::vector<TokenPtr> line, int precedence) {
  // The empty token holds the place of the word to come, so that the parser reports an error there
  // with its candidates.
  line.push_back(std::make_shared<EmptyToken>(precedence));
  // The strategy is used for many precedences in turn; without this, front() below would still be
  // an error from an earlier one.
  errorStrategy.ClearErrors();
  parser.Load(std::move(line), errorStrategy);
  const ExpressionPtr expression = parser.ParseNextExpression();
  if (errorStrategy.Errors().empty()) return {};
  ErrorToken& error = *errorStrategy.Errors().front();
  std::vector<TokenPtr> fitting;
  for (const TokenPtr& candidate : error.possibleTokens) {
    // The error token is part of the expression, so each candidate is put in its place and the
    // whole is typed again without parsing.
    error.currentOverride = candidate.get();
    if (!(expression->EvaluateType() == RuleType::Error)) fitting.push_back(candidate);
  }
  return fitting;
}

}  // namespace

// The printer needs each entry that is parsed as a postfix operator, here inc and semicolon; one
// left out would be printed before its operand.
RuleSystemExperiment::RuleSystemExperiment()
    : _parser(Definitions::Get().supportedTokens, Definitions::Get().semicolon.CreateToken()),
      _printer({&Definitions::Get().inc, &Definitions::Get().semicolon}) {}

void RuleSystemExperiment::Evaluate() { ParseExpression(input->Text()); }

ExpressionList RuleSystemExperiment::Parse(const std::string& text) {
  ParsingErrorStrategyThrow strategy;
  _parser.Load(Lexer::Read(text), strategy);
  ExpressionList statements = _parser.ParseAll();
  // All statements are checked before any runs, so a type error in the last one keeps the first
  // from running too.
  for (const ExpressionPtr& statement : statements)
    if (statement->EvaluateType() == RuleType::Error) throw ParsingException("Type Error");
  return statements;
}

void RuleSystemExperiment::ParseExpression(const std::string& text) {
  tokensText->SetText("");
  errorText->SetText("");
  try {
    const ExpressionList statements = Parse(text);
    // Shown before the run, so the tree stays visible if the run fails.
    tokensText->SetText(_printer.Print(statements));
    // Without a returned value the field stays empty.
    if (const auto result = Interpreter::Interpret(Interpreter::Process(statements)))
      errorText->SetText("RESULT: " + result->ToText());
  } catch (const ParsingException& error) {
    // Only parsing and type errors reach the user; whatever else is thrown, by a run for instance,
    // goes to the log.
    errorText->SetText(std::string("ERROR: ") + error.what());
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
}

void RuleSystemExperiment::OnUpdate() {
  const int caret = input->Caret();
  // Stores the new position and compares the old one in one step, so the costly search runs only
  // when the caret has moved.
  if (caret == std::exchange(_lastCaretPosition, caret)) return;
  UpdateAutoComplete(Engine::Utf16Substring(input->Text(), 0, caret));
}

void RuleSystemExperiment::UpdateAutoComplete(const std::string& text) {
  // Cleared first: if the text holds a word that the lexer refuses, the exception is logged and no
  // old words remain.
  autoCompleteText->SetText("");
  try {
    AnyPlaceFactory factory;
    ParsingErrorStrategyExtract strategy(factory);
    std::vector<std::string> names;
    // A word may fit at several precedences but is listed once, where it first appeared. The text
    // is read again each time because FindFitting uses up its tokens.
    for (int precedence = 0; precedence < int(Precedence::Max); ++precedence)
      for (const TokenPtr& token : FindFitting(_parser, strategy, Lexer::Read(text), precedence))
        if (std::ranges::find(names, token->Name()) == names.end()) names.push_back(token->Name());
    autoCompleteText->SetText(Engine::Join(names, ", "));
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
}

}  // namespace Kelbo::RuleSystem::Test
