#pragma once

#include <algorithm>
#include <memory>
#include <sstream>
#include <string>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Value.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/RuntimeEvaluator.h"
#include "RuleSystem/VariableTokens.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RegisterStorage.h"
#include "Vocabulary/RegisterRuleSystem.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {

// Writes rules as text:
//
//   set x 1
//   while x < 10
//     set x x + 1
//   end
//
// A word is an entry's text (with _ for a space), a number, 'text', true, false, #n for
// the result of line n, call:name, entry:value as it is stored (x,y,z for a vector,
// field=text for a record), or else a variable.
class RuleWriter {
 public:
  // Before the library knows its words.
  explicit RuleWriter(Engine::AssetStore& assets) : _assets(assets) {
    Vocabulary(assets)
        .Function({"cf7a3f2e-33a8-4a1a-9f5e-8b7a1f3f9d11", "Report", "report"},
                  [this](const RuleValue& value) { reported += value.ToText() + " "; })
        .Prefix(Precedence::Min);
  }

  std::string reported;  // what rules said with `report`

  std::shared_ptr<Rule> NewRule(const std::string& page) {
    auto rule = Library().rulePrototype->Clone();
    rule->AddFunction(std::make_shared<Function>(Segments(page)));
    return rule;
  }
  void AddCallable(Rule& rule, const std::string& name, const std::string& page) {
    rule.AddFunction(std::make_shared<Callable>(name, name, rule.defaultCallableReturnType, Segments(page)));
  }

  SegmentList Segments(const std::string& page) {
    std::istringstream lines(page);
    return Block(lines).first;
  }

  Tokens Line(const std::string& text) {
    std::istringstream words(text);
    Tokens tokens;
    for (std::string word; words >> word;) {
      bool isName = !tokens.empty() && &tokens.back()->Definition() == &Entry("SetVariableActionDefinition");
      tokens.push_back(Word(word, isName));
    }
    return tokens;
  }

  const TokenDefinition& Entry(const std::string& name) { return *_assets.Get<TokenDefinition>(name); }

 private:
  RuntimeLibrary& Library() { return *_assets.Get<RuntimeLibrary>(); }

  // The segments up to END or ELSE, and which of them it was.
  std::pair<SegmentList, std::string> Block(std::istringstream& lines) {
    SegmentList list;
    auto& ifToken = dynamic_cast<const IfTokenDefinition&>(Entry("IfTokenDefinition"));
    auto& whileToken = dynamic_cast<const WhileTokenDefinition&>(Entry("WhileTokenDefinition"));
    for (std::string text; std::getline(lines, text);) {
      std::istringstream line(text);
      std::string first, rest;
      line >> first;
      std::getline(line, rest);
      if (first.empty()) continue;
      if (first == "end" || first == "else") return {list, first};
      if (first == "while") {
        list.AddSegment(
            std::make_shared<WhileSegment>(whileToken, *whileToken.endToken, Line(rest), Block(lines).first));
      } else if (first == "if") {
        auto [thenBranch, end] = Block(lines);
        SegmentList elseBranch;
        if (end == "else") elseBranch = Block(lines).first;
        list.AddSegment(std::make_shared<ConditionSegment>(ifToken, *ifToken.elseToken, *ifToken.endToken,
                                                           Line(rest), thenBranch, elseBranch));
      } else {
        list.AddSegment(std::make_shared<LineSegment>(Line(text)));
      }
    }
    return {list, ""};
  }

  template <class Definition, class T>
  std::shared_ptr<Token> Literal(const std::string& entry, T value) {
    return dynamic_cast<const Definition&>(Entry(entry)).CreateTokenWithValue(std::move(value));
  }

  static Engine::Value Stored(const std::string& text) {
    if (!text.empty() && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; }))
      return std::stoi(text);
    if (const size_t at = text.find('='); at != std::string::npos)
      return Engine::Value::Map{{text.substr(0, at), text.substr(at + 1)}};
    float x, y, z;
    if (std::sscanf(text.c_str(), "%f,%f,%f", &x, &y, &z) != 3) return text;
    return Engine::Value::Map{{"x", x}, {"y", y}, {"z", z}};
  }

  std::shared_ptr<Token> Word(std::string word, bool isName) {
    if (isName) return Literal<IdentifierTokenDefinition>("IdentifierTokenDefinition", Identifier{word});
    if (std::isdigit(word[0]) || (word.size() > 1 && word[0] == '-'))
      return Literal<NumberTokenDefinition>("NumberTokenDefinition", Number(std::stof(word)));
    if (word == "true" || word == "false")
      return Literal<BooleanTokenDefinition>("BooleanTokenDefinition", word == "true");
    if (word[0] == '\'')
      return Literal<StringTokenDefinition>("StringTokenDefinition", word.substr(1, word.size() - 2));
    if (word[0] == '#') {
      auto token = std::make_shared<GetActionResultToken>(Entry("GetActionResultTokenDefinition"));
      token->actionIndex = std::stoi(word.substr(1));
      return token;
    }
    if (word.starts_with("call:")) {
      auto token = std::make_shared<CallToken>(Entry("CallTokenDefinition"));
      token->callableGuid = token->callableName = word.substr(5);
      token->type = RuleType::Number;
      return token;
    }
    const size_t colon = word.find(':');
    if (colon != std::string::npos) {
      const auto token = Word(word.substr(0, colon), false);
      token->ReadFrom({{}, "", Stored(word.substr(colon + 1))}, Library());
      return token;
    }
    std::replace(word.begin(), word.end(), '_', ' ');
    for (const auto& entry : Library().GetRuntimes<TokenDefinition>())
      if (entry->displayName == word) return std::dynamic_pointer_cast<Token>(entry->CreateToken());
    return std::make_shared<GetVariableToken>(Entry("GetVariableTokenDefinition"), word, RuleType::Any);
  }

  Engine::AssetStore& _assets;
};

// A program that knows rules and little else.
struct RuleProgram {
  RuleProgram() {
    RegisterStorage(app.assets);
    RegisterRuleSystem(app.assets);
  }
  Engine::App app;
};

// Compiles such rules and runs them without a scene.
class RuleRunner : public RuleProgram, public RuleWriter {
 public:
  RuleRunner() : RuleWriter(app.assets) {
    app.assets.Link();
    library = app.assets.Get<RuntimeLibrary>();
    library->Initialize();
    processor = app.assets.Get<RuleProcessor>();
    log = app.assets.Get<RuleSystemLog>();
    log->OnPlaytest(true);
  }

  std::shared_ptr<RuntimeLibrary> library;
  std::shared_ptr<RuleProcessor> processor;
  std::shared_ptr<RuleSystemLog> log;
  RuntimeEvaluator evaluator;
  std::vector<Engine::Ref<InstanceRule>> placed;

  // Compiles all rules and gives this one to a new instance.
  InstanceRule& Place(const std::shared_ptr<Rule>& rule, const char* name = "Crate") {
    if (!library->ContainsRuntime(rule->guid)) library->AddCustomRuntime(rule);
    auto entity = Entity::Create();
    entity->guid = Engine::NewGuid();
    entity->entityName = name;
    entity->AddProperty(rule);
    library->entities.AddEntity(entity);
    processor->ProcessRules(*library);
    auto& instance = app.scenes.Active().Create(name).AddComponent<Instance>();
    instance.Initialize({name, entity->guid, name, {}, {}, Engine::Vector3::One, true}, entity);
    for (const auto& state : entity->Properties()) state->GetProperty()->Apply(instance, *state);
    instance.ReloadInstance();
    return *placed.emplace_back(instance.GetProperty<InstanceRule>());
  }
  // Runs the rules of all instances.
  std::string Run(int frames = 1, float seconds = 0.25f) {
    reported.clear();
    for (int i = 0; i < frames; ++i) {
      app.RunFrame(seconds);
      for (const auto& rule : placed) rule->RunPages(evaluator, log.get());
      if (frames > 1) reported += "| ";
    }
    return reported;
  }
};

}  // namespace Kelbo
