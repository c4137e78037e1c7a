#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "Editor/Autosave.h"
#include "Editor/GameEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Scenes.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Services/ServiceHost.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

class SavingTest : public testing::Test {
 protected:
  ~SavingTest() override {
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
  }
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("kelbo-" + Engine::NewGuid());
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
    content = game.Content();
    // The window is closed.
  }
  EditorGame game(folder, guid, "drafts");
  EXPECT_EQ(game.BlockAt(2, 0, -3), "Stone");
  EXPECT_EQ(game.Content(), content);
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(SavingTest, SavesFromTimeToTimeButNotDuringATest) {
  EditorGame game(folder);
  AutosaveData& autosave = *game.app.assets.Get<AutosaveData>();
  autosave.autosavePeriodSeconds = 5;
  game.TapButton("Try it");
  game.Run(6);
  EXPECT_FALSE(autosave.IsAutosaving());
  game.TapButton("edit");
  ASSERT_TRUE(game.RunUntil([&] { return autosave.IsAutosaving(); }, 6));
  EXPECT_TRUE(autosave.IsEditorLocked());
  EXPECT_TRUE(game.RunUntil([&] { return !autosave.IsAutosaving(); }, 1));
  EXPECT_FALSE(autosave.IsEditorLocked());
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

// For ever: puts a coin and a stone into the game, always both, and saves.
[[noreturn]] void EditUntilKilled(EditorGame& game) {
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto coin = editor.CreateEntity(*game.app.assets.Get<Entity>("Coin"));
  for (int i = int(game.All("Coin").size());; ++i) {
    editor.SpawnInstance(coin, Vector3(float(i % 25) - 12, 0, float(i / 25) - 12));
    editor.Builder()->SetPiece(Vector3(float(i % 25) - 11.5f, 5, float(i / 25) - 11.5f), 3);
    game.app.assets.Get<AutosaveData>()->SaveDraft().Detach();
    game.app.RunFrame();
  }
}

TEST_F(SavingTest, AKilledProgramLeavesAWholeGame) {
  std::string guid;
  {
    EditorGame game(folder);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
  }
  int known = 0;
  for (int run = 0; run < 3; ++run) {
    const pid_t child = fork();
    if (child == 0) {
      EditorGame game(folder, guid, "drafts");
      EditUntilKilled(game);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(3000 + run * 137));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);

    EditorGame game(folder, guid, "drafts");
    EXPECT_EQ(game.Complaints(), "");
    int stones = 0;
    for (int x = -12; x < 13; ++x)
      for (int z = -12; z < 13; ++z) stones += game.BlockAt(x, 5, z) == "Stone";
    EXPECT_GT(stones, known);
    EXPECT_EQ(int(game.All("Coin").size()), stones);
    known = stones;
  }
}

}  // namespace
}  // namespace Kelbo
