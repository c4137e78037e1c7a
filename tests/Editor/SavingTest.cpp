#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "Editor/Autosave.h"
#include "Editor/GameEditor.h"
#include "Editor/WorldGrid.h"
#include "EditorUI/EditorPages.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Scenes.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Services/ServiceHost.h"
#include "Storage/WorldTemplate.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

class SavingTest : public testing::Test {
 protected:
  ~SavingTest() override {
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    unsetenv("KELBO_TEST_FOLDER");
  }
  // The same in a process that the test starts.
  const std::filesystem::path folder = [] {
    constexpr const char* name = "KELBO_TEST_FOLDER";
    const auto fresh = std::filesystem::temp_directory_path() / ("kelbo-" + Engine::NewGuid());
    setenv(name, fresh.c_str(), false);
    return std::filesystem::path(getenv(name));
  }();
};

void PlaceStone(EditorGame& game, int x) {
  game.TapButton("Stone");
  game.Tap(Vector3(float(x) + 0.5f, 0, -2.5f));
}

TEST_F(SavingTest, TheDraftIsThereAgainHoweverTheEditorWasLeft) {
  std::string guid, content;
  {
    EditorGame game(folder);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    PlaceStone(game, 1);
    game.TapButton("back");
    ASSERT_TRUE(game.RunUntil([&] { return game.app.scenes.Active().Path() != Scenes::Edit; }));
  }
  {
    EditorGame game(folder, guid, "drafts");
    EXPECT_EQ(game.BlockAt(1, 0, -3), "Stone");
    PlaceStone(game, 2);
    // Opened anew, without a word.
    game.app.scenes.Load(Scenes::Edit).Detach();
    game.Run(0.1f);
    ASSERT_TRUE(game.RunUntil([&] { return game.app.assets.Get<AutosaveData>()->IsGameOpen(); }));
    game.Run(0.2f);
    EXPECT_EQ(game.BlockAt(2, 0, -3), "Stone");
    PlaceStone(game, 3);
    content = game.Content();
    // The window is closed.
  }
  EditorGame game(folder, guid, "drafts");
  EXPECT_EQ(game.BlockAt(3, 0, -3), "Stone");
  EXPECT_EQ(game.Content(), content);
  EXPECT_EQ(game.Complaints(), "");
}

// What was deleted goes with the save that no longer speaks of it, from the published
// game as well.
TEST_F(SavingTest, ADeletedWorldIsThereOrGoneAltogether) {
  constexpr const char* guid = "9d1f7c3e-0000-4000-8000-000000000004";
  const auto grid = [](EditorGame& game) -> WorldGrid& { return *game.app.scenes.FindFirst<WorldGrid>(); };
  const auto open = [&](const char* collection, size_t worlds) {
    EditorGame game(folder, guid, collection);
    EXPECT_EQ(game.Rooms().GetWorlds().size(), worlds) << collection;
    EXPECT_EQ(grid(game).GetPortalLinks().links.size(), worlds - 1);
    EXPECT_EQ(game.All("Portal").size(), worlds - 1);
    EXPECT_EQ(game.Complaints(), "");
    game.app.assets.Get<AutosaveData>()->CloseGame();
  };
  const auto publish = [](EditorGame& game) {
    const auto saving = SaveManager::PublishGame(game.app.assets.Get<CurrentGame>()->GetGameData(),
                                                 *game.app.assets.Get<RuntimeLibrary>(), game.Rooms());
    EXPECT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
    EXPECT_FALSE(saving.HasFailed());
  };
  {
    EditorGame game(folder, guid, "drafts");
    grid(game).AddWorld({1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates[1]);
    publish(game);
    EXPECT_TRUE(grid(game).RemoveWorld({1, 0}));
    game.Run(0.5f);
    game.app.assets.Get<AutosaveData>()->CloseGame();  // as if the program had been killed
  }
  open("drafts", 2);
  open("public", 2);
  {
    EditorGame game(folder, guid, "drafts");
    EXPECT_TRUE(grid(game).RemoveWorld({1, 0}));
    publish(game);
  }
  open("drafts", 1);
  open("public", 1);
}

TEST_F(SavingTest, SavesFromTimeToTimeButNotDuringATest) {
  EditorGame game(folder);
  AutosaveData& autosave = *game.app.assets.Get<AutosaveData>();
  autosave.autosavePeriodSeconds = 5;
  game.TapButton("Try it");
  game.Run(6);
  EXPECT_FALSE(autosave.IsAutosaving());
  game.TapButton("edit");
  // It may come while somebody touches a button.
  Engine::Vector2 button;
  for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
    if (label->Text() == "Things") button = Engine::RectTransform::Of(label->Object())->ScreenCenter();
  Engine::ScriptedInput finger(game.app.System<Engine::Input>());
  finger.Down(0, button).Finish();
  ASSERT_TRUE(game.RunUntil([&] { return autosave.IsAutosaving(); }, 6));
  finger.Up(0).Finish();
  game.Run(0.1f);
  EXPECT_TRUE(game.app.scenes.FindFirst<ObjectsPage>());
  EXPECT_TRUE(game.RunUntil([&] { return !autosave.IsAutosaving(); }, 1));
  game.Run(3);
  EXPECT_FALSE(autosave.IsAutosaving());
}

TEST_F(SavingTest, NobodyLeavesWithAnUnsavedGameUnasked) {
  EditorGame game(folder);
  game.app.System<Services::ServiceHost>().SetOffline(true);
  game.TapButton("back");
  game.Run(1);
  ASSERT_EQ(game.app.scenes.Active().Path(), Scenes::Edit);
  game.TakePicture("not-saved");
  game.TapButton("Keep editing");
  PlaceStone(game, 1);
  EXPECT_EQ(game.BlockAt(1, 0, -3), "Stone");
  game.TapButton("back");
  game.Run(1);
  game.TapButton("Leave without saving");
  game.Run(0.5f);
  EXPECT_NE(game.app.scenes.Active().Path(), Scenes::Edit);
}

// Puts a coin and a stone into the game, always both, and saves, for ever: until its
// own end comes from another thread, in the middle of whatever goes on.
[[noreturn]] void EditUntilKilled(EditorGame& game, int milliseconds) {
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto coin = editor.CreateEntity(*game.app.assets.Get<Entity>("Coin"));
  std::thread killer;
  for (int i = 0;; ++i) {
    editor.SpawnInstance(coin, Vector3(float(i % 25) - 12, 0, float(i / 25) - 12));
    editor.Builder()->SetPiece(Vector3(float(i % 25) - 11.5f, 5, float(i / 25) - 11.5f), 3);
    game.app.assets.Get<AutosaveData>()->SaveDraft().Detach();
    game.app.RunFrame();
    if (i == 2)
      killer = std::thread([milliseconds] {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        kill(getpid(), SIGKILL);
      });
  }
}

TEST_F(SavingTest, AKilledProgramLeavesAWholeGame) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const std::string guids[] = {"9d1f7c3e-0000-4000-8000-000000000001", "9d1f7c3e-0000-4000-8000-000000000002",
                               "9d1f7c3e-0000-4000-8000-000000000003"};
  for (int run = 0; run < 3; ++run)
    EXPECT_EXIT(
        {
          EditorGame game(folder, guids[run], "drafts");
          EditUntilKilled(game, 30 + 37 * run);
        },
        testing::KilledBySignal(SIGKILL), "");
  for (const std::string& guid : guids) {
    EditorGame game(folder, guid, "drafts");
    EXPECT_EQ(game.Complaints(), "");
    int stones = 0;
    for (int x = -12; x < 13; ++x)
      for (int z = -12; z < 13; ++z) stones += game.BlockAt(x, 5, z) == "Stone";
    EXPECT_GE(stones, 2);
    EXPECT_EQ(int(game.All("Coin").size()), stones);
  }
}

}  // namespace
}  // namespace Kelbo
