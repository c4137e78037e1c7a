/*
 * Drives the editor by taps and checks what it draws. An `EditorGame` takes the taps, `Run` lets
 * time pass, and then pixels, textures or sprites are compared with what the current state calls
 * for. The tests cover the window after partial redraws, the thumbnail in a list after a thing's
 * look has changed, and a picture of another thing in a game that was closed and opened again.
 * Each test is skipped when the renderer cannot draw.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "Behaviours/EntitySettings.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Interface/Label.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ZuboButton.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {
namespace {

// The window draws only what has changed. After each step of a player's way it has to show
// what a picture shows that was drawn from nothing.
TEST(PicturesTest, TheWindowIsNeverBehind) {
  EditorGame game({}, "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01");
  auto& renderer = game.app.System<Engine::Renderer>();
  if (!renderer.CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing: nothing can be drawn here.";
  // `Shown` returns what this callback has put on the window, so it has to be in place before the
  // first tap.
  game.app.frame.Add(Engine::FramePhase::Draw, [&] { renderer.Show(); });
  for (const char* button :
       {"Things", "trophy", "Add", "My own rules", "New rule", "Write the rule", "more"}) {
    game.TapButton(button);
    game.Run(0.3f);
    const auto shown = renderer.Shown();
    // `std::ranges::equal` compares the lengths as well, so a window of another size fails just
    // like a single wrong pixel.
    EXPECT_TRUE(std::ranges::equal(shown->Pixels(), renderer.Capture()->Pixels())) << button;
  }
}

// However the maker goes on after a change.
TEST(PicturesTest, ListsShowThingsAsTheyLookNow) {
  EditorGame game;
  if (!game.app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing.";
  const Engine::Vector3 place(2.5f, 0, 0.5f);
  game.TapButton("Things");
  game.TakeNew("Crate");
  game.Tap(place);
  const Entity& crate = game.All("Crate").at(0)->GetEntity();
  // Finds the first tile labelled "Crate" and hands out its texture. Without such a tile the
  // result is null, which `expectNew` asserts against.
  const auto listed = [&] {
    for (const auto* tile : game.app.scenes.FindAll<ZuboButtonBase>())
      if (tile->text && tile->text->Text() == "Crate") return tile->thumbnail->Texture();
    return std::shared_ptr<Engine::Texture>();
  };
  // A thing that was turned has another picture, too, but the same colours.
  const auto meanColor = [](const Engine::Texture& picture) {
    Engine::Vector3 sum;
    float count = 0;
    for (const Engine::Color32& each : picture.Pixels()) {
      if (each.a < 128) continue;
      sum += {float(each.r), float(each.g), float(each.b)};
      ++count;
    }
    return sum / count;
  };
  auto before = listed();
  // Leaves the panel open on purpose: each caller picks its own way out, and that way is what is
  // being tested.
  const auto changeLook = [&](const char* look) {
    game.Hold(place + Engine::Vector3::Up * 0.3f);
    for (const char* step : {"Model", "Model", look}) {
      game.TapButton(step);
      game.Run(0.3f);
    }
  };
  // Compares with the picture of the previous step and then moves `before` on, so each look has to
  // differ from the one just before it. The `ASSERT` leaves only this lambda; the test itself goes
  // on.
  const auto expectNew = [&](const char* way) {
    game.Run(0.3f);
    const auto now = listed();
    ASSERT_TRUE(now) << way;
    EXPECT_EQ(now, crate.GetIcon()->texture) << way;
    // Channels run from 0 to 255. A mean going from (200, 60, 60) to (200, 100, 60) has moved by
    // 40 and passes; a move of 20 could come from turning alone and fails.
    EXPECT_GT((meanColor(*now) - meanColor(*before)).Length(), 30) << way;
    before = now;
  };
  changeLook("Gem");
  game.TapButton("close");
  game.Run(0.3f);
  game.TapButton("Done");
  expectNew("Done");
  changeLook("Star");
  // No "close" here: the tap lands on the ground far from the crate while the panel is still open.
  game.Tap(game.OnScreen({-6.5f, 0, 6.5f}));
  expectNew("a tap beside it");
  changeLook("Heart");
  game.TapButton("close");
  game.Run(0.3f);
  game.TapButton("Try it");
  game.Run(2);
  game.TapButton("edit");
  game.TapButton("Done");
  expectNew("a test");
  EXPECT_EQ(game.Complaints(), "");
}

// In the editor each thing has a picture of its own for the lists.
TEST(PicturesTest, ThingsThatShowOthersDoSoInPlayedGamesToo) {
  // Outlives both games, so the second one finds what the first one stored. The inner block ends
  // the first game before the second opens the same folder.
  const Engine::TemporaryFolder folder;
  std::string guid;
  {
    EditorGame game(folder.path);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    if (!game.app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing.";
    game.TapButton("Things");
    game.TakeNew("Picture");
    game.Tap(Engine::Vector3(2.5f, 0, 0.5f));
    Instance& board = *game.All("Picture").at(0);
    const PropertyState& shown = *board.GetEntity().GetPropertyState(*EntitySettings::FindKind("Image"));
    shown.GetParameter(*EntitySettings::FindType("Image.entity"))
        ->SetValue(RuleValue(Engine::Ref<Entity>(&game.All("Hero").at(0)->GetEntity())));
  }
  EditorGame game(folder.path, guid, "drafts");
  game.app.assets.Get<CurrentGame>()->Open({guid, "drafts"});
  // The load is not waited for; `RunUntil` below supplies the frames in which it finishes. Until
  // then the reference may be empty, which is why the condition tests it first.
  game.app.scenes.Load(Scenes::PlayLevel).Detach();
  const auto& play = game.app.assets.Get<GameControllerReference>();
  ASSERT_TRUE(game.RunUntil([&] { return play->Reference() && play->Reference()->IsRunning(); }));
  game.Run(0.5f);
  game.TakePicture("played-picture");
  int shown = 0;
  // Adds one for each picture board that has a sprite. Zero would mean that the link to the hero
  // was lost or that nothing was drawn for it.
  for (const auto& instance : play->Reference()->stage->Instances())
    if (instance->GetEntity().entityName.starts_with("Picture"))
      shown += instance->Object().GetInChildren<Engine::SpriteRenderer>()->sprite != nullptr;
  EXPECT_EQ(shown, 1);
  EXPECT_EQ(game.Complaints(), "");
}

}  // namespace
}  // namespace Kelbo
