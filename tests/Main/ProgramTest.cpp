#include <gtest/gtest.h>

#include "Main/CommandLine.h"
#include "Main/LaunchProfile.h"

namespace Kelbo {
namespace {

TEST(CommandLineTest, ReadsOptionsAndRefusesWhatItDoesNotKnow) {
  const char* good[] = {"--profile", "catching", "--frames", "60", "--headless", "--data", "/tmp/x"};
  CommandLine line = CommandLine::Parse(good);
  EXPECT_EQ(line.profile, "catching");
  EXPECT_EQ(line.frames, 60);
  EXPECT_TRUE(line.headless);
  EXPECT_EQ(line.data, "/tmp/x");

  const std::vector<std::vector<const char*>> bad = {{"--frame", "3"},       {"--frames"},
                                                     {"--frames", "3x"},     {"--frames", "0"},
                                                     {"--profile", "other"}, {"file"}};
  for (const auto& arguments : bad)
    EXPECT_THROW(CommandLine::Parse(arguments), Engine::ArgumentError) << arguments[0];
}

TEST(LaunchProfileTest, BuildIndexOneIsTheHomeOfEachProduct) {
  EXPECT_EQ(LaunchProfile::Named("creator").scenes[1], "Scenes/Main/Main");
  EXPECT_EQ(LaunchProfile::Named("catching").scenes[1], "Scenes/Main/Catch");
}

}  // namespace
}  // namespace Kelbo
