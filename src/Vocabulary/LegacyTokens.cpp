/*
 * Registers older rule words for movement, the stage, stick input, rays and sprite animation, and
 * passes each call on to the runtime object that does the work. Simple words go through
 * OlderWords, which takes them out of the editor's offers. The word that plays a chosen animation
 * needs more: its token carries the animation, so it has a token class and a definition class of
 * its own. Playing by name and playing by token meet in Play, which stores the choice on the skin
 * and then starts the player.
 */
#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/SkinKinds.h"
#include "Behaviours/SpriteNames.h"
#include "Engine/Core/App.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/Token.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/BatchedLineRenderer.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/InputListener.h"
#include "Runtime/Stage.h"
#include "Runtime/UIContainer.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/RuleData.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/Vocabulary.h"

// Words of older games. Their rules still run; the editor offers newer ones in their place.
namespace Kelbo {
namespace {

using Engine::Ref;
using Engine::Vector3;
using Physics = LegacyInstancePhysics;

// A thin wrapper that registers a callback word and hides it in the same step. It holds only a
// reference, so it is cheap to pass by value but must not outlive the vocabulary.
class OlderWords {
 public:
  explicit OlderWords(Vocabulary& words) : _words(words) {}

  template <class F>
  void Add(const Word& word, F call) {
    // Must stay a reference: the two calls below have to change the registered entry, not a copy
    // of it.
    FunctionTokenDefinition& entry = _words.Function(word, std::move(call));
    // An empty list of tokens leaves the editor nothing to suggest for this word.
    entry.Offers([](const auto&, ITokenFactory&) { return std::vector<TokenPtr>(); });
    entry.SetHidden(true);
  }

 private:
  Vocabulary& _words;
};

// These words take the older physics behaviour as their subject, not the instance, and reach the
// instance through it where they need to.
void RegisterMoves(OlderWords words) {
  words.Add({"d51b4aab-9759-470c-869e-5f27fb960b87", "LegacyGetForwardFunction", "forward (older)"},
            [](const Physics& mover) { return mover.Forward(); });
  words.Add({"6ec3c929-f8a5-4901-bbf4-37bb7993f236", "LegacyIsGroundedFunction", "is on the ground (older)"},
            [](const Physics& mover) { return mover.IsGrounded(); });
  words.Add({"6fa20ff5-bebe-43a0-93b2-89024f0300a8", "LegacyJumpActionDefinition", "jump (older)"},
            [](Physics& mover, Number height) { mover.Jump(height); });
  // The direction is the target minus the mover's own position, cut to length 1. From (1, 0, 1) to
  // (4, 0, 5) the difference is (3, 0, 4) with length 5, which gives (0.6, 0, 0.8). A difference
  // in height is kept in the direction.
  words.Add({"e0f906a0-8819-4566-9e41-6e155dde1e7b", "LegacyLookAtActionDefinition", "look at (older)"},
            [](Physics& mover, Vector3 position) {
              mover.SetForward((position - mover.GetTransform().Position()).Normalized());
            });
  words.Add({"6a357043-61e7-4db8-b7c9-bdd7103672af", "LegacyMoveActionDefinition", "move (older)"},
            [](Physics& mover, Vector3 velocity) { mover.Move(velocity); });
  // One number is enough because the turn is about the up axis.
  words.Add({"a6d6a09d-7712-46e3-b1be-7d2a5f11f7cc", "LegacyRotateActionDefinition", "rotate (older)"},
            [](Physics& mover, Number degrees) {
              mover.Rotate(Engine::Quaternion::AngleAxis(degrees, Vector3::Up));
            });
  words.Add({"fc440ddb-3f24-4c31-af04-8f24158ce90b", "LegacySetScaleActionDefinition", "set size (older)"},
            [](Physics& mover, Number size) { mover.GetInstance().SetSize(size); });
  words.Add({"9148bda8-fe86-4e7f-9837-c57933655bbc", "LegacyTeleportActionDefinition", "teleport (older)"},
            [](Physics& mover, Vector3 position) { mover.Teleport(position); });
}

// The ray words copy the shared pointer into their callbacks, which keeps the caster alive for as
// long as the words exist.
void RegisterGame(OlderWords words, const std::shared_ptr<WorldRaycaster>& caster) {
  words.Add(
      {"be7a3df5-396c-4890-bb01-1ef0c081eba6", "LegacySetSimpleSkinColorAction", "set color (older)"},
      [](InstanceSkinSimple& skin, std::shared_ptr<ColorData> color) { skin.overrideColor.SetValue(color); });
  words.Add({"7b4a1a9b-d51c-4d52-8b3a-cc102dd064e9", "LegacyDestroyInstanceAction", "destroy (older)"},
            [](const Game& game, Instance& instance) { Ref(game.GetStage())->Destroy(instance); });
  words.Add(
      {"e4df7a5d-95ed-431a-86f5-bdb5a7545b17", "LegacySetViewEnabledAction", "set screen shown (older)"},
      [](const Game& game, Number view, bool isEnabled) {
        Ref(game.GetStage())->uiContainer->SetViewEnabled(view.ToInt(), isEnabled);
      });
  // The listener only gives the word its subject and is not read. The state comes from the one
  // shared stick, and without a stick the answer is false.
  words.Add({"cfe21599-f54c-438e-86a0-8a78582f5eb1", "LegacyGetJoystickIsActiveFunction",
             "stick is touched (older)"},
            [](const InputListener&) {
              const auto* stick = LegacyGameJoystick::Instance();
              return stick && stick->RawValue().Length() > 0;
            });
  // The stick's plane is laid onto the ground, its y becoming z: (0.5, 1) gives (0.5, 0, 1).
  // Without a stick, or once the game is no longer in progress, the result is a zero vector, so
  // movement driven by it stops.
  words.Add(
      {"dba5be00-6607-4517-9536-2916cc5895b2", "LegacyGetJoystickValueFunction", "stick direction (older)"},
      [](EvaluationContext& context, const InputListener&) {
        const auto* stick = LegacyGameJoystick::Instance();
        if (!stick || context.GetGame().GetResult() != Result::InProgress) return Vector3();
        return Vector3(stick->RawValue().x, 0, stick->RawValue().y);
      });
  // The line runs from the ray's origin to the point at its full length, whether or not something
  // is in the way.
  words.Add({"39a2a1b2-0f24-4f2e-813b-62de6f48c937", "LegacyDrawRayAction", "draw (older)"},
            [](EvaluationContext& context, const WorldRay& ray, const ColorData& color) {
              const Ref controller(context.GetGame().Controller());
              controller->batchedLineRenderer->AddLine(
                  {ray.ray.origin, ray.ray.At(ray.length), color.color, 0.03f});
            });
  // Hands back the instance that was hit, while the ground word below only tells whether there was
  // a hit.
  words.Add(
      {"01f0006f-6807-4295-a59f-fff4b27a7b28", "LegacyRayIntersectsObjectFunction", "hits thing (older)"},
      [caster](const WorldRay& ray) { return caster->RaycastInstances(ray).instance; });
  words.Add(
      {"ceaed031-a687-4dff-a6e4-c8544179ae16", "LegacyRayIntersectsTerrainFunction", "hits ground (older)"},
      [caster](const WorldRay& ray) { return caster->RaycastLevel(ray).has_value(); });
}

// ---- Sprites

std::shared_ptr<SkinPropertySprite> SpriteKind() {
  // Looked up anew at each call, so it needs a current app when a rule runs or the editor asks for
  // tokens, but not at registration.
  return Engine::App::Current().assets.Get<SkinPropertySprite>();
}

// Finds the animation in the skin's own sprite data, stores it as the skin's parameter and then
// asks the player to start it. Without a player, only the parameter is set.
void Play(InstanceSkinSprite& skin, const std::string& guid, const std::string& name) {
  const std::string animation = FindAnim(skin.SpriteData().get(), guid, name);
  // The parameter's id is derived from the sprite kind's guid and the key "anim", so changing
  // either would make this write to a different parameter.
  skin.SetParameter(RuntimeBase::DeriveGuid(SpriteKind()->guid, "anim"), RuleValue::Create(animation));
  // The setting may have been the same before; one that has ended plays once more.
  if (SpritePlayer* player = skin.Player()) player->TryPlayAnim(animation);
}

// Carries the animation that it plays.
class SpriteAnimToken final : public Token {
 public:
  // The defaults let CreateToken make a blank token, which ReadFrom can fill in afterwards.
  explicit SpriteAnimToken(const TokenDefinition& definition, std::string animGuid = "",
                           std::string animName = "")
      : Token(definition), guid(std::move(animGuid)), _name(std::move(animName)) {}
  std::string guid;

  std::string Name() const override { return _name; }
  std::string ValueString() const override { return _name; }
  // A stored value that is not a map leaves both fields as they were. A map replaces both, and a
  // missing key then clears its field.
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override {
    Token::ReadFrom(data, library);
    if (data.value.GetKind() != Engine::Value::Kind::Map) return;
    guid = TextOf(data.value, "_guid");
    _name = TextOf(data.value, "_name");
  }
  void WriteTo(TokenData& data) const override {
    Token::WriteTo(data);
    // Set after the base class has written, so this map is the value that stays. Its keys must
    // match those in ReadFrom, or the choice is lost on loading.
    data.value = Engine::Value::Map{{"_guid", guid}, {"_name", _name}};
  }

 private:
  // A missing key and a value that is not text both give an empty text, so odd data does not stop
  // the loading.
  static std::string TextOf(const Engine::Value& map, std::string_view key) {
    const Engine::Value* text = map.Find(key);
    return text && text->GetKind() == Engine::Value::Kind::Text ? text->AsText() : "";
  }
  std::string _name;
};

// Stands after a sprite skin, plays the animation held by its token and yields the same skin
// again, so that an expression can go on from it.
class LegacySpriteAnimPlayFunction final : public StaticTypeTokenDefinition {
 public:
  LegacySpriteAnimPlayFunction() {
    const RuleType skin = RuleType::Make<InstanceSkinSprite>();
    _signatures = {{{skin}, skin}};
  }
  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return 1; }
  bool Acts() const override { return true; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
  }
  TokenPtr CreateToken() const override { return std::make_shared<SpriteAnimToken>(*this); }

  // One for each animation of the edited instance's sprite.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& tokenFactory) const override {
    // Only the concrete TokenFactory knows the edited instance and the type of the expression so
    // far. With another factory, no instance or another type, nothing is offered.
    const auto* factory = dynamic_cast<const TokenFactory*>(&tokenFactory);
    if (!factory || !factory->instance || factory->currentExpressionType.GetProperty() != SpriteKind().get())
      return {};
    const auto* skin = factory->instance->GetProperty<InstanceSkinSprite>();
    std::vector<TokenPtr> tokens;
    if (skin && skin->SpriteData())
      for (const SpriteAnimData& anim : skin->SpriteData()->Anims())
        tokens.push_back(std::make_shared<SpriteAnimToken>(*this, anim.guid, anim.name));
    return tokens;
  }
  // Pops one value and pushes one, as the signature promises; the stack would be out of step
  // otherwise. The static cast holds because both methods here that create tokens make a
  // SpriteAnimToken.
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    const auto skin = context.Pop<Ref<InstanceSkinSprite>>();
    const auto& chosen = static_cast<const SpriteAnimToken&>(token);
    Play(*skin, chosen.guid, chosen.Name());
    context.Push(skin);
  }
};

void RegisterSprites(Vocabulary& vocabulary) {
  OlderWords words(vocabulary);
  words.Add({"f29dc65a-b046-4595-b82d-1a453433e9e9", "LegacySpriteAnimGetTimeFunctionDefinition",
             "animation time (older)"},
            [](const InstanceSkinSprite& skin) { return Number(skin.GetAnimTime()); });
  // Takes a Ref so that it can test for a missing skin and then do nothing.
  words.Add({"6bcd1e05-15fe-49ae-9119-653bc7b7801a", "LegacySpriteAnimSetTimeActionDefinition",
             "set animation time (older)"},
            [](Ref<InstanceSkinSprite> skin, Number time) {
              if (skin) skin->SetAnimTime(time);
            });
  words.Add({"fa1782c5-3797-4191-932e-57d0b65768ff", "LegacySpriteAnimPlayByName", "play animation (older)"},
            [](InstanceSkinSprite& skin, const std::string& name) { Play(skin, "", name); });
  // OlderWords takes only callbacks, so this definition goes to the vocabulary directly and hides
  // itself. Its offers are not replaced, which leaves CreatePossibleTokens in force.
  vocabulary.Add<LegacySpriteAnimPlayFunction>(
      {"102a5570-6581-48fd-9a71-5342a9a09094", "LegacySpriteAnimPlayFunction", "play (older)"},
      [](auto& entry) { entry.SetHidden(true); });
}

}  // namespace

// RegisterSprites gets the vocabulary itself, as it needs both the wrapper and direct
// registration.
void RegisterLegacyTokens(Vocabulary& words) {
  words.Category("Older");
  RegisterMoves(OlderWords(words));
  RegisterGame(OlderWords(words), words.assets.Get<WorldRaycaster>());
  RegisterSprites(words);
}

}  // namespace Kelbo
