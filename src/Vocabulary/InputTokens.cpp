#include "Behaviours/InterfaceControls.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/Token.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/InputListener.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/RuleData.h"
#include "Vocabulary/Vocabulary.h"

// What the player does: buttons, gestures, and the controls of the game's interface.
namespace Kelbo {
namespace {

using Engine::Ref;
using Engine::Vector2;
using Engine::Vector3;

constexpr float rayLength = 100;

Vector3 OnScreen(Vector2 point) { return {point.x, point.y, 0}; }

// ---- Words that carry a choice of the player's

std::string NameOf(GameplayButton button) {
  constexpr const char* names[] = {"None", "Jump", "Interact"};
  return names[size_t(button) + 1];
}
std::string NameOf(InputGesture gesture) {
  for (const EnumMember& member : MembersOf(Engine::Class::Of<InputGesture>()))
    if (member.value == int64_t(gesture)) return std::string(member.displayName);
  return "";
}

bool IsKnown(GameplayButton button) {
  return button >= GameplayButton::None && button < GameplayButton::Count;
}
bool IsKnown(InputGesture) { return true; }

template <class E>
class ChoiceToken final : public Token {
 public:
  ChoiceToken(const TokenDefinition& definition, E chosen) : Token(definition), choice(chosen) {}
  E choice;

  std::string Name() const override { return NameOf(choice); }
  std::string ValueString() const override { return Name(); }
  void ReadFrom(const TokenData& data, RuntimeLibrary&) override {
    const E stored = E(data.value.AsInt());
    if (IsKnown(stored)) choice = stored;
  }
  void WriteTo(TokenData& data) const override {
    Token::WriteTo(data);
    data.value = int64_t(choice);
  }
};

// After the input: one of the choices.
template <class E, class Result>
class GetInputDefinition : public StaticTypeTokenDefinition {
 public:
  GetInputDefinition() { _signatures = {{{RuleType::Make<InputListener>()}, RuleType::Make<Result>()}}; }
  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override {
    parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
  }

 protected:
  static E ChoiceOf(const Token& token) { return static_cast<const ChoiceToken<E>&>(token).choice; }
};

class GetGameplayButtonFunction final : public GetInputDefinition<GameplayButton, GameplayButton> {
 public:
  GameplayButton button = GameplayButton::Jump;

  TokenPtr CreateToken() const override {
    return std::make_shared<ChoiceToken<GameplayButton>>(*this, button);
  }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory&) const override {
    // The other one is pressed in older games only.
    return {std::make_shared<ChoiceToken<GameplayButton>>(*this, GameplayButton::Jump)};
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    context.Pop<RuleValue>();
    context.Push(RuleValue::Create(ChoiceOf(token)));
  }
};

class GetInputGestureFunction final : public GetInputDefinition<InputGesture, Gesture> {
 public:
  std::vector<InputGesture> possibleGestures{
      InputGesture::Tap,       InputGesture::Press,      InputGesture::Release, InputGesture::Hold,
      InputGesture::LongPress, InputGesture::Drag,       InputGesture::SwipeUp, InputGesture::SwipeDown,
      InputGesture::SwipeLeft, InputGesture::SwipeRight, InputGesture::FlickUp, InputGesture::FlickDown,
      InputGesture::FlickLeft, InputGesture::FlickRight, InputGesture::Pinch};

  TokenPtr CreateToken() const override {
    return std::make_shared<ChoiceToken<InputGesture>>(*this, InputGesture::None);
  }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory&) const override {
    std::vector<TokenPtr> tokens;
    for (const InputGesture gesture : possibleGestures)
      tokens.push_back(std::make_shared<ChoiceToken<InputGesture>>(*this, gesture));
    return tokens;
  }
  void Evaluate(EvaluationContext& context, const Token& token) const override {
    const auto listener = context.Pop<Ref<InputListener>>();
    context.Push(RuleValue::Create(listener->TryGetGesture(ChoiceOf(token)).value_or(Gesture())));
  }
};

const InputListener& Listener() { return *Ref(InputListener::Instance()); }

void RegisterButtons(Vocabulary& words) {
  words.Add<GetGameplayButtonFunction>(
      {"23dc5202-b5b4-4d7b-89e6-d6a1da967e58", "GetGameplayButtonFunction", "game button"});
  words.Function({"8dd20079-991c-4e6d-9009-fe21235a47a2", "ButtonIsDownFunction", "is held"},
                 [](GameplayButton button) { return Listener().GetButtonDown(button); });
  words.Function({"d7c3df8e-5eee-491e-a683-873501d9e63a", "ButtonIsPressedFunction", "was just pressed"},
                 [](GameplayButton button) { return Listener().GetButtonPressed(button); });
  words.Function({"822dba4c-2b31-4a7a-a13a-ec77aff8deb8", "ButtonIsReleasedFunction", "was just let go"},
                 [](GameplayButton button) { return Listener().GetButtonReleased(button); });
}

void RegisterGestures(Vocabulary& words) {
  const auto raycaster = words.assets.Get<WorldRaycaster>();
  words.Add<GetInputGestureFunction>(
      {"fa58ceea-0747-47a5-a358-4decec4eef4a", "GetInputGestureFunction", "touch"});
  words.Function({"3b2b76c9-4321-4f73-9fc8-1b5b4ca5035a", "InputGestureIsActiveFunction", "happens"},
                 [](const Gesture& gesture) { return gesture.type != InputGesture::None; });
  words.Function(
      {"1915e74b-b8c4-4cc8-a001-5e3099daf6e2", "InputGestureScreenPositionFunction", "place on screen"},
      [](const Gesture& gesture) { return OnScreen(gesture.position); });
  words.Function(
      {"16afbbdd-d9d4-4c17-a254-d55f780a6b53", "InputGestureDeltaPositionFunction", "movement on screen"},
      [](const Gesture& gesture) { return OnScreen(gesture.deltaPosition); });
  words.Function({"9f272a3a-e223-46ba-9ff7-f0b2171dee0f", "InputGestureCreateRayFunction", "ray from touch"},
                 [raycaster](const Gesture& gesture) {
                   // Without a touch it reaches nothing.
                   if (gesture.type == InputGesture::None)
                     return std::make_shared<WorldRay>(Vector3(), Vector3());
                   const Engine::Ray ray = raycaster->GetRay(gesture.position);
                   return std::make_shared<WorldRay>(ray.origin, ray.origin + ray.direction * rayLength);
                 });
  words.Function({"c76a6189-959a-4747-af40-2627f1d25de5", "InputGestureGetInstanceFunction", "touched thing"},
                 [raycaster](const Gesture& gesture) {
                   if (gesture.type == InputGesture::None) return Ref<Instance>();
                   const auto hit = raycaster->RayOrSphereCastInstances(gesture.position);
                   return hit ? hit->instance : Ref<Instance>();
                 });
  words.Function(
      {"5629f436-68a4-409f-9c56-4cc2eb8082d6", "InputGestureWorldPositionFunction", "touched ground"},
      [raycaster](const Gesture& gesture) {
        if (gesture.type == InputGesture::None) return Vector3();
        const auto hit = raycaster->RaycastLevel(gesture.position);
        return hit ? hit->position : Vector3();
      });
}

void RegisterControls(Vocabulary& words) {
  words.Function({"b07bd6ea-fc0b-45e9-a47a-bab482cfd395", "JoystickIsActiveFunction", "is touched"},
                 [](InstancePropertyUIJoystick& control) { return control.Joystick()->IsActive(); });
  words.Function({"e7382974-3830-4cab-860a-19e5c7c93155", "JoystickValueFunction", "direction"},
                 [](EvaluationContext& context, InstancePropertyUIJoystick& control) {
                   if (context.GetGame().GetResult() != Result::InProgress) return Vector3();
                   const Vector2 value = control.Joystick()->RawValue();
                   return Vector3(value.x, 0, value.y);
                 });
  words.Function({"6732eb47-d264-4bad-920e-a9d1ae3a6b38", "ViewButtonIsDownFunction", "button is held"},
                 [](InstancePropertyUIButton& control) { return control.Button()->isDown; });
  words.Function(
      {"310197f3-b106-4c88-b78e-21fe881ed39f", "ViewButtonIsPressedFunction", "button was pressed"},
      [](InstancePropertyUIButton& control) { return control.Button()->isPressed; });
  words.Function({"e4613f13-bb40-4477-8f82-268d4f459b89", "ViewButtonIsClicked", "button was tapped"},
                 [](InstancePropertyUIButton& control) { return control.Button()->isClicked; });
}

}  // namespace

void RegisterInputTokens(Vocabulary& words) {
  words.Category("Touch");
  RegisterButtons(words);
  RegisterGestures(words);
  RegisterControls(words);
}

}  // namespace Kelbo
