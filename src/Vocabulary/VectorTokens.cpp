#include <array>
#include <cmath>

#include "Engine/Core/Value.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/Parselets.h"
#include "Storage/RuleData.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// Keeps which component the player picked.
class VectorElementToken final : public Token {
 public:
  explicit VectorElementToken(const TokenDefinition& definition) : Token(definition) {}

  int Index() const { return _index; }
  void SetValue(int index, std::string name) {
    _index = index;
    _name = std::move(name);
  }
  std::string Name() const override { return _name; }
  std::string ValueString() const override { return _name; }

  void ReadFrom(const TokenData& data, RuntimeLibrary&) override {
    if (data.value.GetKind() != Engine::Value::Kind::Map) return;
    const Engine::Value* index = data.value.Find("_index");
    const Engine::Value* name = data.value.Find("_name");
    _index = index ? Engine::TruncateToInt(index->AsDouble()) : 0;
    _name = name && !name->IsNull() ? name->AsText() : "";
  }
  void WriteTo(TokenData& data) const override {
    Token::WriteTo(data);
    data.value = Engine::Value::Map{{"_index", _index}, {"_name", _name}};
  }

 private:
  int _index = 0;
  std::string _name;
};

// Reads or replaces one component; offers a token for each.
class VectorElementTokenDefinition final : public StaticTypeTokenDefinition {
 public:
  // `makeCall` gives the lambda for the component with an index.
  template <class Maker>
  void SetCalls(std::array<std::string, 3> elementNames, Maker makeCall) {
    _elementNames = std::move(elementNames);
    for (int i = 0; i < 3; ++i) _calls[size_t(i)] = MakeRuleCall(makeCall(i));
    _signatures = {SignatureOf<decltype(makeCall(0))>()};
  }

  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return int(_signatures.front().parameters.size()); }
  void RegisterWithParser(Parser& parser) const override {
    if (ArgumentCount() == 1)
      parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
    else
      parser.RegisterOperator(*this, std::make_unique<BinaryOperatorParselet>());
  }
  TokenPtr CreateToken() const override { return std::make_shared<VectorElementToken>(*this); }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory&) const override {
    std::vector<TokenPtr> tokens;
    for (int i = 0; i < 3; ++i) {
      auto token = std::make_shared<VectorElementToken>(*this);
      token->SetValue(i, _elementNames[size_t(i)]);
      tokens.push_back(std::move(token));
    }
    return tokens;
  }
  void Compile(CodeWriter& code, const Token& token) const override {
    const int index = static_cast<const VectorElementToken&>(token).Index();
    code.Call(index >= 0 && index < 3 ? _calls[size_t(index)] : _damaged);
  }

 private:
  std::array<std::string, 3> _elementNames;
  std::array<RuleCall, 3> _calls;
  const RuleCall _damaged{[](const void*, EvaluationContext&, const RuleValue* const*, RuleValue&) {
                            throw Engine::IndexError("Invalid Vector3 index!");
                          },
                          nullptr};
};

Number Pitch(Vector3 v) { return std::asin(-v.Normalized().y) * Engine::DegreesPerRadian; }

// From right towards forward.
Number Yaw(Vector3 v) {
  const Vector3 direction = v.Normalized();
  return std::atan2(direction.z, direction.x) * Engine::DegreesPerRadian;
}

}  // namespace

void RegisterVectorTokens(Vocabulary& words) {
  words.Category("Vectors");
  words.Function({"07c52d77-d860-4f9f-aab8-6f814b883114", "ComponentMultiplyFunction", "multiply components"},
                 [](Vector3 a, Vector3 b) { return Vector3::Scale(a, b); });
  words.Function({"3993744c-39a6-4f0a-95f7-f8c360ee4c89", "GetMagnitudeFunction", "magnitude"},
                 [](Vector3 v) { return Number(v.Length()); });
  words.Function({"ee0c1ad8-14c4-4b58-8dc4-ffef22386d3a", "GetNormalizedFunction", "normalized"},
                 [](Vector3 v) { return v.Normalized(); });
  words.Function({"d28915ce-d458-4e95-9fec-1c242f535d82", "GetPitchDefinition", "pitch"},
                 [](Vector3 v) { return Pitch(v); });
  words.Function({"93e8c853-8cb4-4d2d-a59d-87c3e097deaf", "GetYawDefinition", "yaw"},
                 [](Vector3 v) { return Yaw(v); });
  words.Add<VectorElementTokenDefinition>(
      {"cb63d183-d1bd-4f5f-ab72-ad8d7cc59e94", "GetVectorElementFunction", "element"}, [](auto& entry) {
        entry.SetCalls({"X", "Y", "Z"}, [](int i) { return [i](Vector3 v) { return Number(v[i]); }; });
      });
  words.Add<VectorElementTokenDefinition>(
      {"d07502cd-0ac3-4b75-ad86-5d0022995a97", "SetVectorElementFunction", "set element"}, [](auto& entry) {
        entry.SetCalls({"Set X", "Set Y", "Set Z"}, [](int i) {
          return [i](Vector3 v, Number element) {
            v[i] = element;
            return v;
          };
        });
      });
}

}  // namespace Kelbo
