#pragma once

#include <string>
#include <string_view>

#include "Engine/Math/Color.h"
#include "RuleSystem/TokenDefinition.h"

namespace Kelbo {

class RuntimeLibrary;
struct TokenData;

// One placed word of a rule line. It holds only what differs between two
// placements of the same entry; shared by lines, parse trees and compiled lists.
class Token : public IToken {
 public:
  // The name of one that speaks of something deleted.
  static constexpr const char* Unavailable = "no longer available";

  explicit Token(const TokenDefinition& definition) : _definition(&definition) {}

  const TokenDefinition& Definition() const final { return *_definition; }
  int GetPrecedence() const override { return _definition->GetPrecedence(); }
  RuleType EvaluateType(std::span<const RuleType> input) const override {
    return _definition->EvaluateType(*this, input);
  }
  // Of a literal: the value that it stands for, ready to be copied.
  virtual const RuleValue* Constant() const { return nullptr; }
  // Only some classes take a text; here it throws.
  void SetValue(std::string_view text) override;

  // Equal tokens have the same entry and comparison text.
  virtual bool Equals(const Token& other) const;
  virtual std::string ComparisonString() const { return ValueString(); }
  size_t Hash() const;

  virtual std::shared_ptr<Engine::Sprite> Icon() const { return _definition->icon; }
  virtual Engine::Color IconColor() const { return Engine::Color::White; }
  virtual std::shared_ptr<Engine::Template> LineButton() const { return _definition->lineButton; }
  virtual std::shared_ptr<Engine::Template> LibraryButton() const { return _definition->libraryButton; }

  // The stored form, in two phases; here only the entry's GUID is written.
  virtual void Initialize(const TokenData&) {}
  virtual void ReadFrom(const TokenData&, RuntimeLibrary&) {}
  virtual void WriteTo(TokenData& data) const;

 private:
  const TokenDefinition* _definition;
};

}  // namespace Kelbo
