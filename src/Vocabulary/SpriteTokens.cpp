#include "Behaviours/InstancePropertyUISprite.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/SpriteNames.h"
#include "Engine/Core/Value.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/Instance.h"
#include "Storage/RuleData.h"
#include "Vocabulary/Vocabulary.h"

// The animations of painted pictures, in the world and on the screen.
namespace Kelbo {
namespace {

using Engine::Ref;

// Names one animation. A new name in the sprite changes nothing here.
class SpriteAnimToken final : public Token {
 public:
  explicit SpriteAnimToken(const TokenDefinition& definition, const SpriteAnimData& anim = {})
      : Token(definition), guid(anim.guid), _name(anim.name) {}
  std::string guid;

  std::string Name() const override { return _name; }
  std::string ValueString() const override { return _name; }
  // Several may share a name.
  std::string ComparisonString() const override { return guid; }
  void ReadFrom(const TokenData& data, RuntimeLibrary&) override {
    guid = TextIn(data.value, "_guid");
    _name = TextIn(data.value, "_name");
  }
  void WriteTo(TokenData& data) const override {
    Token::WriteTo(data);
    data.value = Engine::Value::Map{{"_guid", guid}, {"_name", _name}};
  }

 private:
  static std::string TextIn(const Engine::Value& stored, const char* key) {
    if (stored.GetKind() != Engine::Value::Kind::Map) return "";
    const Engine::Value* text = stored.Find(key);
    return text && text->GetKind() == Engine::Value::Kind::Text ? text->AsText() : "";
  }
  std::string _name;
};

// Plays the animation that was chosen from those of the edited instance.
template <class T, class P>
class SpriteAnimPlayFunction : public StaticTypeTokenDefinition {
 public:
  SpriteAnimPlayFunction() { _signatures = {{{RuleType::Make<Ref<T>>()}, RuleType::Void}}; }

  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return 1; }
  bool HasResult() const override { return false; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
  }
  TokenPtr CreateToken() const override { return std::make_shared<SpriteAnimToken>(*this); }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override {
    const auto& place = dynamic_cast<TokenFactory&>(factory);
    const T* shown = place.instance ? place.instance->template GetProperty<T>() : nullptr;
    std::vector<TokenPtr> tokens;
    const Ref<Property> named = place.currentExpressionType.GetProperty();
    if (!shown || !shown->SpriteData() || !dynamic_cast<const P*>(named.Get())) return tokens;
    for (const SpriteAnimData& anim : shown->SpriteData()->Anims())
      tokens.push_back(std::make_shared<SpriteAnimToken>(*this, anim));
    return tokens;
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    const auto shown = context.Pop<Ref<T>>();
    const auto& chosen = static_cast<const SpriteAnimToken&>(token);
    if (SpritePlayer* player = shown->Player())
      player->TryPlayAnim(FindAnim(shown->SpriteData().get(), chosen.guid, chosen.Name()));
  }
};

class Sprite3DAnimPlayFunction final : public SpriteAnimPlayFunction<InstanceSkinSprite, SkinPropertySprite> {
};
class SpriteUIAnimPlayFunction final
    : public SpriteAnimPlayFunction<InstancePropertyUISprite, PropertyUISprite> {};

struct SpriteWords {
  Word play, playByName, getPlayer;
};

template <class T, class Play>
void AddWords(Vocabulary& words, const SpriteWords& word) {
  words.Add<Play>(word.play);
  words.Function(word.playByName, [](T& shown, const std::string& name) {
    if (SpritePlayer* player = shown.Player())
      player->TryPlayAnim(FindAnim(shown.SpriteData().get(), "", name));
  });
  words.Function(word.getPlayer, [](T& shown) { return Ref<SpritePlayer>(shown.Player()); });
}

}  // namespace

void RegisterSpriteTokens(Vocabulary& words) {
  words.Category("Painted pictures");
  AddWords<InstanceSkinSprite, Sprite3DAnimPlayFunction>(
      words,
      {{"7a6f4262-7974-4c0f-8948-e190f166d38e", "Sprite3DAnimPlayFunction", "play animation"},
       {"18002a29-a63c-44d5-9f62-bb1e44db52f2", "Sprite3DAnimPlayByName", "play animation named"},
       {"7444b05b-d92c-477b-8d28-7d619100bbed", "Sprite3DGetPlayerFunctionDefinition", "animation player"}});
  AddWords<InstancePropertyUISprite, SpriteUIAnimPlayFunction>(
      words,
      {{"69fbe5bf-43a7-4315-a17b-1cc56bab1bac", "SpriteUIAnimPlayFunction", "play screen animation"},
       {"cc39c189-a4e8-4095-a620-a57a430058e3", "SpriteUIAnimPlayByName", "play screen animation named"},
       {"096c042b-bfcb-4251-9f81-aa5faebb0ee2", "SpriteUIGetPlayerFunctionDefinition",
        "screen animation player"}});
  words.Function(
      {"cf6ff0ef-1a51-4a20-8a2a-70b5c10a0ba7", "SpriteAnimGetTimeFunctionDefinition", "animation time"},
      [](const Ref<SpritePlayer>& player) { return Number(player ? player->GetAnimTime() : 0); });
  words.Function(
      {"c31184c9-b8a7-4764-9bf5-9b2ee867926b", "SpriteAnimSetTimeActionDefinition", "set animation time"},
      [](const Ref<SpritePlayer>& player, Number time) {
        if (player) player->SetAnimTime(time);
      });
}

}  // namespace Kelbo
