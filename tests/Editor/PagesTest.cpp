#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/GoalProperties.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/ThumbnailUtils.h"
#include "Editor/GameEditor.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/WorldGrid.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/PublishUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ObjectID.h"
#include "Foundation/Scenes.h"
#include "Runtime/Instance.h"
#include "Runtime/RuleBase.h"
#include "Runtime/WorldTemplate.h"
#include "Storage/GameData.h"
#include "Tables/ColorLibrary.h"
#include "tests/Editor/EditorGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

Vector3 On(int x, int z) { return {float(x) + 0.5f, 0, float(z) + 0.5f}; }

// What a maker does first, by touches alone.
TEST(EditorPagesTest, AThingLearnsSomething) {
  EditorGame game;
  game.TapButton("Things");
  game.TakeNew("Coin");
  game.Tap(On(2, 0));
  ASSERT_EQ(game.All("Coin").size(), 1u);
  const Engine::Ref<Instance> coin = game.All("Coin")[0];
  game.Hold(On(2, 0) + Vector3::Up * 0.4f);
  ASSERT_EQ(game.Selection().GetInstance(), coin.Get());

  game.TapButton("Add");
  game.TapButton("Ready-made");
  game.TapButton("Checkpoint");
  game.Run(0.5f);
  // Its settings are open at once.
  ASSERT_TRUE(game.Selection().SelectedAbility());
  EXPECT_EQ(game.Selection().SelectedAbility()->Name(), "Checkpoint");
  EXPECT_TRUE(coin->GetEntity().HasProperty<PropertyCheckpoint>());
  game.TapButton("close");
  game.Run(0.5f);
  // What it can do already is offered no more.
  game.TapButton("Add");
  game.TapButton("Ready-made");
  EXPECT_THROW(game.TapButton("Checkpoint"), Engine::MissingObjectError);
  game.TapButton("My own rules");
  game.TapButton("New rule");
  game.Run(0.5f);
  game.TapButton("close");
  game.Run(0.5f);
  game.TapButton("Done");
  EXPECT_FALSE(game.Selection().GetInstance());
  EXPECT_EQ(game.Complaints(), "");
}

TEST(EditorPagesTest, TheGameStaysOpenAfterATest) {
  EditorGame game;
  game.TapButton("trophy");
  game.TapButton("Try it");
  game.Run(1);
  game.TapButton("edit");
  game.TapButton("Add");
  game.TapButton("Ready-made");
  EXPECT_THROW(game.TapButton("Can Walk"), Engine::MissingObjectError) << "a game has no legs";
  game.TapButton("Clock");
  game.Run(0.5f);
  ASSERT_TRUE(game.Selection().SelectedAbility());
  EXPECT_EQ(game.Selection().SelectedAbility()->Name(), "Clock");
  game.TapButton("close");
  game.Run(0.5f);

  // And while a rule of it is written.
  game.TapButton("Add");
  game.TapButton("New rule");
  game.Run(0.5f);
  game.TapButton("Write the rule");
  game.TapButton("back");
  game.Run(0.5f);
  EXPECT_TRUE(game.Selection().GetInstance());
  EXPECT_EQ(game.Complaints(), "");
}

TEST(EditorPagesTest, TheWayBackLeadsThroughPanels) {
  EditorGame game;
  EditorUI& ui = *game.app.scenes.FindFirst<EditorUI>();
  using Scenes::PageName;
  const struct {
    std::vector<PageName> shown;
    std::optional<PageName> back;
  } cases[] = {{{PageName::Ground, PageName::EntityLibrary}, PageName::Ground},
               // Of the pages of one panel only the last counts.
               {{PageName::Ground, PageName::Things, PageName::EntityLibrary}, PageName::Things},
               // A panel that comes again takes with it what was opened since.
               {{PageName::Ground, PageName::EntityLibrary, PageName::Things}, std::nullopt},
               {{PageName::Ground, PageName::Abilities, PageName::EntityLibrary, PageName::ElementLibrary},
                PageName::Abilities}};
  for (const auto& [shown, back] : cases) {
    while (ui.CanGoBack()) ui.Back();
    for (PageName page : shown) ui.ShowPage(*Scenes::EditorPageId(page));
    EXPECT_EQ(ui.CanGoBack(), back.has_value()) << int(shown.back());
    ui.Back();
    EXPECT_EQ(ui.CurrentPageId(), Scenes::EditorPageId(back.value_or(shown.back())));
  }
  EXPECT_THROW(ui.ShowPage(ObjectID()), Engine::MissingKeyError);
}

TEST(EditorPagesTest, AGameIsShared) {
  EditorGame game;
  if (!game.app.FindSystem<Engine::Renderer>())
    game.app.AddSystem<Engine::Renderer>(Engine::RendererOptions{{1280, 720}});
  game.app.assets.Get<CurrentUser>()->isAnonymous = false;
  const auto data = game.app.assets.Get<CurrentGame>()->GetGameData();
  data->title = data->description = "";
  // Closed before its picture is taken, the dialog changes nothing.
  data->title = "Old name";
  game.TapButton("share");
  game.app.scenes.FindFirst<PublishUI>()->Hide();
  EXPECT_EQ(data->title, "Old name");
  game.Run(1);
  data->title = "";
  game.TapButton("share");
  // Nor is it shared before one sees what is still missing.
  game.app.scenes.FindFirst<PublishUI>()->OnPublishConfirmed();
  game.Run(1);
  game.TapButton("Share it");
  game.Run(1);
  EXPECT_EQ(game.app.scenes.Active().Path(), Scenes::Edit) << "it has no name yet";
  game.Write("What is it called?", " Coin race ");
  game.TapButton("back");
  game.Run(0.5f);
  EXPECT_EQ(data->title, "Coin race") << "closing keeps what was typed";

  game.TapButton("share");
  game.Run(1);
  game.Write("Jump over the spikes and ...", "Catch all coins.");
  game.app.scenes.FindFirst<PublishUI>()->OnColorSelected(2);
  game.Run(0.1f);
  game.TakePicture("share");
  game.TapButton("Share it");
  ASSERT_TRUE(game.RunUntil([&] { return game.app.scenes.Active().Path() == Scenes::EditorTitle; }));
  EXPECT_TRUE(data->isPublished);
  EXPECT_EQ(data->title, "Coin race");
  EXPECT_EQ(data->color, game.app.assets.Get<ColorLibrary>()->colors[2]->color.ToHtml());
  // Everybody sees its picture.
  const auto picture = ThumbnailUtils::GetUrl(ThumbnailType::Game, data->guid, data->guid);
  game.Run(0.2f);
  EXPECT_NE(picture.Result(), "");
}

TEST(EditorPagesTest, WhatIsSharedHasAPictureOfHowItIsNow) {
  const Engine::TemporaryFolder folder;
  std::string guid;
  // Opens the dialog in a visit of its own.
  const auto share = [&](bool isChanged) {
    EditorGame game(folder.path, guid, guid.empty() ? "public" : "drafts");
    if (!game.app.FindSystem<Engine::Renderer>())
      game.app.AddSystem<Engine::Renderer>(Engine::RendererOptions{{1280, 720}});
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    game.TapButton("share");
    game.Run(1);
    const auto picture = ThumbnailUtils::GetThumbnail(ThumbnailType::Draft, guid, guid);
    EXPECT_TRUE(game.RunUntil([&] { return picture.IsDone(); }));
    const std::shared_ptr<Engine::Texture> seen = picture.Result();
    const std::vector<Engine::Color32> pixels(seen->Pixels().begin(), seen->Pixels().end());
    game.TapButton("back");
    game.Run(0.5f);
    // Changed, and left without sharing.
    game.TapButton("Stone");
    for (int x = -3; x < 4 && isChanged; ++x) game.Tap(On(x, 2));
    game.TapButton("back");
    EXPECT_TRUE(game.RunUntil([&] { return game.app.scenes.Active().Path() != Scenes::Edit; }));
    return pixels;
  };
  const auto before = share(true), now = share(false);
  EXPECT_NE(before, now);
}

TEST(EditorPagesTest, AGameWithAnOldCameraCanBeTried) {
  EditorGame game;
  game.app.scenes.FindFirst<GameEditor>()
      ->AddProperty(EntitySettings::FindKind("LegacyCamera"), game.All("Camera").at(0))
      .Detach();
  game.Run(0.5f);
  game.TapButton("Try it");
  game.Run(1);
  EXPECT_THAT(game.Complaints(), testing::Not(testing::HasSubstr("GameView")));
}

TEST(EditorPagesTest, APortalHasAPictureInLists) {
  const Engine::TemporaryFolder folder;
  std::string guid;
  {
    EditorGame game(folder.path);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    if (!game.app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing.";
    game.app.scenes.FindFirst<WorldGrid>()->AddWorld(
        {1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates[1]);
    game.Run(0.5f);
    EXPECT_TRUE(game.All("Portal").at(0)->GetEntity().GetIcon());
  }
  EditorGame game(folder.path, guid, "drafts");
  game.Run(0.5f);
  EXPECT_TRUE(game.All("Portal").at(0)->GetEntity().GetIcon());
}

TEST(EditorPagesTest, OnlyWholeColoursCount) {
  const std::pair<const char*, bool> cases[] = {
      {"FFFFFF", false}, {"ffffff", true}, {"FF8800", true}, {"F80", false}, {"#FF8800", false}};
  for (const auto& [color, isValid] : cases) EXPECT_EQ(PublishUI::IsValidColor(color), isValid) << color;
}

TEST(EditorPagesTest, FitAllScreens) {
  EditorGame game;
  const auto check = [&](const char* name) {
    game.Run(0.5f);
    EXPECT_THAT(ScreenCheck(game.app, name).InAllShapes(), testing::IsEmpty());
  };
  check("pages-ground");
  game.TapButton("Things");
  check("pages-things");
  game.TapButton("More");
  check("pages-library");
  game.TapButton("Coin");
  game.Tap(On(2, 0));
  game.Selection().SetInstance(*game.All("Coin")[0], true);
  check("pages-thing");
  game.TapButton("Collectable");
  check("pages-settings");
  game.TapButton("close");
  game.Run(0.5f);
  game.TapButton("Add");
  check("pages-rules");
  game.TapButton("Ready-made");
  check("pages-behaviours");
  game.TapButton("back");
  game.TapButton("Done");
  game.TapButton("Screen");
  check("pages-screen");
  game.TapButton("More");
  check("pages-elements");
  game.TapButton("back");
  game.TapButton("Ground");
  // The world and the game have no shape that one could touch.
  game.TapButton("cloud");
  check("pages-world");
  game.TapButton("Done");
  game.TapButton("trophy");
  check("pages-game");
  game.TapButton("Done");
  game.TapButton("camera");
  check("pages-camera");
  game.TapButton("Done");
  game.TapButton("share");
  game.Run(1);
  check("pages-publish");
  game.app.scenes.FindFirst<PublishUI>()->scroll->SetVerticalPosition(0);
  game.Run(0.1f);
  game.TapButton("More");
  check("pages-publish-more");
}

}  // namespace
}  // namespace Kelbo
