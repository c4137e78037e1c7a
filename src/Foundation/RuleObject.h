#pragma once

#include <memory>
#include <string>
#include <type_traits>

#include "Engine/Core/Class.h"

namespace Kelbo {

// Base of what rules hold by reference and what is neither a scene object nor an
// asset: tags, lists, animated numbers, boxed records. Held by shared_ptr.
class RuleObject {
 public:
  virtual ~RuleObject() = default;

  virtual Engine::Class GetClass() const { return Engine::Class::Of(*this); }
  virtual bool Equals(const RuleObject& other) const { return this == &other; }
  virtual size_t Hash() const { return std::hash<const void*>()(this); }
  virtual std::string ToText() const { return GetClass().FullName(); }
  // A copy of its own for a new holder; null for what never changes and can be shared.
  virtual std::shared_ptr<RuleObject> Clone() const { return nullptr; }
};

// Bytes of all texts that rules hold. Texts that are short anyway are not counted.
struct BoxedTexts {
  static constexpr size_t least = 1000;
  inline static size_t size = 0;

  explicit BoxedTexts(const std::string& text) : _own(text.size() < least ? 0 : text.size()) { size += _own; }
  BoxedTexts(const BoxedTexts&) = delete;
  BoxedTexts& operator=(const BoxedTexts&) = delete;
  ~BoxedTexts() { size -= _own; }

 private:
  size_t _own;
};

// A record or text on the stack: never changes once it is boxed. Records with
// `operator==`, `Hash()` or `ToText()` are compared, hashed and printed by them.
template <class T>
class Boxed final : public RuleObject {
 public:
  explicit Boxed(T boxed) : value(std::move(boxed)), _counted(value) {}
  const T value;

  Engine::Class GetClass() const override { return Engine::Class::Of<T>(); }
  bool Equals(const RuleObject& other) const override {
    if (this == &other) return true;
    if constexpr (requires { value == value; })
      return other.GetClass() == GetClass() && value == static_cast<const Boxed&>(other).value;
    return false;
  }
  size_t Hash() const override {
    if constexpr (requires { std::hash<T>()(value); })
      return std::hash<T>()(value);
    else if constexpr (requires { value.Hash(); })
      return value.Hash();
    else
      return GetClass().Hash();
  }
  std::string ToText() const override {
    if constexpr (std::is_convertible_v<T, std::string>)
      return value;
    else if constexpr (requires { value.ToText(); })
      return value.ToText();
    else
      return GetClass().FullName();
  }

 private:
  struct Uncounted {
    explicit Uncounted(const T&) {}
  };
  [[no_unique_address]] std::conditional_t<std::is_same_v<T, std::string>, BoxedTexts, Uncounted> _counted;
};

// A member of an enumeration. Equal to an `EnumObject` of the same member.
class BoxedEnum final : public RuleObject {
 public:
  BoxedEnum(Engine::Class type, int64_t member) : enumClass(type), value(member) {}
  const Engine::Class enumClass;
  const int64_t value;

  Engine::Class GetClass() const override { return enumClass; }
  bool Equals(const RuleObject& other) const override {
    return other.GetClass() == enumClass && static_cast<const BoxedEnum&>(other).value == value;
  }
  size_t Hash() const override { return std::hash<int64_t>()(value); }
  std::string ToText() const override { return std::to_string(value); }
};

}  // namespace Kelbo
