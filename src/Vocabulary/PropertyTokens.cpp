#include "Vocabulary/PropertyTokens.h"

#include <algorithm>
#include <typeindex>
#include <unordered_set>

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Text/Compare.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/DeprecatedParameterType.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Ref;

std::string ReadText(const TokenData& data) {
  return data.value.GetKind() == Engine::Value::Kind::Text ? data.value.AsText() : "";
}

// ---- Their tokens. They keep the GUID, so that nothing is lost when what it names is
// gone; the thing itself belongs to the game.

class PropertyToken final : public Token {
 public:
  explicit PropertyToken(const TokenDefinition& definition, bool usePropertyIcon = false,
                         Property* named = nullptr)
      : Token(definition), property(named), _usePropertyIcon(usePropertyIcon) {
    if (named) _guid = named->guid;
  }
  Ref<Property> property;

  std::string Name() const override {
    return property ? property->handlerName : _guid.empty() ? "" : Unavailable;
  }
  std::string ValueString() const override { return Name(); }
  std::string ComparisonString() const override { return _guid; }  // rules may share a name
  std::shared_ptr<Engine::Sprite> Icon() const override {
    return _usePropertyIcon && property && property->icon ? property->icon : Token::Icon();
  }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override {
    _guid = ReadText(data);
    property = library.GetRuntime<Property>(_guid).get();
  }
  void WriteTo(TokenData& data) const override {
    Token::WriteTo(data);
    data.value = _guid;
  }
  RuleType Type() const { return property ? RuleType::PropertyType(*property) : RuleType::Error; }

 private:
  std::string _guid;
  bool _usePropertyIcon;
};

class ParameterToken final : public Token {
 public:
  ParameterToken(const TokenDefinition& definition, Ref<RuntimeLibrary> library,
                 ParameterType* named = nullptr)
      : Token(definition), _library(library), _type(named) {
    if (named) guid = named->guid;
  }
  std::string guid;

  // Null once it is deleted, though instances that were made before still hold it.
  ParameterType* Type() const {
    const bool isKept =
        _type && _library && _library->GetRuntimeWithoutException<RuntimeBase>(guid).get() == _type.Get();
    return isKept ? _type.Get() : nullptr;
  }

  std::string Name() const override {
    const ParameterType* type = Type();
    return type ? type->displayName : guid.empty() ? "" : Unavailable;
  }
  std::string ValueString() const override { return Name(); }
  std::string ComparisonString() const override { return guid; }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override {
    guid = ReadText(data);
    _library = &library;
    _type = library.GetRuntimeWithoutException<ParameterType>(guid).get();
    // A running rule relies on its place; only damaged or hostile lines name it.
    const bool isForbidden =
        _type && library.rulePrototype && library.rulePrototype->IsInternalParameter(*_type);
    if (_type && !isForbidden) return;
    Engine::Log::Warning("Token of parameter type not found: " + guid + " ");
    _type = nullptr;
    if (isForbidden) guid.clear();
  }
  void WriteTo(TokenData& data) const override {
    Token::WriteTo(data);
    data.value = guid;
  }
  RuleType ValueType() const {
    const ParameterType* type = Type();
    return type ? type->GetRuleType() : RuleType::Error;
  }

 private:
  Ref<RuntimeLibrary> _library;
  Ref<ParameterType> _type;
};

bool IsEquivalent(const RuleType& type, const RuleType& other) {
  return !(type == RuleType::Error) && RuleType::AreEquivalent(type, other);
}

bool HasPerInstanceParameter(const Property& property) {
  return std::ranges::any_of(property.ParameterTypes(), [](const auto& type) { return type->isPerInstance; });
}

template <class T>
bool Contains(const std::vector<std::shared_ptr<T>>& list, const T& wanted) {
  return std::ranges::any_of(list, [&](const auto& each) { return each.get() == &wanted; });
}

// ---- A property kind as a value

class AnyPropertyTokenDefinition final : public LiteralTokenDefinition {
 public:
  Ref<RuntimeLibrary> library;

  RuleType Type() const override { return RuleType::Make<Property>(); }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType>) const override {
    const auto* named = dynamic_cast<const PropertyToken*>(&token);
    return named ? named->Type() : RuleType::Error;
  }
  // Rules first, then what else has values of an instance's own; each by name.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override {
    const Tokens& line = dynamic_cast<TokenFactory&>(factory).currentExpression;
    const auto* last =
        line.empty() ? nullptr : dynamic_cast<const FunctionTokenDefinition*>(&line.back()->Definition());
    if (!last || !last->TakesProperty()) return {};
    std::vector<std::shared_ptr<Property>> rules, others;
    for (const auto& property : library->GetRuntimes<Property>())
      if (property == library->rulePrototype)
        continue;  // no instance has it
      else if (dynamic_cast<const Rule*>(property.get()))
        rules.push_back(property);
      else if (HasPerInstanceParameter(*property))
        others.push_back(property);
    std::vector<TokenPtr> tokens;
    for (auto* group : {&rules, &others}) {
      std::ranges::stable_sort(*group, Engine::AlphabeticalLess(), &Property::handlerName);
      for (const auto& property : *group)
        tokens.push_back(std::make_shared<PropertyToken>(*this, true, property.get()));
    }
    return tokens;
  }
  TokenPtr CreateToken() const override { return std::make_shared<PropertyToken>(*this, true); }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    context.Push(static_cast<const PropertyToken&>(token).property);
  }
};

// ---- Parameters

class ParameterTokenDefinition : public TokenDefinition {
 public:
  Ref<RuntimeLibrary> library;

  TokenPtr CreateToken() const override { return std::make_shared<ParameterToken>(*this, library); }
  // Those that players gave to the edited rule.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override {
    std::vector<TokenPtr> tokens;
    for (const auto& type : dynamic_cast<TokenFactory&>(factory).rule->PublicParameterTypes())
      tokens.push_back(std::make_shared<ParameterToken>(*this, library, type.get()));
    return tokens;
  }

 protected:
  static RuleType ValueType(const IToken& token) {
    return dynamic_cast<const ParameterToken&>(token).ValueType();
  }
  static bool Fits(const IToken& token, const RuleType& value) {
    return IsEquivalent(value, ValueType(token));
  }
  static const std::string& Guid(const Token& token) {
    return static_cast<const ParameterToken&>(token).guid;
  }
  // What is hidden is an ability's own memory.
  static bool IsWritable(const ParameterType& type) { return !type.isReadOnly && !type.IsHidden(); }
  // Those of the property before them that instances have of their own.
  std::vector<TokenPtr> OfProperty(ITokenFactory& factory, bool withReadOnly) const {
    const auto& place = dynamic_cast<TokenFactory&>(factory);
    std::vector<TokenPtr> tokens;
    if (const Ref<Property> property = place.currentExpressionType.GetProperty())
      for (const auto& type : property->ParameterTypes())
        if (type->isPerInstance && (withReadOnly || IsWritable(*type)) &&
            !place.rule->IsInternalParameter(*type))
          tokens.push_back(std::make_shared<ParameterToken>(*this, library, type.get()));
    return tokens;
  }
};

class GetParameterTokenDefinition final : public ParameterTokenDefinition {
 public:
  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
  }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override {
    const bool fits = input.size() == 1 && input[0].GetKind() == RuleType::Kind::Property;
    return fits ? ValueType(token) : RuleType::Error;
  }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override {
    return OfProperty(factory, true);
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    context.Push(context.Pop<Ref<InstanceProperty>>()->GetParameter(Guid(token)));
  }
};

class SetParameterTokenDefinition final : public ParameterTokenDefinition {
 public:
  int GetPrecedence() const override { return int(Precedence::Action); }
  int ArgumentCount() const override { return 2; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<BinaryOperatorParselet>());
  }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override {
    const bool fits =
        input.size() == 2 && input[0].GetKind() == RuleType::Kind::Property && Fits(token, input[1]);
    return fits ? RuleType::Void : RuleType::Error;
  }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override {
    return OfProperty(factory, false);
  }
  bool HasResult() const override { return false; }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    const RuleValue value = context.Pop<RuleValue>();
    context.Pop<Ref<InstanceProperty>>()->SetParameter(Guid(token), value);
  }
};

class GetLocalParameterTokenDefinition final : public ParameterTokenDefinition {
 public:
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<LiteralParselet>());
  }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType>) const override {
    return ValueType(token);
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    context.Push(context.GetInstanceRule().GetParameter(Guid(token)));
  }
};

class SetLocalParameterTokenDefinition final : public ParameterTokenDefinition {
 public:
  int GetPrecedence() const override { return int(Precedence::Prefix); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PrefixOperatorParselet>());
  }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override {
    return input.size() == 1 && Fits(token, input[0]) ? RuleType::Void : RuleType::Error;
  }
  bool HasResult() const override { return false; }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    context.GetInstanceRule().SetParameter(Guid(token), context.Pop<RuleValue>());
  }
};

// The game's own instance stands for it.
Instance* TargetOf(const RuleValue& value) {
  if (value.GetValueType() == Engine::Class::Of<Instance>()) return value.GetValue<Ref<Instance>>().Get();
  const Ref<Game> game = value.GetValue<Ref<Game>>();
  const auto entity = game->Entities().GetFirstWithProperty<PropertyTagGame>();
  return entity ? Ref<Stage>(game->GetStage())->FindFirst(*entity) : nullptr;
}

}  // namespace

const ParameterType* ChangedSetting(const Token& token) {
  const auto* named = dynamic_cast<const ParameterToken*>(&token);
  return named && typeid(named->Definition()) == typeid(SetParameterTokenDefinition) ? named->Type()
                                                                                     : nullptr;
}

// ---- The component of an instance

void GetPropertyTokenDefinition::Describe(Engine::Fields<GetPropertyTokenDefinition>& f) {
  f.Base<TokenDefinition>()
      .Field("possibleProperties", &GetPropertyTokenDefinition::possibleProperties)
      .Field("ignoreProperties", &GetPropertyTokenDefinition::ignoreProperties);
}

void GetPropertyTokenDefinition::Initialize() {
  std::unordered_set<std::type_index> taken;
  for (const auto& entry : library->GetRuntimes<FunctionTokenDefinition>()) {
    const auto* type = entry->Signatures().front().parameters.front().InternalType();
    if (type && !entry->IsHidden()) taken.insert(*type);
  }
  for (const auto& property : library->GetRuntimes<Property>())
    if (taken.contains(property->GetInstanceType().Type()) && !Contains(possibleProperties, *property) &&
        !dynamic_cast<const Rule*>(property.get()))
      possibleProperties.push_back(property);
}

void GetPropertyTokenDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
}

RuleType GetPropertyTokenDefinition::EvaluateType(const IToken& token,
                                                  std::span<const RuleType> input) const {
  const bool fits = input.size() == 1 && (IsEquivalent(input[0], RuleType::Make<Instance>()) ||
                                          IsEquivalent(input[0], RuleType::Make<Game>()));
  return fits ? dynamic_cast<const PropertyToken&>(token).Type() : RuleType::Error;
}

bool GetPropertyTokenDefinition::IsApplicable(const Property& property) const {
  if (dynamic_cast<const Rule*>(&property)) return true;
  if (Contains(ignoreProperties, property)) return false;
  return Contains(possibleProperties, property) || HasPerInstanceParameter(property);
}

std::vector<TokenPtr> GetPropertyTokenDefinition::CreatePossibleTokens(ITokenFactory& factory) const {
  const auto& place = dynamic_cast<TokenFactory&>(factory);
  const RuleType& type = place.currentExpressionType;
  std::vector<TokenPtr> tokens;
  const auto offer = [&](Property& property) {
    tokens.push_back(std::make_shared<PropertyToken>(*this, false, &property));
  };

  Ref<Entity> entity = type.GetKind() == RuleType::Kind::Instance ? type.GetEntity() : nullptr;
  // A stored line does not know whose "this" is, but the editor does.
  if (!entity && type.GetKind() == RuleType::Kind::Instance && place.instance)
    entity = &place.instance->GetEntity();
  if (entity) {
    for (const auto& state : entity->Properties())
      if (const auto& property = state->GetProperty(); property && IsApplicable(*property)) offer(*property);
  } else if (IsEquivalent(type, RuleType::Make<Game>())) {
    if (const auto game = library->entities.GetFirstWithProperty<PropertyTagGame>())
      for (const auto& state : game->Properties())
        if (dynamic_cast<const Rule*>(state->GetProperty().get())) offer(*state->GetProperty());
  } else if (IsEquivalent(type, RuleType::Make<Instance>())) {
    for (const auto& property : possibleProperties) offer(*property);
  }
  return tokens;
}

TokenPtr GetPropertyTokenDefinition::CreateToken() const { return std::make_shared<PropertyToken>(*this); }

void GetPropertyTokenDefinition::Evaluate(EvaluationContext& context, const Token& token) const {
  const Instance* target = TargetOf(context.Pop<RuleValue>());
  const auto& property = static_cast<const PropertyToken&>(token).property;
  context.Push(Ref<InstanceProperty>(target ? property->GetInstanceProperty(*target) : nullptr));
}

void RegisterPropertyTokens(Vocabulary& words) {
  const auto library = words.assets.Get<RuntimeLibrary>();
  words.Category("Properties");
  words.Add<GetPropertyTokenDefinition>(
      {"df24782f-783c-4c0f-a534-818c9ba62a91", "GetPropertyTokenDefinition", "property"},
      [&](auto& entry) { entry.library = library.get(); });
  words.Add<AnyPropertyTokenDefinition>(
      {"0cd6d95d-8573-476f-bb47-5fdf2e044522", "AnyPropertyTokenDefinition", "any property"},
      [&](auto& entry) { entry.library = library.get(); });
  const auto knowsLibrary = [&](ParameterTokenDefinition& entry) { entry.library = library.get(); };
  words.Add<GetParameterTokenDefinition>(
      {"1bd4f909-f589-4a53-a6cb-100040f9623e", "GetParameterTokenDefinition", "setting"}, knowsLibrary);
  words.Add<SetParameterTokenDefinition>(
      {"379c82f3-eff8-4ee8-b144-ba72688c4dc9", "SetParameterTokenDefinition", "change setting"},
      knowsLibrary);
  words.Add<GetLocalParameterTokenDefinition>(
      {"9e94f28c-5f2f-41fa-9564-5940177a2284", "GetLocalParameterTokenDefinition", "own setting"},
      knowsLibrary);
  words.Add<SetLocalParameterTokenDefinition>(
      {"ccbe1ae4-4ba4-42b9-bf3a-6f7f5be3f229", "SetLocalParameterTokenDefinition", "change own setting"},
      knowsLibrary);
}

}  // namespace Kelbo
