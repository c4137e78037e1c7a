#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "RuleSystem/EvaluationContext.h"
#include "RuleSystem/TokenDefinition.h"

// The entries that most of the vocabulary is made of, and what turns a lambda into one.
namespace Kelbo {

// How the machine calls an entry. The result may stand in the place of an operand.
struct RuleCall {
  using Code = void (*)(const void* data, EvaluationContext& context, const RuleValue* const* operands,
                        RuleValue& result);
  Code code = nullptr;
  std::shared_ptr<const void> data;
};

namespace EntryTypes {

// Objects are taken as `Instance&`, which throws for an absent one, or as
// `Ref<Instance>` or `shared_ptr<Tags>`; texts and records as values or constant references.
template <class A>
constexpr bool isObject = std::is_reference_v<A> &&
                          (std::derived_from<std::remove_cvref_t<A>, Engine::Trackable> ||
                           std::derived_from<std::remove_cvref_t<A>, RuleObject>);

const std::string& TextOf(const RuleValue& value);  // an absent one is empty
[[noreturn]] void ThrowAbsent(const std::type_info& type);

template <class A>
decltype(auto) Read(const RuleValue& value) {
  using Plain = std::remove_cvref_t<A>;
  if constexpr (std::same_as<Plain, RuleValue>) {
    return (value);
  } else if constexpr (std::same_as<Plain, std::string>) {
    return TextOf(value);
  } else if constexpr (isObject<A>) {
    // The value, which the stack holds, keeps the object.
    if constexpr (std::derived_from<Plain, RuleObject>) {
      std::shared_ptr<Plain> object = value.GetValue<std::shared_ptr<Plain>>();
      if (!object) ThrowAbsent(typeid(Plain));
      return static_cast<Plain&>(*object);
    } else {
      return static_cast<Plain&>(*value.GetValue<Engine::Ref<Plain>>());
    }
  } else {
    return value.GetValue<Plain>();
  }
}

template <class A>
RuleType TypeOf() {
  static_assert(!PlainNumber<std::remove_cvref_t<A>>, "The numbers of rules are of the class Number.");
  if constexpr (std::is_void_v<A>)
    return RuleType::Void;
  else if constexpr (std::same_as<std::remove_cvref_t<A>, RuleValue>)
    return RuleType::Any;
  else if constexpr (isObject<A>)
    return RuleType::Make<Engine::Ref<std::remove_cvref_t<A>>>();
  else
    return RuleType::Make<std::remove_cvref_t<A>>();
}

template <class F, class R, class... A>
struct Caller {
  static constexpr int count = sizeof...(A);
  static Signature GetSignature() { return {{TypeOf<A>()...}, TypeOf<R>()}; }
  static void Call(const void* data, EvaluationContext&, const RuleValue* const* operands,
                   RuleValue& result) {
    Invoke(*static_cast<const F*>(data), operands, result, std::index_sequence_for<A...>());
  }
  template <size_t... I>
  static void Invoke(const F& call, const RuleValue* const* operands, RuleValue& result,
                     std::index_sequence<I...>) {
    if constexpr (std::is_void_v<R>)
      call(Read<A>(*operands[I])...);
    else
      result = RuleValue::Create<std::remove_cvref_t<R>>(call(Read<A>(*operands[I])...));
  }
};
// A lambda may take the context first, which is no operand.
template <class F, class R, class... A>
struct Caller<F, R, EvaluationContext&, A...> {
  static constexpr int count = sizeof...(A);
  static Signature GetSignature() { return {{TypeOf<A>()...}, TypeOf<R>()}; }
  static void Call(const void* data, EvaluationContext& context, const RuleValue* const* operands,
                   RuleValue& result) {
    Invoke(*static_cast<const F*>(data), context, operands, result, std::index_sequence_for<A...>());
  }
  template <size_t... I>
  static void Invoke(const F& call, EvaluationContext& context, const RuleValue* const* operands,
                     RuleValue& result, std::index_sequence<I...>) {
    if constexpr (std::is_void_v<R>)
      call(context, Read<A>(*operands[I])...);
    else
      result = RuleValue::Create<std::remove_cvref_t<R>>(call(context, Read<A>(*operands[I])...));
  }
};

template <class F, class R, class... A>
Caller<F, R, A...> CallerOf(R (F::*)(A...) const);

template <class F>
using CallerFor = decltype(CallerOf<F>(&F::operator()));

}  // namespace EntryTypes

// For entries that give back an object that they were given.
template <class T>
const std::shared_ptr<T>& Needed(const std::shared_ptr<T>& object) {
  if (!object) EntryTypes::ThrowAbsent(typeid(T));
  return object;
}

template <class F>
RuleCall MakeRuleCall(F call) {
  return {&EntryTypes::CallerFor<F>::Call, std::make_shared<const F>(std::move(call))};
}
template <class F>
Signature SignatureOf() {
  return EntryTypes::CallerFor<F>::GetSignature();
}

// Operations on numbers and truths that the machine does by itself; for other values
// it calls the entry.
enum class FastOperation : uint8_t {
  None,
  Add,
  Subtract,
  Multiply,
  Divide,
  Less,
  LessOrEqual,
  Greater,
  GreaterOrEqual,
  NotEqual,
  Equals,
  And,
  Or,
  Not
};

// Typed by fixed signatures; the first that matches wins.
class StaticTypeTokenDefinition : public TokenDefinition {
 public:
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  const std::vector<Signature>& Signatures() const { return _signatures; }

 protected:
  std::vector<Signature> _signatures;
};

// A function or action of one to six operands, made from a lambda. It stands after
// its first operand; a prefix function before its only one.
class FunctionTokenDefinition final : public StaticTypeTokenDefinition {
 public:
  static void Describe(Engine::Fields<FunctionTokenDefinition>& f);
  using TypeRule = std::function<RuleType(std::span<const RuleType> input)>;
  using Offer =
      std::function<std::vector<TokenPtr>(const FunctionTokenDefinition& entry, ITokenFactory& factory)>;

  template <class F>
  void SetCall(F call) {
    SetCall(MakeRuleCall(std::move(call)), SignatureOf<F>());
  }

  // ---- What differs from the usual, to be chained
  FunctionTokenDefinition& Binds(Precedence precedence) {
    _precedence = precedence;
    return *this;
  }
  // Written before its operand.
  FunctionTokenDefinition& Prefix(Precedence precedence = Precedence::Function) {
    _isPrefix = true;
    return Binds(precedence);
  }
  FunctionTokenDefinition& Fast(FastOperation operation) {
    _fast = operation;
    return *this;
  }
  // It may set the context's `flowControlCommand`. While the page waits, it is asked again in
  // each frame, with the operands that it had.
  FunctionTokenDefinition& Waits() {
    _canWait = true;
    return *this;
  }
  // It does something before it gives its result.
  FunctionTokenDefinition& AlsoActs() {
    _alsoActs = true;
    return *this;
  }
  // A condition with it is asked again if the rule's instance is destroyed later in the frame.
  FunctionTokenDefinition& AsksForEnd() {
    _isQuestionForEnd = true;
    return *this;
  }
  // In place of the signature.
  FunctionTokenDefinition& Types(TypeRule rule) {
    _typeRule = std::move(rule);
    return *this;
  }
  FunctionTokenDefinition& Types(Signature signature) {
    _signatures = {std::move(signature)};
    return *this;
  }
  // The result is an instance, or a list of them, of the entity that this operand's
  // type names.
  FunctionTokenDefinition& OfEntity(size_t operand = 0);
  // In place of the one default token.
  FunctionTokenDefinition& Offers(Offer offer) {
    _offer = std::move(offer);
    return *this;
  }

  bool IsPrefix() const { return _isPrefix; }
  bool IsQuestionForEnd() const { return _isQuestionForEnd; }
  int GetPrecedence() const override { return int(_precedence); }
  int ArgumentCount() const override { return int(_signatures.front().parameters.size()); }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  bool HasResult() const override { return !(_signatures.front().result == RuleType::Void); }
  // Its last operand is any kind of property: the editor offers them after it, and only there.
  bool TakesProperty() const;
  bool CanWait() const override { return _canWait; }
  bool Acts() const override { return _alsoActs || !HasResult(); }
  void Evaluate(EvaluationContext& context, const Token& token) const override;
  void Compile(CodeWriter& code, const Token& token) const override;

 private:
  void SetCall(RuleCall call, Signature signature);

  RuleCall _call;
  FastOperation _fast = FastOperation::None;
  Precedence _precedence = Precedence::Function;
  bool _isPrefix = false;
  bool _isQuestionForEnd = false;
  bool _canWait = false;
  bool _alsoActs = false;
  TypeRule _typeRule;
  Offer _offer;
};

// An operator between two operands, with an overload for each pair of types.
class OperatorTokenDefinition final : public StaticTypeTokenDefinition {
 public:
  static void Describe(Engine::Fields<OperatorTokenDefinition>& f);

  // Operands are numbers, vectors, truths or texts.
  template <class F>
  OperatorTokenDefinition& On(F overload) {
    AddOverload(MakeRuleCall(std::move(overload)), SignatureOf<F>());
    return *this;
  }
  OperatorTokenDefinition& Binds(Precedence precedence) {
    _precedence = precedence;
    return *this;
  }
  OperatorTokenDefinition& Fast(FastOperation operation) {
    _fast = operation;
    return *this;
  }

  int GetPrecedence() const override { return int(_precedence); }
  int ArgumentCount() const override { return 2; }
  void RegisterWithParser(Parser& parser) const override;
  TokenPtr CreateToken() const override;
  void Compile(CodeWriter& code, const Token& token) const override;

 private:
  static void Apply(const void* entry, EvaluationContext& context, const RuleValue* const* operands,
                    RuleValue& result);
  enum Kind { Number, Vector2, Vector3, Boolean, Text, Other, kindCount };
  static Kind KindOf(const RuleValue& value);
  static Kind KindOf(const RuleType& type);
  void AddOverload(RuleCall call, Signature signature);

  Precedence _precedence = Precedence::AddSubtract;
  FastOperation _fast = FastOperation::None;
  RuleCall _overloads[kindCount][kindCount];
};

// A token without operands that gives a value: a literal, or something looked up.
// Literals with a value give their tokens from `CreateToken`, as `UserValueToken<T>`;
// others override `Evaluate`.
class LiteralTokenDefinition : public TokenDefinition {
 public:
  std::shared_ptr<Engine::Template> inputView;  // how the editor sets the value

  virtual RuleType Type() const = 0;
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken&, std::span<const RuleType>) const override { return Type(); }
};

// A marker that parselets and the compiler look for: ELSE, END, a closing bracket.
class ConsumableTokenDefinition final : public TokenDefinition {
 public:
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser&) const override {}
  RuleType EvaluateType(const IToken&, std::span<const RuleType>) const override { return RuleType::Any; }
};

}  // namespace Kelbo
