#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

#include "Behaviours/DamageProperties.h"
#include "Editor/Autosave.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorLoaderActions.h"
#include "Editor/GameEditor.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Runtime/Entity.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RoomManager.h"
#include "tests/Editor/EditorGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// On top of the meadow's ground, in the middle of a cell.
Vector3 On(int x, int z) { return {float(x) + 0.5f, 0, float(z) + 0.5f}; }

TEST(EditorTest, BlocksArePlacedPaintedAndFilled) {
  EditorGame game;
  game.TakePicture("new-game");
  EXPECT_EQ(game.All("Hero").size(), 1u);
  game.Tap(On(2, 2));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Empty") << "nothing is chosen yet";

  game.TapButton("Stone");
  game.Tap(On(2, 2));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Stone");
  game.TapButton("Empty");
  game.Tap(Vector3(2.5f, 1, 2.5f));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Empty");
  EXPECT_EQ(game.BlockAt(2, -1, 2), "Grass");

  game.TapButton("Brick");
  game.TapButton("paint");
  game.Drag(On(-4, -3), On(4, -3));
  for (int x = -4; x <= 4; ++x) EXPECT_EQ(game.BlockAt(x, 0, -3), "Brick") << x;
  // However quick the finger is.
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Drag(game.OnScreen(On(-4, -5)), game.OnScreen(On(4, -5)), 0.2f)
      .Finish();
  for (int x = -4; x <= 3; ++x) EXPECT_EQ(game.BlockAt(x, 0, -5), "Brick") << x;

  game.TapButton("fill");
  // A stroke runs through the middle of its layer.
  game.Drag(On(-5, -2), On(-2, 1) + Vector3::Up / 2);
  for (int x = -5; x <= -2; ++x)
    for (int z = -2; z <= 1; ++z) EXPECT_EQ(game.BlockAt(x, 0, z), "Brick") << x << " " << z;
  EXPECT_EQ(game.BlockAt(-1, 0, 1), "Empty");
  // Lifted over a button, the finger fills what the preview showed.
  game.TapButton("Stone");
  auto& input = game.app.System<Engine::Input>();
  Engine::ScriptedInput(input).Down(1, game.OnScreen(On(5, -6))).Finish();
  for (const Engine::Vector2 point : {game.OnScreen(On(7, -4) + Vector3::Up / 2), {640, 60}}) {
    Engine::ScriptedInput(input).Move(1, point).Finish();
    game.Run(0.1f);
  }
  Engine::ScriptedInput(input).Up(1).Finish();
  game.Run(0.1f);
  for (int x = 4; x <= 8; ++x) EXPECT_EQ(game.BlockAt(x, 0, -5) == "Stone", x > 4 && x < 8) << x;
  game.TakePicture("painted");
  // A block can take the place of the one that is touched.
  game.TapButton("fill");
  game.TapButton("download");
  game.Tap(On(2, 2));
  EXPECT_EQ(game.BlockAt(2, -1, 2), "Stone");
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Empty");
  game.TapButton("paint");
  game.Tap(On(3, 2));
  EXPECT_EQ(game.BlockAt(3, 0, 2), "Stone");
  EXPECT_EQ(game.Complaints(), "");
}

// For each of its cells, a fill once looked at the whole level.
TEST(EditorTest, ALargeFillBesideALargeLevelTakesNoTime) {
  EditorGame game;
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  LevelBuilderBase& level = *editor.Builder();
  for (int x = -80; x < 0; ++x)
    for (int z = -40; z < 40; ++z)
      for (int y = -4; y < 0; ++y) level.SetPiece(On(x, z) + Vector3::Up * (float(y) + 0.5f), 1);
  const auto measure = [](const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::steady_clock::now() - start;
  };
  const auto look = measure([&] { EXPECT_EQ(level.Bounds().Min().y, -4); });
  game.TapButton("Stone");
  const auto fill = measure([&] { editor.Fill(game.OnScreen(On(20, 0)), game.OnScreen(On(50, 30))); });
  EXPECT_EQ(game.BlockAt(35, 0, 15), "Stone");
  EXPECT_LT(fill, 1000 * look);
}

TEST(EditorTest, TwoFingersBuildNothing) {
  EditorGame game;
  auto& input = game.app.System<Engine::Input>();
  // They land and lift one after the other.
  const auto pinch = [&] {
    Engine::ScriptedInput(input).Down(1, {600, 400}).Wait(0.05f).Down(2, {700, 400}).Wait(0.05f).Finish();
    for (int step = 1; step <= 5; ++step)
      Engine::ScriptedInput(input)
          .Move(1, {600 - 15.0f * float(step), 400})
          .Move(2, {700 + 15.0f * float(step), 400})
          .Wait(0.05f)
          .Finish();
    Engine::ScriptedInput(input).Up(2).Wait(0.05f).Finish();
    for (int step = 0; step < 5; ++step)
      Engine::ScriptedInput(input).Move(1, {520 - 10.0f * float(step), 380}).Wait(0.05f).Finish();
    Engine::ScriptedInput(input).Up(1).Wait(0.1f).Finish();
  };
  game.TapButton("Stone");
  for (const char* mode : {"one at a time", "painting", "filling"}) {
    const std::string before = game.Content();
    pinch();
    // A short tap with both.
    Engine::ScriptedInput(input).Down(1, {600, 400}).Down(2, {700, 400}).Wait(0.05f).Up(2).Finish();
    Engine::ScriptedInput(input).Wait(0.05f).Up(1).Finish();
    game.Run(0.1f);
    EXPECT_EQ(game.Content(), before) << mode;
    if (mode == std::string("one at a time")) game.TapButton("paint");
    if (mode == std::string("painting")) game.TapButton("fill");
  }
  game.TapButton("paint");
  game.TapButton("Things");
  game.TakeNew("Coin");
  game.TapButton("paint");
  pinch();
  EXPECT_TRUE(game.All("Coin").empty());
  game.Tap(On(2, 0));
  EXPECT_EQ(game.All("Coin").size(), 1u);
}

TEST(EditorTest, ThingsArePlacedMovedAndDeleted) {
  EditorGame game;
  game.TapButton("Things");
  game.TakeNew("Coin");
  game.Tap(On(2, 0));
  ASSERT_EQ(game.All("Coin").size(), 1u);
  EXPECT_EQ(game.Rooms().CurrentWorld()->GetInstanceCount(game.All("Coin")[0]->GetEntity()), 1);
  game.TakePicture("things");

  // Held, it is selected; then a finger drags it.
  game.Hold(On(2, 0) + Vector3::Up * 0.4f);
  ASSERT_EQ(game.Selection().GetInstance(), game.All("Coin")[0]);
  game.TakePicture("selected");
  game.Drag(On(2, 0), On(5, -2));
  const Instance& coin = *game.All("Coin")[0];
  EXPECT_LT(Vector3::Distance(coin.GetTransform().Position(), On(5, -2)), 0.6f);
  EXPECT_EQ(game.Rooms().CurrentWorld()->TryGetInstance(coin.Guid())->info.position,
            coin.GetTransform().LocalPosition());

  game.TapButton("trash");
  EXPECT_TRUE(game.All("Coin").empty());
  EXPECT_FALSE(game.Selection().GetInstance());

  // The player stays, whatever the eraser touches.
  game.TapButton("Eraser");
  game.Tap(Vector3(0, 0.5f, 0));
  EXPECT_EQ(game.All("Hero").size(), 1u);
  EXPECT_EQ(game.Complaints(), "");
}

TEST(EditorTest, OneThingCanHaveAValueOfItsOwn) {
  EditorGame game;
  game.TapButton("Things");
  game.TakeNew("Spikes");
  game.Tap(On(2, 0));
  game.Tap(On(5, 0));
  ASSERT_EQ(game.All("Spikes").size(), 2u);
  const Instance &own = *game.All("Spikes")[0], &other = *game.All("Spikes")[1];
  game.Hold(On(2, 0) + Vector3::Up * 0.1f);
  ASSERT_EQ(game.Selection().GetInstance(), &own);
  game.TapButton("Hurts");
  game.Run(0.5f);
  game.TapButton("Health taken");
  const auto slide = [&] {
    for (const auto* slider : game.app.scenes.FindAll<Engine::Slider>()) {
      const auto corners = Engine::RectTransform::Of(slider->Object())->WorldCorners();
      game.Tap(((corners[0] + corners[2]) / 2).XY());
    }
  };
  const auto ofKind = [&] {
    for (const auto& value : own.GetEntity().GetPropertyState<PropertyDamager>()->ParametersValues())
      if (value->Name() == "Health taken") return value->Value().ToText();
    return std::string();
  };
  const std::string before = ofKind();
  slide();
  EXPECT_NE(ofKind(), before);
  // One often thinks of it only then.
  game.TapButton("Only this one");
  EXPECT_EQ(ofKind(), before);
  // To tap the name once more says nothing about whose value it is.
  game.TapButton("<s>Health taken</s>");
  game.TakePicture("own-value");
  const auto overrides = [&](const Instance& instance) {
    return game.Rooms().CurrentWorld()->TryGetInstance(instance.Guid())->overrides;
  };
  ASSERT_EQ(overrides(own).size(), 1u);
  EXPECT_NE(overrides(own)[0].Value().ToText(), "1");
  EXPECT_TRUE(overrides(other).empty());
  const auto shown = [](const Instance& instance) {
    std::string values;
    for (const auto& [guid, value] : instance.GetProperty<InstancePropertyDamager>()->GetParameters())
      values += value->Value().ToText() + "\n";
    return values;
  };
  EXPECT_NE(shown(own), shown(other));
  game.TapButton("Only this one");
  EXPECT_TRUE(overrides(own).empty());
  EXPECT_EQ(shown(own), shown(other));

  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  Instance& slime =
      editor.SpawnInstance(editor.CreateEntity(*game.app.assets.Get<Entity>("Slime")), On(-3, 0));
  game.Selection().SetInstance(slime, true);
  game.Run(0.5f);
  const auto isSeen = [&] { return slime.Object().GetInChildren<Engine::Visual>(true)->IsEnabled(); };
  for (const char* button : {"Character", "Visible", "Only this one", "Off"}) {
    game.TapButton(button);
    game.Run(0.5f);
  }
  EXPECT_FALSE(isSeen());
  game.TapButton("Only this one");
  EXPECT_TRUE(isSeen());
  game.TapButton("Only this one");
  game.TapButton("Off");
  const auto picture = slime.GetEntity().GetIcon();
  for (int i = 0; i < 2; ++i) {
    editor.events->onBack();
    game.Run(0.5f);
  }
  EXPECT_FALSE(game.Selection().GetInstance());
  EXPECT_EQ(slime.GetEntity().GetIcon(), picture) << "of all the others";
  EXPECT_EQ(game.Complaints(), "");
}

TEST(EditorTest, KeysDoWhatButtonsDo) {
  EditorGame game;
  const auto press = [&](Engine::Key key) {
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(key).Finish();
    game.Run(0.2f);
  };
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  Instance& coin = editor.SpawnInstance(editor.CreateEntity(*game.app.assets.Get<Entity>("Coin")), On(2, 0));
  game.Selection().SetInstance(coin, true);
  press(Engine::Key::Delete);
  EXPECT_TRUE(game.All("Coin").empty());
  game.Selection().SetInstance(*game.All("Hero")[0], true);
  press(Engine::Key::Delete);
  EXPECT_EQ(game.All("Hero").size(), 1u);
  press(Engine::Key::Escape);
  EXPECT_FALSE(game.Selection().GetInstance());
  // In a test it pauses and goes on, as in a shared game.
  const GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  game.TapButton("Try it");
  ASSERT_TRUE(game.RunUntil([&] { return controller.IsRunning(); }));
  for (const bool runs : {false, true}) {
    press(Engine::Key::Escape);
    ASSERT_TRUE(controller.IsGameInProgress());
    EXPECT_EQ(controller.IsRunning(), runs);
  }
  game.TapButton("edit");
  press(Engine::Key::Escape);
  game.Run(1);
  EXPECT_NE(game.app.scenes.Active().Path(), Scenes::Edit);
}

TEST(EditorTest, TapsGoRoundAPile) {
  EditorGame game;
  game.TapButton("Things");
  std::vector<Instance*> pile;
  for (const char* thing : {"Coin", "Heart", "Crate"}) {
    game.TakeNew(thing);
    const auto entity = game.app.assets.Get<EntityPaletteData>()->SelectedEntity();
    pile.push_back(&game.app.scenes.FindFirst<GameEditor>()->SpawnInstance(entity, On(3, 0)));
  }
  game.Run(0.1f);
  game.Hold(On(3, 0) + Vector3::Up * 0.4f);
  std::vector<Instance*> seen{game.Selection().GetInstance()};
  for (int i = 0; i < 3; ++i) {
    game.Tap(On(3, 0) + Vector3::Up * 0.4f);
    seen.push_back(game.Selection().GetInstance());
  }
  EXPECT_EQ(seen[3], seen[0]);
  seen.pop_back();
  EXPECT_THAT(seen, testing::UnorderedElementsAreArray(pile));
}

TEST(EditorTest, ATestLeavesTheGameAsItWas) {
  EditorGame game({}, "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01");
  auto& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  // One that the camera sees and nothing covers.
  for (const Instance* star : game.All("Star"))
    if (!game.Selection().GetInstance()) game.Hold(star->GetTransform().Position());
  const std::string selected = game.Selection().GetInstance() ? game.Selection().GetInstance()->Guid() : "";
  EXPECT_NE(selected, "");
  const std::string before = game.Content();
  const size_t count = game.Edited().Instances().size();

  for (int i = 0; i < 2; ++i) {
    game.TapButton("Try it");
    ASSERT_TRUE(game.RunUntil([&] { return controller.IsRunning(); }));
    game.Run(1);
    game.TakePicture("test");
    controller.stage->Destroy(*controller.stage->Instances()[20]);
    game.Rooms().CurrentBuilder()->SetPiece({0.5f, 3, 0.5f}, 1);
    controller.SaveCurrentWorld();
    controller.EndGame(Result::Lose);
    game.Run(0.5f);
    game.TapButton("edit");
    EXPECT_FALSE(controller.IsGameInProgress());
    EXPECT_EQ(game.Content(), before);
    EXPECT_EQ(game.Edited().Instances().size(), count);
    ASSERT_TRUE(game.Selection().GetInstance());
    EXPECT_EQ(game.Selection().GetInstance()->Guid(), selected);
  }
  game.TakePicture("after-test");
  EXPECT_EQ(game.Complaints(), "");
}

TEST(EditorTest, ScenesOpenAboveIt) {
  EditorGame game;
  const auto loader = game.app.assets.Get<EditorLoader>();
  EXPECT_TRUE(loader->UnloadLastSceneAsync().HasFailed());
  struct Note final : EditorLoaderAction {
    int runs = 0;
    void Run(EditorLoaderActionHandler& context) override { runs += context.stage->Instances().size() > 0; }
  };
  const auto note = std::make_shared<Note>();
  const Engine::Scene& editor = game.app.scenes.Active();
  const auto isOn = [&] {
    std::vector<bool> on;
    for (const Engine::SceneObject* root : editor.Roots()) on.push_back(root->IsActive());
    return on;
  };
  const std::vector<bool> before = isOn();
  const std::string content = game.Content();
  loader->LoadScene(Scenes::Gallery);
  game.Run(0.2f);
  EXPECT_EQ(game.app.scenes.Active().Path(), Scenes::Gallery);
  EXPECT_THAT(isOn(), testing::Each(false));
  loader->UnloadLastScene(note);
  game.Run(0.2f);
  EXPECT_EQ(&game.app.scenes.Active(), &editor);
  EXPECT_EQ(isOn(), before);
  EXPECT_EQ(note->runs, 1);
  EXPECT_FALSE(loader->PostUnloadAction());
  EXPECT_EQ(game.Content(), content);
  game.TapButton("Stone");
  game.Tap(On(2, 2));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Stone");
  EXPECT_EQ(game.Complaints(), "");
}

TEST(EditorTest, PagesFitAllScreens) {
  EditorGame game;
  EXPECT_THAT(ScreenCheck(game.app, "editor-ground").InAllShapes(), testing::IsEmpty());
  game.TapButton("Things");
  EXPECT_THAT(ScreenCheck(game.app, "editor-things").InAllShapes(), testing::IsEmpty());
  game.TapButton("Screen");
  game.Run(0.1f);
  EXPECT_THAT(ScreenCheck(game.app, "editor-screen").InAllShapes(), testing::IsEmpty());
  game.app.assets.Get<SelectedInstanceData>()->SetInstance(*game.All("Hero")[0], true);
  EXPECT_THAT(ScreenCheck(game.app, "editor-selected").InAllShapes(), testing::IsEmpty());
}

TEST(EditorTest, ElementsOfTheScreenAreSelectedWhereTheyStand) {
  EditorGame game;
  game.TapButton("Screen");
  const Instance& bar = *game.All("Health bar")[0];
  game.Tap(Engine::RectTransform::Of(bar.Object())->ScreenCenter());
  EXPECT_EQ(game.Selection().GetInstance(), &bar);
  EXPECT_TRUE(game.Selection().IsViewElement());
  game.Tap(On(-8, 0));
  EXPECT_FALSE(game.Selection().GetInstance()) << "a tap beside everything leaves it";
  // These begin at the same place.
  for (const char* element : {"Score", "Number"}) {
    game.TakeNew(element);
    game.TapButton("Done");
  }
  const auto placeOf = [&](const char* element) {
    return Engine::RectTransform::Of(game.All(element)[0]->Object())->ScreenCenter();
  };
  EXPECT_GT(std::abs(placeOf("Score").y - placeOf("Number").y), 38) << "one lies on the other";
  EXPECT_EQ(game.Complaints(), "");
}

}  // namespace
}  // namespace Kelbo
