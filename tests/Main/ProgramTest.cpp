/*
 * Checks the reading of the command line, the launch profiles and complete runs of the program.
 * The runs share a pattern: fill a CommandLine, point its data at a temporary folder, let
 * RunProgram work for a limited number of frames, then examine what is left, be it a picture, a
 * database, log lines or an exception. Only the notice is tested on an App put together here.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <set>

#include "Database/FirstGames.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Main/CommandLine.h"
#include "Main/LaunchProfile.h"
#include "Main/Notice.h"
#include "Main/Platform.h"
#include "Main/Program.h"
#include "Services/DocumentDatabase.h"
#include "Services/ServiceError.h"

namespace Kelbo {
namespace {

TEST(CommandLineTest, ReadsOptionsAndRefusesWhatItDoesNotKnow) {
  const char* good[] = {"--profile", "catching", "--frames", "60",    "--headless",
                        "--data",    "/tmp/x",   "--cloud",  "/tmp/y"};
  CommandLine line = CommandLine::Parse(good);
  EXPECT_EQ(line.profile, "catching");
  EXPECT_EQ(line.frames, 60);
  EXPECT_TRUE(line.headless);
  EXPECT_EQ(line.data, "/tmp/x");
  EXPECT_EQ(line.cloud, "/tmp/y");

  // A single argument that is no option can still be a shared game, as a link or as a bare code. A
  // word such as "file" below is neither and is refused.
  for (const char* shared : {"https://kelbo.example/play?gameId=1", "AB3DE7G"})
    EXPECT_EQ(CommandLine::Parse(std::span(&shared, 1)).shared, shared);

  // In order: an unknown option, a missing value, letters after a number, a count of zero, an
  // unknown profile, a stray word and an empty value.
  const std::vector<std::vector<const char*>> bad = {
      {"--frame", "3"},       {"--frames"}, {"--frames", "3x"}, {"--frames", "0"},
      {"--profile", "other"}, {"file"},     {"--data", ""}};
  for (const auto& arguments : bad)
    EXPECT_THROW(CommandLine::Parse(arguments), Engine::ArgumentError) << arguments[0];
}

TEST(LaunchProfileTest, BuildIndexOneIsTheHomeOfEachProduct) {
  EXPECT_EQ(LaunchProfile::Named("creator").scenes[1], "Scenes/Main/Main");
  EXPECT_EQ(LaunchProfile::Named("catching").scenes[1], "Scenes/Main/Catch");
}

// The catching game is darker.
TEST(ProgramTest, EachProductHasItsOwnLook) {
  const Engine::TemporaryFolder folder;
  CommandLine line;
  line.headless = line.fixedStep = true;
  line.frames = 60;
  line.data = folder.path;
  line.screenshot = folder.path / "picture.png";
  RunProgram(line);
  const auto picture = Engine::ImageFile::Load(line.screenshot.string());
  EXPECT_GT(picture->GetPixel(5, 5).g, 0.9f) << "the greeting stands on a light ground";
}

// Two people at one machine, or a classroom. Whoever also plays alone is a player of their own there.
TEST(ProgramTest, PlayersWithDataOfTheirOwnShareTheCloud) {
  const Engine::TemporaryFolder folder;
  // Runs the program once and returns the ids of the users its database then holds, leaving out
  // the author of the first games. An empty cloud leaves line.cloud unset, and the database is
  // then looked for in the "cloud" folder inside the player's data.
  const auto playersAfter = [&](const char* data, const char* cloud) {
    CommandLine line;
    line.headless = line.fixedStep = true;
    line.frames = 60;
    line.data = folder.path / data;
    if (*cloud) line.cloud = folder.path / cloud;
    RunProgram(line);
    const auto place = *cloud ? line.cloud : line.data / "cloud";
    std::set<std::string> players;
    for (const auto& user : Services::DocumentDatabase((place / "documents.db").string())
                                .Get(Services::Query({"users"}), {"", true}))
      if (user.document.Id() != FirstGames::Author) players.insert(user.document.Id());
    return players;
  };
  const auto anna = playersAfter("anna", "class");
  EXPECT_EQ(anna.size(), 1u);
  // Someone who uses the shared cloud gets no database in their own folder.
  EXPECT_FALSE(Engine::Files::Exists(folder.path / "anna/cloud"));
  const auto both = playersAfter("ben", "class");
  EXPECT_EQ(both.size(), 2u);
  // Coming back adds nobody: anna's folder still says who she is, so the class stays at two
  // players.
  EXPECT_EQ(playersAfter("anna", "class"), both);
  const auto alone = playersAfter("anna", "");
  EXPECT_EQ(alone.size(), 1u);
  // Naming the default place outright opens the same database, so the same single player is found.
  EXPECT_EQ(playersAfter("anna", "anna/cloud"), alone);
  EXPECT_EQ(playersAfter("anna", "class"), both);
}

// They need what the start of the game loads.
TEST(ProgramTest, OpensTheArenasOfTheCatchingGameByThemselves) {
  const Engine::TemporaryFolder folder;
  CommandLine line;
  line.profile = "catching";
  line.headless = line.fixedStep = true;
  line.frames = 100;
  // Both scenes use one data folder, so the second run starts with what the first has left there.
  for (const char* scene : {"Scenes/Main/CatchBoss", "Scenes/Main/CatchRaid"}) {
    line.scene = scene;
    line.data = folder.path;
    EXPECT_NO_THROW(RunProgram(line)) << scene;
  }
}

TEST(ProgramTest, TriesTheGamesOfTheMachines) {
  const Engine::TemporaryFolder folder;
  CommandLine line;
  line.profile = "catching";
  line.scene = "Scenes/TestGamesLoadable";
  line.headless = line.fixedStep = true;
  line.data = folder.path;
  line.frames = 13 * 60;  // the first one, and the start of the next
  std::string log;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine& said) { log += said.text + "\n"; });
  RunProgram(line);
  // The text looked for crosses a line break: one machine's test must end and the next must start
  // on the very next log line.
  EXPECT_NE(log.find(" test finished.\nTest machine: "), std::string::npos) << log;
}

TEST(ProgramTest, EndsWhereThePlayersDataCannotBeUsed) {
  using Engine::Files;
  const Engine::TemporaryFolder folder;
  CommandLine line;
  line.headless = line.fixedStep = true;
  line.frames = 1000;

  // A plain file stands where a folder is needed, so "file/player" cannot be created beneath it.
  Files::WriteText(folder.path / "file", "text");
  line.data = folder.path / "file/player";
  EXPECT_THROW(RunProgram(line), Engine::FileError);

  // No database, and nothing that can be rescued.
  Files::WriteText(folder.path / "player/cloud/documents.db/file", "text");
  // Writing a file beneath documents.db has made that name a folder, so it cannot be opened as a
  // database.
  line.data = folder.path / "player";
  EXPECT_THROW(RunProgram(line), Services::ServiceError);
}

TEST(ProgramTest, ANoticeStaysUntilItIsRead) {
  Engine::App app;
  AddPlatform(app, true);
  int frames = 0;
  app.frame.Add(Engine::FramePhase::Draw, [&] {
    // Frame 60 presses the button and frame 61 lets it go; in other frames the handler returns
    // before it looks for a button. This matters after the notice has closed, when there is none
    // to dereference.
    const bool isDown = ++frames == 60;
    if (!isDown && frames != 61) return;
    auto& button = app.scenes.FindFirst<Engine::Button>()->Object();
    app.System<Engine::Input>().Push(
        Engine::PointerEvent{0, isDown ? Engine::PointerPhase::Down : Engine::PointerPhase::Up,
                             Engine::RectTransform::Of(button)->ScreenCenter()});
  });
  // This call runs the frames itself until the button is tapped, so the handler that taps must be
  // added beforehand.
  ShowNotice(app, "There is no room on this device.");
  EXPECT_GE(frames, 61);
  app.RunFrame();
  EXPECT_FALSE(app.scenes.FindFirst<Engine::Button>());
}

TEST(ProgramTest, PutsADamagedDatabaseAside) {
  using Engine::Files;
  const Engine::TemporaryFolder folder;
  const std::string database = folder.path / "cloud/documents.db", damaged(5000, 'x');
  Files::WriteText(database, damaged);
  CommandLine line;
  line.headless = line.fixedStep = true;
  line.frames = 60;
  line.data = folder.path;
  EXPECT_NO_THROW(RunProgram(line));
  // The old content must survive whole under the new name. Comparing inside EXPECT_TRUE keeps a
  // failure from printing thousands of letters.
  EXPECT_TRUE(Files::ReadText(database + ".damaged") == damaged);
}

}  // namespace
}  // namespace Kelbo
