#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "Behaviours/EntitySettings.h"
#include "Database/CurrentGame.h"
#include "Database/ThumbnailCache.h"
#include "Editor/Bounds.h"
#include "Editor/EditorState.h"
#include "Editor/ExitEditor.h"
#include "Editor/GameEditor.h"
#include "Editor/GameEditorCameraMovement.h"
#include "Editor/InstanceSpawner.h"
#include "Editor/OpenGame.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaletteData.h"
#include "Editor/RenderInstances.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TransformWidget.h"
#include "Editor/VectorInput.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldGrid.h"
#include "Editor/WorldGridUI.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/Parameters/ParameterPage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/MouseFingers.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Entity.h"
#include "Runtime/GameController.h"
#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldRaycaster.h"
#include "Runtime/WorldTemplate.h"
#include "Storage/GameData.h"
#include "Tables/MaterialData.h"
#include "tests/Editor/EditorGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector2Int;
using Engine::Vector3;

Vector3 On(int x, int z) { return {float(x) + 0.5f, 0, float(z) + 0.5f}; }

// The editor with coins, the first of which is selected.
class HandlesTest : public testing::Test {
 protected:
  HandlesTest() {
    const auto entity = Editor().CreateEntity(*game.app.assets.Get<Entity>("Coin"));
    for (int i = 0; i < 3; ++i) coins.push_back(&Editor().SpawnInstance(entity, On(i * 2, i)));
    game.Run(0.1f);
    Select(*coins[0]);
  }
  GameEditor& Editor() const { return *game.app.scenes.FindFirst<GameEditor>(); }
  void Select(Instance& instance) {
    game.Selection().SetInstance(instance, true);
    game.Run(0.1f);
  }

  TransformIcon& Handle(ManipulationType type, ManipulationAxis axes) const {
    for (TransformIcon* icon : game.app.scenes.FindAll<TransformIcon>())
      if (icon->type == type && icon->axes == axes) return *icon;
    throw Engine::MissingObjectError("There is no such handle.");
  }
  void Drag(ManipulationType type, ManipulationAxis axes, Vector2 way) {
    const Vector2 from = Engine::RectTransform::Of(Handle(type, axes).Object())->ScreenCenter();
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Drag(from, from + way).Finish();
    game.Run(0.1f);
  }
  InstanceInfo Stored(const Instance& instance) const {
    return game.Rooms().CurrentWorld()->TryGetInstance(instance.Guid())->info;
  }
  static Vector3 Angles(const Instance& instance) { return instance.GetTransform().Euler(); }

  EditorGame game;
  std::vector<Instance*> coins;
};

constexpr auto Y = ManipulationAxis::Y;

TEST_F(HandlesTest, LiftTurnAndResizeInSteps) {
  Drag(ManipulationType::Height, Y, {0, 100});
  EXPECT_NEAR(coins[0]->GetTransform().Position().y, 2, 0.05f);
  EXPECT_EQ(Stored(*coins[0]).position, coins[0]->GetTransform().LocalPosition());

  Drag(ManipulationType::Rotation, Y, {77, 0});
  EXPECT_NEAR(Angles(*coins[0]).y, 75, 0.01f);
  // Angles read back lie a hair beside their step, on all axes; none may slip a step.
  for (int i = 0; i < 5; ++i) Drag(ManipulationType::Rotation, Y, {1, 0});
  EXPECT_NEAR(Angles(*coins[0]).y, 75, 0.01f);
  EXPECT_NEAR(Engine::DeltaAngle(Angles(*coins[0]).x, 0), 0, 0.01f);
  EXPECT_NEAR(Stored(*coins[0]).rotation.y, 75, 0.01f);

  Drag(ManipulationType::Size, ManipulationAxis::All, {50, 0});
  EXPECT_EQ(coins[0]->GetTransform().LocalScale(), Vector3::One * 2);
  Drag(ManipulationType::Size, ManipulationAxis::All, {-300, 0});
  EXPECT_EQ(coins[0]->GetTransform().LocalScale(), Vector3::One * 0.25f) << "never nothing";
  EXPECT_EQ(Stored(*coins[0]).scale, Vector3::One * 0.25f);

  // A tap offers single directions.
  game.TapButton("resize");
  game.TakePicture("axes");
  Drag(ManipulationType::Size, Y, {50, 0});
  EXPECT_EQ(coins[0]->GetTransform().LocalScale(), Vector3(0.25f, 1.25f, 0.25f));
  EXPECT_EQ(coins[1]->GetTransform().LocalScale(), Vector3::One);
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(HandlesTest, ASpawnerAnswersOnlyTapsOnTheLevel) {
  InstanceSpawner spawner(Editor().CreateEntity(*game.app.assets.Get<Entity>("Crate")),
                          StateOf<WorldRaycaster>(), game.Edited());
  const Vector3 place = On(-2, 1);
  spawner.ProcessGesture({InputGesture::Drag, game.OnScreen(place)});
  spawner.ProcessGesture({InputGesture::Tap, game.OnScreen(On(-200, 1))});
  EXPECT_FALSE(spawner.instance);
  spawner.ProcessGesture({InputGesture::Tap, game.OnScreen(place)});
  ASSERT_TRUE(spawner.instance);
  EXPECT_EQ(&spawner.instance->GetEntity(), spawner.entity.get());
  EXPECT_LT(Vector3::Distance(spawner.instance->GetTransform().Position(), place), 0.1f);
}

TEST_F(HandlesTest, AllOfAKindChangeAlikeUntilAnotherIsSelected) {
  coins[1]->SetPosition(coins[1]->GetTransform().Position() + Vector3::Up);
  game.TapButton("user");
  Drag(ManipulationType::Height, Y, {0, 100});
  EXPECT_NEAR(coins[1]->GetTransform().Position().y - coins[0]->GetTransform().Position().y, 1, 0.001f);
  Drag(ManipulationType::Rotation, Y, {45, 0});
  for (const Instance* coin : coins) EXPECT_NEAR(Angles(*coin).y, 45, 0.01f);

  // Hidden ones are drawn like ghosts.
  const auto ghosts = [] { return Engine::RenderWorld::Get().extraPasses.front()->visuals.size(); };
  EXPECT_EQ(ghosts(), 0u);
  game.TapButton("eye");
  for (const Instance* coin : coins) EXPECT_FALSE(coin->IsInstanceEnabled());
  EXPECT_FALSE(Stored(*coins[2]).isEnabled);
  EXPECT_GE(ghosts(), 3u);
  game.TakePicture("ghosts");
  Editor().DeleteInstance(*coins[2]);
  game.TapButton("hidden");
  EXPECT_EQ(ghosts(), 0u);

  Select(*coins[1]);
  Drag(ManipulationType::Rotation, Y, {45, 0});
  EXPECT_NEAR(Angles(*coins[1]).y, 90, 0.01f);
  EXPECT_NEAR(Angles(*coins[0]).y, 45, 0.01f);
}

TEST_F(HandlesTest, AThingWithABodyIsStoredWhereItWasPut) {
  Engine::ScriptedInput finger(game.app.System<Engine::Input>());
  int row = 0;
  for (const char* name : {"Platform", "Crate", "Slime"}) {
    SCOPED_TRACE(name);
    const auto entity = Editor().CreateEntity(*game.app.assets.Get<Entity>(name));
    Instance& thing = Editor().SpawnInstance(entity, On(-3, row -= 2));
    game.Run(0.1f);
    Select(thing);
    const auto pull = [&](Vector2 from, Vector2 way) {
      const Vector3 before = thing.GetTransform().Position();
      finger.Drag(from, from + way, 0.15f).Finish();
      game.Run(0.2f);
      EXPECT_GT((thing.GetTransform().Position() - before).Length(), 1);
      EXPECT_LT((Stored(thing).position - thing.GetTransform().Position()).Length(), 0.001f);
    };
    pull(game.OnScreen(thing.GetTransform().Position() + Vector3::Up * 0.1f), {120, 0});
    pull(Engine::RectTransform::Of(Handle(ManipulationType::Height, Y).Object())->ScreenCenter(), {0, 150});
  }
}

TEST_F(HandlesTest, NumbersCanBeTyped) {
  game.TapButton("number");
  auto& numbers = *game.app.scenes.FindFirst<ExplicitTransformManipulator>();
  EXPECT_EQ(numbers.positionInput->GetVector(), coins[0]->GetTransform().Position());
  const auto type = [&](const Engine::Ref<VectorInput>& input, size_t axis, const char* text) {
    input->fields[axis]->SetText(text);
  };
  type(numbers.positionInput, 1, "3.5");
  type(numbers.rotationInput, 1, "33");
  type(numbers.scaleInput, 0, "1.1");
  EXPECT_EQ(coins[0]->GetTransform().Position(), On(0, 0) + Vector3::Up * 3.5f);
  EXPECT_NEAR(Stored(*coins[0]).rotation.y, 33, 0.01f);
  EXPECT_EQ(Stored(*coins[0]).scale, Vector3(1.1f, 1, 1));
  EXPECT_EQ(numbers.positionInput->fields[1]->Text(), "3.5") << "what is typed stays as it is";
  // What is no number changes nothing, and the other fields go on.
  type(numbers.positionInput, 0, "-5");
  game.Tap(Engine::RectTransform::Of(numbers.positionInput->fields[0]->Object())->ScreenCenter());
  Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(Engine::Key::Home).Type("3").Finish();
  type(numbers.positionInput, 2, "4");
  EXPECT_EQ(Stored(*coins[0]).position, Vector3(-5, 3.5f, 4));
  EXPECT_EQ(numbers.positionInput->fields[0]->Text(), "-5") << "as it is stored";
  // No farther than it can be stored.
  type(numbers.positionInput, 0, std::string(60, '9').c_str());
  EXPECT_EQ(coins[0]->GetTransform().Position().x, 1e6f);
  coins[0]->SetPosition(On(1, 1));
  EXPECT_EQ(numbers.positionInput->GetVector(), On(1, 1));
  numbers.positionInput->SetVector({-0.0000005f, 0.1f, -1234.5678f});
  for (const auto& [axis, text] : {std::pair(0, "0"), {1, "0.1"}, {2, "-1234.5677"}})
    EXPECT_EQ(numbers.positionInput->fields[size_t(axis)]->Text(), text);
  EXPECT_THAT(ScreenCheck(game.app, "editor-numbers").InAllShapes(), testing::IsEmpty());
}

TEST_F(HandlesTest, TheThingStaysFreeBesideTheEdgeOfAPhone) {
  Engine::RenderWorld::Get().screenSize = {390, 844};
  game.Run(0.3f);
  Instance& coin = *coins[0];
  const auto place = [&] { return coin.GetTransform().Position(); };
  for (const float way : {-4.0f, 8.0f}) {
    const Vector3 before = place();
    game.Drag(before, before + Vector3(way, 0, 0));
    game.Run(0.3f);
    ASSERT_GT(std::abs(place().x - before.x), 3);
    const Vector2 middle = game.OnScreen(place() + Vector3::Up * 0.5f);
    for (const Engine::Button* button : game.app.scenes.FindAll<Engine::Button>())
      EXPECT_GT((Engine::RectTransform::Of(button->Object())->ScreenCenter() - middle).Length(), 30);
    game.TakePicture(way < 0 ? "left" : "right");
  }
}

TEST_F(HandlesTest, ElementsOfTheScreenAreDragged) {
  game.TapButton("Done");
  game.TapButton("Screen");
  Instance& bar = *game.All("Health bar")[0];
  const auto place = [&] { return Engine::RectTransform::Of(bar.Object())->ScreenCenter(); };
  game.Tap(place());
  ASSERT_EQ(game.Selection().GetInstance(), &bar);
  const Vector2 before = place();
  Drag(ManipulationType::Translate, ManipulationAxis::All, {120, -90});
  EXPECT_LT((place() - before - Vector2(120, -90)).Length(), 2);
  game.TakePicture("element");
  // It stands there in the game, too.
  const std::string content = game.Content();
  bar.ReloadInstance();
  EXPECT_LT((place() - before - Vector2(120, -90)).Length(), 2);
  EXPECT_EQ(game.Content(), content);
  EXPECT_EQ(game.Complaints(), "");
}

Vector2 MiddleOf(const Engine::SceneObject& element) {
  return Engine::RectTransform::Of(element)->ScreenCenter();
}

// By a tap; then all its handles can be reached, too.
void ChooseElement(EditorGame& game, const Instance& element) {
  game.Tap(MiddleOf(element.Object()));
  ASSERT_EQ(game.Selection().GetInstance(), &element);
  game.Run(0.3f);
  const auto isFree = [&](Vector2 point) {
    const Engine::Graphic* hit = Engine::InterfaceSystem::Get().FindAt(point);
    return !hit || !hit->Object().GetInParents<EditorPanel>();
  };
  EXPECT_TRUE(isFree(MiddleOf(element.Object())));
  for (const auto* handle :
       game.app.scenes.FindFirst<TransformWidget>()->Object().AllInChildren<Engine::Control>())
    EXPECT_TRUE(isFree(MiddleOf(handle->Object())));
}

TEST(ScreenPageTest, TheBarCoversNoElementAndNoHandle) {
  for (const Vector2Int size : {Vector2Int(390, 844), {844, 390}, {1280, 720}}) {
    const std::string shape = std::to_string(size.x);
    SCOPED_TRACE(shape);
    const Engine::TemporaryFolder folder;
    const auto openPage = [&](EditorGame& game) {
      Engine::RenderWorld::Get().screenSize = size;
      game.Run(0.3f);
      game.TapButton("Screen");
    };
    std::string guid;
    {
      EditorGame game(folder.path);
      guid = game.app.assets.Get<CurrentGame>()->Guid();
      openPage(game);
      game.TapButton("More");
      game.Run(0.5f);
      // It stands at the end of its shelf.
      for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
        if (label->Text() == "Screen text")
          for (Engine::SceneObject* above = label->Object().Parent(); above; above = above->Parent())
            if (auto* list = above->GetComponent<Engine::ScrollView>())
              list->ScrollTo(*Engine::RectTransform::Of(label->Object()));
      game.Run(0.5f);
      game.TapButton("Screen text");
      game.Run(0.5f);
      if (game.Selection().GetInstance()) game.TapButton("Done");
      const Instance& text = *game.All("Screen text").at(0);
      for (const char* name : {"Joystick", "Jump button", "Health bar", "Screen text"}) {
        SCOPED_TRACE(name);
        ChooseElement(game, *game.All(name).at(0));
        game.TakePicture("chosen-" + std::string(name, 3) + "-" + shape);
        game.TapButton("Done");
      }
      ChooseElement(game, text);
      const Vector2 middle(float(size.x) / 2, float(size.y) / 2);
      Vector2 handle;
      for (const auto* icon : game.app.scenes.FindAll<TransformIcon>())
        if (icon->type == ManipulationType::Translate) handle = MiddleOf(icon->Object());
      Engine::ScriptedInput(game.app.System<Engine::Input>())
          .Drag(handle, handle + middle - MiddleOf(text.Object()))
          .Finish();
      game.Run(0.3f);
      ASSERT_LT((MiddleOf(text.Object()) - middle).Length(), 2);
      game.TakePicture("middle-chosen-" + shape);
      game.TapButton("Done");
      game.TakePicture("middle-" + shape);
      ChooseElement(game, text);
    }
    EditorGame game(folder.path, guid, "drafts");
    openPage(game);
    ChooseElement(game, *game.All("Screen text").at(0));
  }
}

TEST(ScreenPageTest, AnElementIsDraggedWhereItStands) {
  for (const Vector2Int& size : ScreenCheck::Shapes) {
    SCOPED_TRACE(size.x);
    EditorGame game;
    Engine::RenderWorld::Get().screenSize = size;
    game.Run(0.3f);
    auto& editor = *game.app.scenes.FindFirst<GameEditor>();
    editor.SpawnInstance(editor.AddEntity(*game.app.assets.Get<Entity>("Attack button")), {});
    game.TapButton("Screen");
    Engine::ScriptedInput finger(game.app.System<Engine::Input>());
    const auto pull = [&](const Instance& element, float pixels) {
      const Vector2 from = MiddleOf(element.Object());
      const Vector2 way = (Vector2(float(size.x), float(size.y)) / 2 - from).Normalized() * pixels;
      finger.Drag(from, from + way).Finish();
      game.Run(0.3f);
      EXPECT_LT((MiddleOf(element.Object()) - from - way).Length(), 2) << pixels;
      EXPECT_EQ(game.Selection().GetInstance(), &element);
    };
    for (const char* name : {"Joystick", "Jump button", "Health bar", "Attack button"}) {
      SCOPED_TRACE(name);
      const Instance& element = *game.All(name).at(0);
      ChooseElement(game, element);
      game.TakePicture("pull-" + std::string(name, 3) + "-" + std::to_string(size.x));
      pull(element, 60);
      pull(element, -60);
      game.TapButton("Done");
    }
  }
}

// Also under another one, and whatever a second finger does.
TEST(ScreenPageTest, OnlyTheChosenElementIsDragged) {
  EditorGame game;
  game.TapButton("Screen");
  Instance& stick = *game.All("Joystick").at(0);
  Instance& bar = *game.All("Health bar").at(0);
  const Vector2 from = MiddleOf(stick.Object()), way(70, 50);
  bar.SetPosition(bar.GetTransform().Position() + Vector3(from - MiddleOf(bar.Object())));
  Engine::ScriptedInput fingers(game.app.System<Engine::Input>());
  for (Instance* chosen : {&stick, &bar}) {
    game.Selection().SetInstance(*chosen, true);
    game.Run(0.3f);
    fingers.Drag(from, from + way, 0.2f).Finish();
    game.Run(0.3f);
    EXPECT_EQ(game.Selection().GetInstance(), chosen);
    EXPECT_LT((MiddleOf(chosen->Object()) - from - way).Length(), 2);
    if (chosen == &stick) {
      EXPECT_EQ(MiddleOf(bar.Object()), from);
    }
  }
  const Vector2 held = MiddleOf(bar.Object());
  fingers.Down(1, held).Wait(0.1f).Move(1, held + way).Wait(0.1f);
  fingers.Down(2, {640, 500}).Wait(0.1f).Move(1, held + way * 2).Wait(0.1f).Up(2).Wait(0.2f).Up(1).Finish();
  game.Run(0.3f);
  EXPECT_EQ(game.Selection().GetInstance(), &bar);
  EXPECT_LT((MiddleOf(bar.Object()) - held - way).Length(), 2);
  EXPECT_EQ(game.Complaints(), "");
}

// What a game shows at first are the elements of its first screen.
TEST(ScreenPageTest, ElementsOfOtherScreensAreSetAsThoseOfTheFirst) {
  EditorGame game;
  game.TapButton("Screen");
  game.TapButton("forward");
  game.TakeNew("Score");
  game.Run(0.5f);
  const std::string guid = game.All("Score").at(0)->Guid();
  const auto isThereFromStart = [&] { return game.Rooms().GetView().TryGetInstance(guid)->info.isEnabled; };
  ASSERT_TRUE(isThereFromStart());
  game.TapButton("eye");
  EXPECT_FALSE(isThereFromStart());
  game.TapButton("hidden");
  EXPECT_TRUE(isThereFromStart());

  // One that comes back stands where it was, whatever one looks at by then.
  game.TapButton("trash");
  ASSERT_TRUE(game.All("Score").empty());
  for (int screen = 2; screen <= ViewSelectionController::viewCount + 1; ++screen) {
    game.TapButton("forward");
    if (screen == 2) game.TapButton("Bring it back");
    game.Run(0.1f);
    EXPECT_EQ(game.All("Score").at(0)->Object().IsActive(), screen == ViewSelectionController::viewCount + 1)
        << screen;
  }
  EXPECT_EQ(game.Complaints(), "");
}

TEST(ScreenPageTest, AnElementThatIsChosenAfterAnotherIsSeen) {
  EditorGame game;
  auto& renderer = game.app.System<Engine::Renderer>();
  if (!renderer.CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing.";
  game.TapButton("Screen");
  const Vector2 jump = MiddleOf(game.All("Jump button").at(0)->Object());
  const auto color = [&] { return renderer.Capture()->GetPixel(int(jump.x) + 25, int(jump.y)); };
  const Engine::Color32 seen = color();
  game.Tap(MiddleOf(game.All("Joystick").at(0)->Object()));
  game.Tap(jump);
  ASSERT_EQ(game.Selection().GetInstance(), game.All("Jump button").at(0));
  EXPECT_EQ(color(), seen);
}

TEST_F(HandlesTest, FadeAndOutlineFollowTheFocus) {
  Instance& hero = *game.All("Hero")[0];
  const auto& world = Engine::RenderWorld::Get();
  EXPECT_EQ(coins[0]->Object().Layer(), LayerData::Outline);
  EXPECT_EQ(hero.Object().Layer(), LayerData::Blockout);
  EXPECT_TRUE(world.worldGreyscale.enabled);
  game.TapButton("Done");
  game.TapButton("Ground");
  EXPECT_EQ(hero.Object().Layer(), LayerData::Instances);
  EXPECT_FALSE(world.worldGreyscale.enabled);
  game.TapButton("Things");
  EXPECT_EQ(hero.Object().Layer(), LayerData::Outline);
}

TEST_F(HandlesTest, EachEntityCanHaveAColorOfItsOwn) {
  RenderColouredInstances pass(std::make_shared<Engine::Material>(Engine::Color::White));
  UniqueColorPicker colors;
  const auto colorOf = [&](const Instance& instance) {
    return instance.Object().GetInChildren<Engine::Visual>()->overrides.GetColor(pass.colorName);
  };
  Instance& hero = *game.All("Hero")[0];
  pass.SetInstances({coins[0], coins[1], &hero}, colors);
  EXPECT_EQ(colorOf(*coins[0]), colorOf(*coins[1]));
  EXPECT_NE(colorOf(*coins[0]), colorOf(hero));
  EXPECT_EQ(colorOf(hero), colors.GetColor(hero.GetEntity().guid));
}

TEST_F(HandlesTest, FitAllScreens) {
  EXPECT_THAT(ScreenCheck(game.app, "editor-handles").InAllShapes(), testing::IsEmpty());
  game.TapButton("Done");
  game.TapButton("Ground");
  game.TapButton("Stone");
  game.TapButton("paint");
  EXPECT_THAT(ScreenCheck(game.app, "editor-paint").InAllShapes(), testing::IsEmpty());
}

TEST(BoundsTest, ShapesHaveTheSizeOfTheirColliders) {
  struct Case {
    DynamicBounds type;
    Vector3 size, scale, expectedSize, expectedScale;
  };
  const Vector3 scale(2, 3, 4);
  const Case cases[] = {
      {DynamicBounds::BoxOverride, {1, 2, 3}, scale, {1, 2, 3}, scale},
      {DynamicBounds::SphereOverride, {1, 9, 9}, scale, {2, 2, 2}, {2, 2, 2}},
      {DynamicBounds::CapsuleOverride, {1, 5, 0}, scale, {2, 5, 2}, scale},
      {DynamicBounds::CapsuleOverride, {1, 0.5f, 0}, scale, {2, 2, 2}, scale},
  };
  for (const Case& each : cases) {
    const auto measures = BoundsRenderer::Measure(each.type, each.size, each.scale);
    EXPECT_EQ(measures.size, each.expectedSize);
    EXPECT_EQ(measures.scale, each.expectedScale);
  }
}

// ---- The view

class ViewTest : public testing::Test {
 protected:
  Engine::ScriptedInput Fingers() { return Engine::ScriptedInput(game.app.System<Engine::Input>()); }
  Vector3 Target() const { return camera.target->transform.Position(); }
  // As the window tells it: both fingers of the button.
  void DragMouse(Engine::MouseButton button, Vector2 from, Vector2 way) {
    auto& input = game.app.System<Engine::Input>();
    const auto push = [&](Engine::PointerPhase phase, Vector2 point) {
      for (const bool partner : {true, false})
        input.Push(Engine::PointerEvent{FingerOf(button, partner), phase,
                                        partner ? Vector2(1280, 720) - point : point});
      game.app.RunFrame(1 / 30.0f);
    };
    push(Engine::PointerPhase::Down, from);
    for (int i = 1; i <= 10; ++i) push(Engine::PointerPhase::Move, from + way * (float(i) / 10));
    push(Engine::PointerPhase::Up, from + way);
    game.Run(0.1f);
  }

  EditorGame game;
  GameEditorCameraMovement& camera = *game.app.scenes.FindFirst<GameEditorCameraMovement>();
  const Vector2 middle{640, 400};
};

TEST_F(ViewTest, FingersMoveIt) {
  const Vector3 grabbed = On(1, 0);
  const Vector2 from = game.OnScreen(grabbed);
  Fingers().Drag(from, from + Vector2(150, 0)).Finish();
  game.Run(0.1f);
  EXPECT_LT(Target().x, -2);
  // The ground follows the finger, and the view keeps its height.
  const Vector3 touched = On(-3, -4);
  const Vector2 up = game.OnScreen(touched) + Vector2(0, 150);
  Fingers().Drag(game.OnScreen(touched), up).Finish();
  game.Run(0.1f);
  EXPECT_EQ(Target().y, 0);
  EXPECT_LT((game.OnScreen(touched) - up).Length(), 30);
  const float distance = camera.CameraDistance();
  Fingers().Pinch(middle, 100, 250).Finish();
  game.Run(0.1f);
  EXPECT_LT(camera.CameraDistance(), distance * 0.7f);
  Fingers().Pinch(middle, 300, 10).Finish();
  Fingers().Pinch(middle, 300, 10).Finish();
  game.Run(0.1f);
  EXPECT_EQ(camera.CameraDistance(), camera.maxDistance);
  const float yaw = camera.OrbitX();
  Fingers().Pinch(middle, 200, 200, 0.5f, 60).Finish();
  game.Run(0.1f);
  EXPECT_NEAR(camera.OrbitX() - yaw, 60, 15);

  // While painting, one finger paints.
  game.TapButton("Stone");
  game.TapButton("paint");
  const Vector3 before = Target();
  Fingers().Drag(middle, middle + Vector2(100, 50)).Finish();
  EXPECT_EQ(Target(), before);
}

TEST_F(ViewTest, AMouseMovesItAndDoesNothingElse) {
  game.TapButton("Stone");
  game.TapButton("paint");
  const std::string content = game.Content();
  DragMouse(Engine::MouseButton::Right, {640, 60}, {100, -40});
  EXPECT_EQ(camera.OrbitX(), 0) << "it began on the strip";
  // Here the partner finger does.
  DragMouse(Engine::MouseButton::Right, {900, 600}, {100, 40});
  EXPECT_NEAR(camera.OrbitX(), 100 * camera.dragOrbitSensitivity, 0.1f);
  EXPECT_NEAR(camera.OrbitY(), 45 - 40 * camera.dragOrbitSensitivity, 0.1f);
  DragMouse(Engine::MouseButton::Middle, middle, {100, 0});
  EXPECT_GT(Target().Length(), 1);
  const float distance = camera.CameraDistance();
  Fingers().Scroll({0, 2}).Finish();
  game.Run(0.1f);
  EXPECT_NEAR(camera.CameraDistance(), distance / 1.15f / 1.15f, 0.01f);
  EXPECT_EQ(game.Content(), content);
}

TEST_F(ViewTest, ThePaintPlaneFacesIt) {
  const auto plane = game.app.assets.Get<PaintPlaneState>();
  Engine::CameraRig::PanTilt& head = *camera.orbitCamera->panTilt;
  struct Case {
    float yaw, pitch;
    PlaneDirection expected;
  };
  for (const Case& each : {Case{0, 45, PlaneDirection::Up}, Case{0, 25, PlaneDirection::Forward},
                           Case{90, 10, PlaneDirection::Right}, Case{-90, 10, PlaneDirection::Right},
                           Case{45, 10, PlaneDirection::Forward}, Case{180, 10, PlaneDirection::Forward}}) {
    head.yaw.value = each.yaw;
    head.pitch.value = each.pitch;
    game.app.RunFrame();
    EXPECT_EQ(plane->CurrentDirection(), each.expected) << each.yaw << " " << each.pitch;
  }
  plane->SetLocked(true);
  head.pitch.value = 60;
  game.app.RunFrame();
  EXPECT_EQ(plane->CurrentDirection(), PlaneDirection::Forward);
}

TEST_F(ViewTest, ReplacePaintsAWholeRegion) {
  game.TapButton("Sand");
  game.TapButton("paint");
  game.TapButton("refresh");
  game.Tap(game.OnScreen(On(2, -2)));
  EXPECT_EQ(game.BlockAt(2, -1, -2), "Sand");
  EXPECT_EQ(game.BlockAt(-13, -1, -13), "Sand") << "all of the grass";
  EXPECT_EQ(game.BlockAt(-7, -1, 5), "Water");
  game.TapButton("Take it back");
  EXPECT_EQ(game.BlockAt(2, -1, -2), "Grass");
  EXPECT_EQ(game.BlockAt(-13, -1, -13), "Grass");
  game.Tap(game.OnScreen(On(2, -2)));
  EXPECT_EQ(game.BlockAt(2, -1, -2), "Sand") << "one can go on";

  const auto& paint = *game.app.scenes.FindFirst<PaintModeController>();
  const auto mode = paint.CurrentMode();
  game.TapButton("Things");
  for (const char* forBlocks : {"fill", "refresh", "download"}) {
    game.TapButton(forBlocks);
    EXPECT_EQ(paint.CurrentMode(), mode) << forBlocks;
    EXPECT_FALSE(paint.IsRaycastInto());
  }
}

TEST(LevelKindsTest, EachOffersWhatItCanDo) {
  EditorGame game({}, "d2c70b5e-3a86-4f19-8e24-7b95c1f6e804");  // a town of houses
  auto& paint = *game.app.scenes.FindFirst<PaintModeController>();
  paint.TogglePaintFillMode(PaintModeController::PaintMode::Replace);  // from another world
  game.TapButton("Hall");
  game.TapButton("paint");
  game.TapButton("fill");
  for (const char* forBlocks : {"refresh", "download", "unlock", "up", "down"})
    EXPECT_THROW(game.TapButton(forBlocks), Engine::MissingObjectError) << forBlocks;
  EXPECT_EQ(paint.CurrentMode(), PaintModeController::PaintMode::Free);
  const std::string before = game.Content();
  const Vector2 point = game.OnScreen(game.All("Hero")[0]->GetTransform().Position()) + Vector2(90, -10);
  game.Tap(point);
  EXPECT_NE(game.Content(), before);

  const auto eraser = game.app.assets.Get<EntityPaletteData>()->deleteEntityPlaceholder->GetIcon();
  EXPECT_EQ(game.app.assets.Get<WorldPaletteData>()->PieceSets()[0]->Icon().sprite, eraser);
  // Only settings that change something here.
  game.TapButton("cloud");
  std::vector<std::string> settings;
  for (const auto& ability : game.Selection().Abilities()) settings.push_back(ability->Name());
  EXPECT_THAT(settings, testing::Contains("Horizon"));
  EXPECT_THAT(settings, testing::Not(testing::Contains(testing::AnyOf("Walls around", "World style"))));

  // It cannot become one of blocks, but there can be two of it.
  WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>();
  const auto town = game.Rooms().CurrentWorld();
  const Vector2Int place = town->Position() + Vector2Int(1, 0);
  grid.CloneWorld(place, *town);
  EXPECT_TRUE(grid.ChangeToWorld(place));
  EXPECT_EQ(game.All("Portal").size(), 1u);
  EXPECT_EQ(game.Complaints(), "");
}

TEST(LevelKindsTest, UprightOnesAreSeenFromTheSide) {
  EditorGame game({}, "e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05");  // a tower to climb
  const auto& camera = *game.app.scenes.FindFirst<GameEditorCameraMovement>();
  EXPECT_EQ(camera.OrbitY(), camera.sideOrbit.y);
  game.TakePicture("upright-level");
  // The view is the player's own.
  camera.orbitCamera->panTilt->pitch.value = 20;
  game.TapButton("Try it");
  game.Run(1);
  game.TapButton("edit");
  game.Run(0.5f);
  EXPECT_EQ(camera.OrbitY(), 20);
  WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>();
  const Vector2Int place = game.Rooms().CurrentWorld()->Position() + Vector2Int(1, 0);
  EXPECT_TRUE(grid.AddWorld(place, *game.app.assets.Get<WorldTemplateCollection>()->templates.front()));
  EXPECT_TRUE(grid.ChangeToWorld(place));
  game.Run(0.1f);
  EXPECT_EQ(camera.OrbitY(), camera.initialOrbit.y);

  // A copy is made of blocks, and nothing hides its gaps.
  const Vector2Int road = place + Vector2Int(1, 0), beside = road + Vector2Int(1, 0);
  EXPECT_TRUE(grid.AddWorld(road, *game.app.assets.Get<WorldTemplate>("Road")));
  grid.CloneWorld(beside, *grid.GetWorld(road));
  EXPECT_TRUE(grid.ChangeToWorld(beside));
  game.Run(0.3f);
  game.TakePicture("copied-upright-level");
  const auto& copy = dynamic_cast<const ILevelWithHorizon&>(*game.Rooms().CurrentWorld()->Level());
  EXPECT_EQ(copy.horizon.horizon, game.app.assets.Get<MaterialData>("horizon/none"));
  EXPECT_EQ(game.Complaints(), "");
}

// What is placed stands where the hero gets to, wherever the ground was touched.
TEST(LevelKindsTest, SideViewsOfBlocksHaveOneWay) {
  EditorGame game({}, "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803");  // a road through the hills
  const Vector3 hero = game.All("Hero")[0]->GetTransform().Position();
  game.TapButton("Things");
  game.TakeNew("Crate");
  for (const float z : {-1.5f, 2.0f}) game.Tap(Vector3(hero.x + 2 + z, hero.y, hero.z + z));
  const auto crates = game.All("Crate");
  ASSERT_EQ(crates.size(), 2u);
  for (const Instance* crate : crates) {
    EXPECT_EQ(crate->GetTransform().Position().z, hero.z);
    EXPECT_NEAR(crate->GetTransform().Position().y, hero.y, 0.01f);
  }
  game.TakePicture("one-way");
}

static IParameter& LockOf(const EditorGame& game) {
  const PropertyState* walking =
      game.All("Hero")[0]->GetEntity().GetPropertyState(*EntitySettings::FindKind("Controllable"));
  return *walking->GetParameter(*EntitySettings::FindType("Controllable.constrainZ"));
}

// Older games that begin in a side view kept their heroes on its line in all worlds, so that they
// could not get back from one above.
TEST(LevelKindsTest, HeroesOfOlderSideViewsAreFreedWhenTheyAreOpened) {
  const Engine::TemporaryFolder folder;
  std::string guid;
  const auto save = [](EditorGame& game) {
    const auto saving = game.app.assets.Get<OpenGame>()->Save();
    ASSERT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
  };
  {
    EditorGame game(folder.path, "e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05");
    guid = StateOf<CurrentGame>()->Guid();
    const Vector2Int above = game.Rooms().CurrentWorld()->Position() + Vector2Int(0, 1);
    const auto& kinds = game.app.assets.Get<WorldTemplateCollection>()->templates;
    ASSERT_TRUE(game.app.scenes.FindFirst<WorldGrid>()->AddWorld(above, *kinds.front()));
    LockOf(game).SetValue(RuleValue(true));
    StateOf<CurrentGame>()->GetGameData()->isMended = false;  // which they did not know
    save(game);
  }
  {
    EditorGame game(folder.path, guid, "drafts");
    EXPECT_FALSE(LockOf(game).Get<bool>());
    LockOf(game).SetValue(RuleValue(true));
    save(game);
  }
  EXPECT_TRUE(LockOf(EditorGame(folder.path, guid, "drafts")).Get<bool>()) << "its maker wants it so";
}

// Also where the new world lies beside another side view than that in which they begin.
TEST(LevelKindsTest, HeroesOfSideViewsAreFreedByTheFirstOtherWorld) {
  EditorGame game({}, "e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05");
  WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>();
  const Vector2Int beside = game.Rooms().CurrentWorld()->Position() + Vector2Int(1, 0);
  ASSERT_TRUE(grid.AddWorld(beside, *game.app.assets.Get<WorldTemplate>("Road")));
  LockOf(game).SetValue(RuleValue(true));
  ASSERT_TRUE(grid.AddWorld(beside + Vector2Int(0, 1), *game.app.assets.Get<WorldTemplate>("Meadow")));
  EXPECT_FALSE(LockOf(game).Get<bool>());
}

// Until somebody sets the sunlight himself.
TEST(LevelKindsTest, NightsAreDark) {
  EditorGame game;
  const auto& sun = game.Rooms().directionalLight;
  game.TapButton("cloud");
  const auto choose = [&](const char* sky) {
    const Instance& world = *game.Selection().GetInstance();
    const auto kind = EntitySettings::FindKind("WorldSky");
    const PropertyState& state = *world.GetEntity().GetPropertyState(*kind);
    state.GetParameter(*EntitySettings::FindType("WorldSky.sky"))
        ->SetValue(RuleValue(game.app.assets.Get<MaterialData>(sky)));
    kind->UpdateInstance(world, state);
    game.Run(0.1f);
    return sun->intensity;
  };
  EXPECT_LT(choose("sky/night"), 0.6f);
  game.TapButton("Done");
  game.TakePicture("night");
  game.TapButton("cloud");
  EXPECT_EQ(choose("sky/day"), 1);
}

// ---- Worlds

class WorldsTest : public testing::Test {
 protected:
  WorldGrid& Grid() const { return *game.app.scenes.FindFirst<WorldGrid>(); }
  std::shared_ptr<World> At(int x, int y) const { return Grid().GetWorld({x, y}); }
  Vector2 ScreenOf(Vector2Int cell) const {
    for (const auto* item : game.app.scenes.FindAll<WorldGridItem>())
      if (item->Position() == cell) return CenterOf(item->Object());
    for (const auto* item : game.app.scenes.FindAll<WorldGridNeighborItem>())
      if (item->Position() == cell) return CenterOf(item->Object());
    throw Engine::MissingObjectError("The map has no such cell.");
  }
  static Vector2 CenterOf(const Engine::SceneObject& object) {
    return Engine::RectTransform::Of(object)->ScreenCenter();
  }
  void AddWorld(Vector2Int cell, const char* kind) {
    game.TapButton("map");
    game.Tap(ScreenOf(cell));
    game.Run(0.5f);
    game.TapButton(kind);
  }
  // Every portal has its link and every link both of its portals, whatever happened.
  void ExpectNoLooseEnds(size_t links) const {
    size_t portals = 0;
    for (const auto& world : game.Rooms().GetWorlds())
      for (const auto& portal :
           game.app.assets.Get<RuntimeLibrary>()->entities.GetByProperty<PropertyTagPortal>())
        portals += size_t(world->GetInstanceCount(*portal));
    EXPECT_EQ(Grid().GetPortalLinks().links.size(), links);
    EXPECT_EQ(portals, 2 * links);
    for (const auto& link : Grid().GetPortalLinks().links) {
      EXPECT_TRUE(game.Rooms().GetWorld(link->entryRoomGuid)->TryGetInstance(link->entryPortalGuid));
      EXPECT_TRUE(game.Rooms().GetWorld(link->exitRoomGuid)->TryGetInstance(link->exitPortalGuid));
    }
    // What stands on the stage is what is stored.
    for (const Instance* portal : game.All("Portal"))
      EXPECT_TRUE(game.Rooms().CurrentWorld()->TryGetInstance(portal->Guid()));
  }

  EditorGame game;
};

TEST_F(WorldsTest, AreJoinedByPortalsAndLeaveNone) {
  game.TapButton("map");
  EXPECT_THAT(ScreenCheck(game.app, "editor-worlds").InAllShapes(), testing::IsEmpty());
  game.Tap(ScreenOf({1, 0}));
  EXPECT_THAT(ScreenCheck(game.app, "editor-new-world").InAllShapes(), testing::IsEmpty());
  game.TapButton("Island");
  ASSERT_TRUE(At(1, 0));
  EXPECT_EQ(game.Rooms().CurrentWorld(), At(1, 0));
  EXPECT_EQ(game.All("Portal").size(), 1u);
  EXPECT_TRUE(game.All("Hero").empty());
  ExpectNoLooseEnds(1);
  // On the beach, not in the sea.
  const Vector3 portal = game.All("Portal")[0]->GetTransform().Position();
  EXPECT_EQ(portal.y, 0);
  EXPECT_EQ(game.BlockAt(Engine::FloorToInt(portal.x), -1, Engine::FloorToInt(portal.z)), "Sand");
  game.TakePicture("second-world");

  AddWorld({0, 1}, "Plain");
  AddWorld({1, 1}, "Meadow");
  ExpectNoLooseEnds(4);

  game.TapButton("map");
  const Vector2 middle = ScreenOf({0, 0});
  game.TapButton("Change");
  game.TapButton("Change");
  EXPECT_EQ(ScreenOf({0, 0}), middle) << "the map stays where it is";
  game.TapButton("Change");
  EXPECT_THAT(ScreenCheck(game.app, "editor-worlds-change").InAllShapes([] {}), testing::IsEmpty());
  // Dragged onto another one, they change places; onto a free cell, it goes there.
  const auto island = At(1, 0), meadow = At(0, 0);
  const auto drag = [&](Vector2Int from, Vector2Int to) {
    for (auto* handle : game.app.scenes.FindAll<DragGridUIItem>())
      if (handle->dragged->GetComponent<WorldGridItem>()->Position() == from) {
        const Vector2 way = ScreenOf(to) - ScreenOf(from), start = CenterOf(handle->Object());
        Engine::ScriptedInput(game.app.System<Engine::Input>()).Drag(start, ScreenOf(from) + way).Finish();
        game.Run(0.1f);
        return;
      }
  };
  drag({1, 0}, {0, 0});
  EXPECT_EQ(At(0, 0), island);
  EXPECT_EQ(At(1, 0), meadow);
  ExpectNoLooseEnds(4);
  drag({1, 1}, {2, 0});
  EXPECT_FALSE(At(1, 1));
  ExpectNoLooseEnds(3);

  // Deleting goes down to the last one, the open one and the player's included.
  for (int left = 3; left > 0; --left) {
    game.TapButton("trash");
    EXPECT_EQ(game.Rooms().GetWorlds().size(), size_t(left) + 1) << "not unasked";
    game.TapButton("Yes, delete");
    ASSERT_EQ(game.Rooms().GetWorlds().size(), size_t(left));
    ASSERT_TRUE(game.Rooms().CurrentWorld());
    EXPECT_TRUE(At(game.Rooms().CurrentWorld()->Position().x, game.Rooms().CurrentWorld()->Position().y));
    ExpectNoLooseEnds(Grid().GetPortalLinks().links.size());
  }
  EXPECT_TRUE(Grid().GetPortalLinks().links.empty());
  EXPECT_THROW(game.TapButton("trash"), Engine::MissingObjectError);
  EXPECT_EQ(game.All("Hero").size(), 1u);
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(WorldsTest, PortalsStandOnLandAndTheHeroArrivesBesideThem) {
  AddWorld({1, 0}, "Island");
  for (const Vector2Int cell : {Vector2Int(1, 0), Vector2Int(0, 0)}) {
    Grid().ChangeToWorld(cell);
    game.Run(0.3f);
    const Vector3 place = game.All("Portal").at(0)->GetTransform().Position();
    const std::string below =
        game.BlockAt(Engine::FloorToInt(place.x), int(place.y) - 1, Engine::FloorToInt(place.z));
    EXPECT_TRUE(below == "Grass" || below == "Sand") << below;
    game.TakePicture(cell.x ? "portal-island" : "portal-meadow");
  }

  game.TapButton("Try it");
  game.Run(4);  // portals open a second after the start
  const Stage& run = *game.app.scenes.FindFirst<GameController>()->stage;
  const auto portal = [&]() -> const Instance* {
    for (const auto& instance : run.Instances())
      if (instance->GetEntity().HasProperty<PropertyTagPortal>()) return instance.Get();
    return nullptr;
  };
  ASSERT_TRUE(portal());
  run.player->SetPosition(portal()->GetTransform().Position());
  ASSERT_TRUE(game.RunUntil([&] { return game.Rooms().CurrentWorld() == At(1, 0); }));
  game.Run(2.5f);
  EXPECT_EQ(game.Rooms().CurrentWorld(), At(1, 0)) << "nobody is sent back";
  const float way = (run.player->GetTransform().Position() - portal()->GetTransform().Position()).Length();
  EXPECT_GT(way, 1);
  EXPECT_LT(way, 2);
  game.TakePicture("portal-arrived");
}

// One comes through the portal, stays on the ground, and gets back.
TEST_F(WorldsTest, OfAllKindsAreJoined) {
  const auto hero = [&]() -> Instance& {
    return *game.app.scenes.FindFirst<GameController>()->stage->player;
  };
  const auto portal = [&] {
    for (const auto& instance : game.app.scenes.FindFirst<GameController>()->stage->Instances())
      if (instance->GetEntity().HasProperty<PropertyTagPortal>()) return instance->GetTransform().Position();
    throw Engine::MissingObjectError("There is no portal.");
  };
  const auto pass = [&](Vector2Int cell) {
    game.Run(2.5f);  // portals open a while after the start
    const Vector3 ground = portal();
    EXPECT_NEAR(hero().GetTransform().Position().y, ground.y, 0.3f);
    hero().SetPosition(ground);
    EXPECT_TRUE(game.RunUntil([&] { return game.Rooms().CurrentWorld() == At(cell.x, cell.y); }));
  };
  std::set<std::shared_ptr<LevelType>> levels;
  for (const auto& kind : game.app.assets.Get<WorldTemplateCollection>()->templates) {
    SCOPED_TRACE(kind->title);
    levels.insert(kind->levels.front()->type);
    AddWorld({1, 0}, kind->title.c_str());
    game.Run(0.3f);
    game.TakePicture("world-" + kind->title);
    const auto& eyes = *game.app.scenes.FindFirst<GameEditorCameraMovement>();
    const BoundsInt ground = game.Rooms().CurrentBuilder()->Bounds();
    EXPECT_GT(eyes.target->transform.Position().x, ground.position.x) << "one looks at it";
    game.TapButton("map");
    game.Tap(ScreenOf({1, 0}));
    game.Run(0.3f);
    EXPECT_GT(eyes.target->transform.Position().x, ground.position.x) << "after the map, too";
    Grid().ChangeToWorld({0, 0});
    game.TapButton("Try it");
    game.RunUntil([&] { return game.app.scenes.FindFirst<GameController>()->IsRunning(); });
    pass({1, 0});
    game.Run(1);
    game.TakePicture("visit-" + kind->title);
    pass({0, 0});
    game.TapButton("edit");
    game.Run(0.5f);
    EXPECT_TRUE(Grid().RemoveWorld({1, 0}));
    EXPECT_EQ(game.Complaints(), "");
  }
  EXPECT_EQ(levels.size(), game.app.assets.All<LevelType>().size()) << "makers get to each kind of level";
}

TEST_F(WorldsTest, ACopyHasNeitherPlayerNorOldPortals) {
  AddWorld({1, 0}, "Island");
  game.TapButton("map");
  game.Tap(ScreenOf({0, 0}));
  game.TapButton("Stone");
  game.Tap(On(2, 2));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Stone");
  AddWorld({-1, 0}, "A copy");
  EXPECT_EQ(game.Rooms().CurrentWorld(), At(-1, 0));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Stone");
  EXPECT_TRUE(game.All("Hero").empty());
  ExpectNoLooseEnds(2);
  EXPECT_FALSE(Grid().AddLink(At(0, 0), At(1, 0), true)) << "there is one";
  EXPECT_FALSE(Grid().AddLink(At(0, 0), At(5, 5), true));
}

// No portal without its other end, and none that leads nowhere.
TEST_F(WorldsTest, PortalsStayAsLongAsTheirWorlds) {
  AddWorld({1, 0}, "Island");
  Instance& portal = *game.All("Portal")[0];
  for (const auto& entity : game.app.assets.Get<EntityPaletteData>()->PossibleEntities())
    EXPECT_FALSE(entity->HasProperty<PropertyTagPortal>());
  game.TapButton("Things");
  game.TapButton("Eraser");
  game.Tap(portal.GetTransform().Position() + Vector3::Up * 0.8f);
  game.Selection().SetInstance(portal, true);
  game.Run(0.2f);
  EXPECT_FALSE(game.app.scenes.FindFirst<RulesPage>()->deleteButton->IsActive());
  game.TapButton("Portal");
  game.Run(0.5f);
  const auto& settings = *game.app.scenes.FindFirst<ParameterPage>();
  EXPECT_TRUE(settings.Object().IsActive());
  EXPECT_EQ(settings.hint->Text(), "It leads to the world 0, 0 on the map.");
  game.TapButton("close");
  Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(Engine::Key::Delete).Finish();
  game.Run(0.1f);
  EXPECT_EQ(game.All("Portal").size(), 1u);
  ExpectNoLooseEnds(1);
}

// Friends had put these worlds in one place, and one has moved since.
TEST_F(WorldsTest, NoPortalStaysInThePlaceOfAnother) {
  ASSERT_TRUE(Grid().AddWorld({1, 0}, *game.app.assets.Get<WorldTemplate>("Meadow")));
  ASSERT_TRUE(Grid().AddWorld({0, 1}, *game.app.assets.Get<WorldTemplate>("Meadow")));
  const auto portals = [&] { return At(0, 0)->GetAllInstances(game.All("Portal").at(0)->GetEntity()); };
  const auto before = portals();
  InstanceDescriptor moved = before.at(1);
  moved.info.position = before.at(0).info.position;
  moved.info.scale *= 2;
  At(0, 0)->AddOrUpdateInstance(moved);
  InstanceDescriptor back = At(0, 1)->GetAllInstances(game.All("Portal").at(0)->GetEntity()).at(0);
  back.info.position += Vector3::Up;  // by its maker
  At(0, 1)->AddOrUpdateInstance(back);
  Instance& open = *game.Edited().GetInstanceByGuid(moved.Guid());
  open.SetLocalPosition(moved.info.position);
  game.Selection().SetInstance(open, true);
  Grid().LinkNeighbors();
  game.Run(0.1f);
  ASSERT_TRUE(game.Selection().GetInstance()) << "its page would show nothing";
  EXPECT_EQ(game.Selection().GetInstance()->ToEditModeDescriptor().info.position, before[1].info.position);
  for (size_t i = 0; i < 2; ++i) {
    EXPECT_EQ(portals().at(i).Guid(), before[i].Guid());
    EXPECT_EQ(portals().at(i).info.position, before[i].info.position);
  }
  EXPECT_EQ(portals().at(1).info.scale, moved.info.scale);
  EXPECT_EQ(At(0, 1)->TryGetInstance(back.Guid())->info.position, back.info.position);
  ExpectNoLooseEnds(2);
}

TEST_F(WorldsTest, NewOnesAreMadeOfTheBlocksOfTheGame) {
  auto& blocks = game.app.assets.Get<CurrentGame>()->GetGameData()->blocks;
  std::ranges::reverse(blocks.begin() + 1, blocks.end());
  blocks.pop_back();  // the grass
  AddWorld({1, 0}, "Meadow");
  EXPECT_EQ(game.BlockAt(2, -1, -2), "Grass");
  EXPECT_EQ(game.BlockAt(2, -2, -2), "Soil");
  EXPECT_EQ(game.BlockAt(-7, -1, 5), "Water");
}

TEST_F(WorldsTest, LeavingTakesPicturesOfWorldAndDraft) {
  const auto cache = game.app.assets.Get<ThumbnailCache>();
  const std::string draft = game.app.assets.Get<CurrentGame>()->Guid();
  const std::string world =
      ThumbnailCache::KeyOf(ThumbnailType::Room, draft, game.Rooms().CurrentWorld()->Guid());
  const auto& environment = Engine::RenderWorld::Get().environment;
  const Engine::Color light = environment.ambientGround;
  game.TapButton("paint");
  game.TakePicture("grid");
  // What is selected makes the rest grey, but not in pictures.
  game.Selection().SetInstance(*game.All("Hero")[0], true);
  game.Run(0.1f);
  game.app.scenes.FindFirst<ExitEditor>()->Exit();
  ASSERT_TRUE(game.RunUntil([&] { return cache->TryGetThumbnail(draft) != nullptr; }));
  ASSERT_TRUE(cache->TryGetThumbnail(world));
  EXPECT_EQ(environment.ambientGround, light);
  const Engine::Texture& picture = *cache->TryGetThumbnail(world);
  EXPECT_EQ(picture.Width(), 256);
  EXPECT_EQ(picture.GetPixel(0, 0).a, 0);
  const Engine::Color32 grass = picture.GetPixel(128, 100);
  EXPECT_EQ(grass.a, 255);
  EXPECT_GT(grass.g, grass.b + 40);
  // Neither buttons nor grids show on the draft's picture.
  const Engine::Texture& screen = *cache->TryGetThumbnail(draft);
  EXPECT_EQ(screen.GetPixel(38, screen.Height() - 38), screen.GetPixel(300, screen.Height() - 38));
  const Engine::Color32 ground = screen.GetPixel(640, 60);
  EXPECT_GT(ground.g, ground.b + 40);
}

}  // namespace
}  // namespace Kelbo
