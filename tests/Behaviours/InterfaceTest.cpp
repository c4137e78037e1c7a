#include "Behaviours/ControllableProperty.h"
#include "Behaviours/InterfaceControls.h"
#include "Behaviours/InterfaceDisplays.h"
#include "Behaviours/MovementKinds.h"
#include "Behaviours/ScreenElements.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Sprite.h"
#include "Runtime/InputListener.h"
#include "Runtime/UIContainer.h"
#include "Tables/IconLibrary.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

using Engine::Vector2;

// A screen of 390 by 844 on which elements stand in the middle.
class InterfaceTest : public OutcomeGame {
 protected:
  InterfaceTest() {
    Engine::RenderWorld::Get().screenSize = {390, 844};
    RegisterScreenElements(app.assets);
    RegisterMovementKinds(app.assets);
    app.assets.Declare<SkinPropertyUI>("SkinUI");
    RegisterInterfaceDisplays(app.assets);
    RegisterInterfaceControls(app.assets);
    library.AddCustomRuntime(app.assets.Get<PropertyUIButton>());
  }
  using Kinds = std::initializer_list<std::pair<const char*, Settings>>;
  void Make(const char* look, Kinds kinds) {
    element = AddEntity<PropertyTagUI>(look);
    const auto middle = RuleValue::Create(UIAnchor::Centre);
    Give(*element, app.assets.Get<Property>("SkinUI"), {{"skinKey", Of(look)}, {"anchor", middle}});
    for (const auto& [kind, settings] : kinds) Give(*element, app.assets.Get<Property>(kind), settings);
  }
  void Show() {
    Start();
    shown = &GetStage().CreateInstance(element, Engine::Vector3());
    shown->StartInstance(Controller().GetGame());
    app.RunFrame();
  }
  void Show(const char* look, Kinds kinds) {
    Make(look, kinds);
    Show();
  }
  void Set(const char* kindName, const char* key, const RuleValue& value) {
    const auto kind = app.assets.Get<Property>(kindName);
    kind->GetInstanceProperty(*shown)->SetParameter(Guids::DeriveGuid(kind->guid, key), value);
  }
  template <class T>
  T& Part(const char* key) {
    return shown->GetProperty<InstanceSkinUI>()->FindObject(key)->Require<T>();
  }
  const std::string& Text() { return Part<Engine::RichLabel>("text").Text(); }
  Vector2 Middle() { return Engine::RectTransform::Of(shown->Object())->ScreenCenter(); }
  std::string Flags(const ViewUIButton& button) {
    return std::string(button.isPressed ? "pressed " : "") + (button.isDown ? "down " : "") +
           (button.isClicked ? "clicked " : "");
  }

  std::shared_ptr<Entity> element;
  Engine::Ref<Instance> shown;
  Engine::ScriptedInput player{app.System<Engine::Input>()};
};

TEST_F(InterfaceTest, NumbersAndTextsAreWritten) {
  const std::pair<float, const char*> cases[] = {{3.14159f, "3.14"}, {2.5f, "2.5"}, {7, "7"}, {0, "0"}};
  Show("text", {{"UINumber", {}}});
  const float usualSize = Part<Engine::RichLabel>("text").Style().size;
  for (const auto& [number, text] : cases) {
    Set("UINumber", "number", Of(number));
    EXPECT_EQ(Text(), text);
  }
  EXPECT_EQ(Part<Engine::RichLabel>("text").Style().size, usualSize);
  Set("UINumber", "fontSize", Of(31));
  EXPECT_EQ(Part<Engine::RichLabel>("text").Style().size, 31);
}

TEST_F(InterfaceTest, TheScoreIsAlwaysTheLatest) {
  Show("counter", {{"UIGameScore", {}}});
  Controller().GetGame().AddScore(120);
  app.RunFrame();
  EXPECT_EQ(Text(), "120");
  Controller().GetGame().SetScore(Game::maxScore);
  app.RunFrame();
  const auto& count = Part<Engine::RichLabel>("text");
  EXPECT_EQ(count.GetLayout().Lines().size(), 1u);
  EXPECT_LE(count.TextBounds().Size().x, Engine::RectTransform::Of(count.Object())->Size().x);
}

TEST_F(InterfaceTest, ARowShowsSoManyPictures) {
  Show("grid", {{"UIImageBar", {{"entity", Of(coin)}, {"columns", Of(3)}}}});
  const std::pair<float, size_t> cases[] = {{2.9999999f, 3}, {2.5f, 2}, {0, 0}, {40, 10}};
  for (const auto& [value, count] : cases) {
    Set("UIImageBar", "value", Of(value));
    EXPECT_EQ(Part<Engine::GridLayout>("grid").Object().AllInChildren<Engine::Image>().size(), count);
  }
  EXPECT_EQ(Part<Engine::GridLayout>("grid").columns, 3);
}

TEST_F(InterfaceTest, TheHealthBarStaysWhenItsOwnerIsGone) {
  Give<PropertyHealth>(*coin, {{"healthPoints", Of(100)}});
  Show("bar", {{"UIHealthBar", {{"targetEntity", Of(coin)}}}});
  GetStage().Destroy(Find("coin 2"));
  HealthOf("coin 1").SetHealth(25);
  Frame();
  EXPECT_EQ(Part<Engine::Image>("bar").fillAmount, 0.25f);
  GetStage().Destroy(Find("coin 1"));
  Frame();
  Frame();
  EXPECT_EQ(Part<Engine::Image>("bar").fillAmount, 0.25f);
}

TEST_F(InterfaceTest, RulesSeeATapForOneFrameAndNoneThatWasDraggedAway) {
  Make("button", {{"UIButton", {}}});
  AddRule(*hero, R"(
    set button ( game first object:button ) property:2bffabc4-48e2-4b3e-957f-98aef27beeef
    if button button_was_pressed
      report 'pressed'
    end
    if button button_is_held
      report 'held'
    end
    if button button_was_tapped
      report 'tapped'
    end)");
  Show();
  const auto frame = [&] {
    runner.reported.clear();
    app.RunFrame();
    return runner.reported;
  };
  player.Down(1, Middle());
  EXPECT_EQ(frame(), "pressed held ");
  EXPECT_EQ(frame(), "held ");
  player.Up(1);
  EXPECT_EQ(frame(), "tapped ");
  EXPECT_EQ(frame(), "");
  player.Down(1, Middle());
  frame();
  player.Move(1, {10, 10});
  EXPECT_EQ(frame(), "");
  player.Move(1, Middle());
  frame();
  player.Up(1);
  EXPECT_EQ(frame(), "");

  auto& button = Part<ViewUIButton>("button");
  player.Down(1, Middle());
  app.RunFrame();
  shown->SetInstanceEnabled(false);
  EXPECT_EQ(Flags(button), "");
  player.Up(1);
  app.RunFrame();
}

TEST_F(InterfaceTest, AJumpGoesOnWhileOneOfItsButtonsIsHeld) {
  Engine::Scene& scene = app.scenes.Active();
  const auto& listener = scene.Create("Touches").AddComponent<InputListener>();
  ViewUIButton* buttons[2];
  for (auto& button : buttons) {
    button = &scene.Create("Jump").AddComponent<ViewUIButton>();
    button->meaning = GameplayButton::Jump;
  }
  const auto isHeld = [&](bool first, bool second) {
    buttons[0]->isDown = first;
    buttons[1]->isDown = second;
    app.RunFrame();
    return listener.GetButtonDown(GameplayButton::Jump);
  };
  EXPECT_TRUE(isHeld(true, false));
  EXPECT_TRUE(isHeld(true, true));
  EXPECT_TRUE(isHeld(true, false));
  EXPECT_TRUE(isHeld(false, true));
  EXPECT_FALSE(isHeld(false, false));
}

TEST_F(InterfaceTest, AButtonHasOneOfItsShapes) {
  Show("button", {{"UIButtonSkin", {{"backgroundAlpha", Of(0.5f)}, {"borderWidth", Of(4)}}}});
  const auto& shapes = Part<CustomUIButton>("background").backgrounds;
  for (const auto& [shape, image] : shapes)
    EXPECT_EQ(image->Object().IsActive(), shape == ButtonShape::Circle) << int(shape);
  const Engine::Image& circle = *shapes.At(ButtonShape::Circle);
  EXPECT_EQ(circle.color.a, 0.5f);
  EXPECT_EQ(circle.borderWidth, 4);
  Part<CustomUIButton>("background").Apply(ButtonShape::None, {}, 0, {});
  EXPECT_FALSE(circle.Object().IsActive());
}

TEST_F(InterfaceTest, AStickSaysHowFarItIsPushedAndWhatThatMeans) {
  Show("joystick", {{"UIJoystick", {}}});
  auto& stick = Part<GameJoystick>("joystick");
  stick.responseCurve = Engine::Curve::Linear(0, 0.3f, 1, 0.5f);
  EXPECT_EQ(stick.Value(), Vector2());
  player.Down(1, Middle()).Move(1, Middle() + Vector2(0, 300)).Finish();
  app.RunFrame();
  EXPECT_EQ(stick.RawValue(), Vector2(0, 1));
  EXPECT_EQ(stick.Value(), Vector2(0, 0.5f));
  EXPECT_TRUE(stick.IsActive());
  shown->SetInstanceEnabled(false);
  EXPECT_EQ(stick.RawValue(), Vector2());
  app.RunFrame();
  EXPECT_EQ(stick.Value(), Vector2());

  shown->SetInstanceEnabled(true);
  player.Up(1).Finish();
  stick.type = GameJoystick::JoystickType::FourWayDirectional;
  // How far it goes for one unit of deflection.
  const float reach = Engine::RectTransform::Of(stick.Object())->Width() / 2 * 0.6f;
  const std::pair<Vector2, Vector2> cases[] = {
      {{0.29f, 0}, {0, 0}}, {{0.5f, 0.52f}, {0, 1}}, {{-0.6f, 0.5f}, {-1, 0}}, {{0.1f, -0.4f}, {0, -1}}};
  for (const auto& [push, expected] : cases) {
    player.Down(1, Middle() + push * reach).Finish();
    EXPECT_EQ(stick.RawValue(), expected) << push.x << " " << push.y;
    player.Up(1).Finish();
  }
}

TEST_F(InterfaceTest, StickAndButtonMoveThePlayerWithFingersAndKeys) {
  for (const char* kind : {"Controllable", "Control", "Jump"}) Give(*hero, app.assets.Get<Property>(kind));
  Show("joystick",
       {{"UIJoystick", {}}, {"UIJoystickControl", {{"controlTargetTypes", ListOf({hero.get()})}}}});
  auto& character = *Find("hero").GetProperty<InstancePropertyControllable>();
  const auto isSteered = [&] { return character.Velocity().Length() > 0.1f; };
  RunSeconds(0.1f);
  EXPECT_FALSE(isSteered());
  player.Down(1, Middle() + Vector2(50, 0)).Finish();
  RunSeconds(0.1f);
  EXPECT_TRUE(isSteered());
  player.Up(1).Finish();
  RunSeconds(1);
  EXPECT_FALSE(isSteered());
  // A new look makes it forget its sticks.
  Find("hero").ReloadInstance();
  player.Press(Engine::Key::W, 0.2f);
  RunSeconds(0.1f);
  EXPECT_TRUE(isSteered());

  // Keys work only what is on the screen.
  RunSeconds(1);
  GetStage().uiContainer->SetViewEnabled(0, false);
  player.Press(Engine::Key::W, 0.2f);
  RunSeconds(0.1f);
  EXPECT_FALSE(isSteered());
}

// Whichever finger touches what, in whatever order, the thumb on the stick steers.
TEST_F(InterfaceTest, APalmOnTheStickDoesNotSteer) {
  Show("joystick", {{"UIJoystick", {}}});
  const auto& stick = Part<GameJoystick>("joystick");
  const Vector2 edge = Middle() + Vector2(70, -30), right = Middle() + Vector2(60, 0);
  constexpr int thumb = 1, palm = 2;
  const std::pair<const char*, std::function<void()>> orders[] = {
      {"thumb first", [&] { player.Down(thumb, Middle()).Move(thumb, right).Down(palm, edge); }},
      {"palm first", [&] { player.Down(palm, edge).Down(thumb, Middle()).Move(thumb, right); }},
      {"a palm that rolls and lifts",
       [&] {
         player.Down(thumb, Middle()).Move(thumb, right).Down(palm, edge).Move(palm, edge + Vector2(5, 5));
         player.Wait(0.1f).Up(palm);
       }},
      {"a stick that was away",
       [&] {
         player.Down(thumb, Middle()).Move(thumb, right).Down(palm, edge).Finish();
         GetStage().uiContainer->SetViewEnabled(0, false);
         app.RunFrames(3);
         GetStage().uiContainer->SetViewEnabled(0, true);
       }},
      {"a thumb that came while it was away", [&] {
         shown->Object().SetActive(false);
         player.Down(palm, edge).Down(thumb, Middle()).Move(thumb, right).Finish();
         shown->Object().SetActive(true);
         app.RunFrames(2);
       }}};
  for (const auto& [name, touch] : orders) {
    touch();
    player.Wait(0.05f).Finish();
    EXPECT_GT(stick.Value().x, 0.9f) << name;
    player.Move(thumb, Middle() - Vector2(60, 0)).Wait(0.05f).Finish();
    EXPECT_LT(stick.Value().x, -0.9f) << name;
    player.Up(thumb).Up(palm).Wait(0.05f).Finish();
    EXPECT_EQ(stick.Value(), Vector2()) << name;
  }
}

TEST_F(InterfaceTest, ALookWithoutThePartStopsNothing) {
  Show("bar", {{"UIText", {}}});
  EXPECT_TRUE(Controller().IsRunning());
  EXPECT_THAT(TakeLog(), testing::Contains("The look of bar has no text"));
}

TEST_F(InterfaceTest, RulesSeeWhatHappensOnTheScreenInTheNextFrame) {
  AddRule(*hero, R"(
    if input touch:9 happens
      report input touch:9 place_on_screen
    end
    if input game_button:0 was_just_pressed
      report 'jump'
    end
    if input game_button:0 was_just_let_go
      report 'done'
    end)");
  Show("button", {{"UIButton", {}}, {"UIJumpButton", {}}});
  const auto frames = [&](int count) {
    runner.reported.clear();
    for (int i = 0; i < count; ++i) {
      app.RunFrame();
      runner.reported += "| ";
    }
    return runner.reported;
  };
  player.Down(1, {100, 200});
  EXPECT_EQ(frames(3), "| (100.00, 200.00, 0.00) | | ");
  player.Up(1).Finish();
  player.Down(1, Middle());
  EXPECT_THAT(frames(3), testing::HasSubstr("jump"));
  player.Up(1);
  EXPECT_THAT(frames(3), testing::HasSubstr("done"));

  const auto token = std::dynamic_pointer_cast<Token>(runner.Entry("GetInputGestureFunction").CreateToken());
  token->ReadFrom({{}, "", Engine::Value(13)}, library);
  EXPECT_EQ(token->ValueString(), "Long Press");
}

}  // namespace
}  // namespace Kelbo
