/*
 * Checks writing, listing and deleting files, names that must stay within a folder, preferences
 * stored on disk, and unique ids. A write either replaces the file as a whole or leaves the old
 * one, even if it fails halfway. Preferences reach the disk by Flush or when their object goes, so
 * blocks in the tests stand for separate runs of a program. What two open objects changed must be
 * merged, and a damaged file is set aside.
 */
#include <gmock/gmock.h>
#include <stdlib.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/TemporaryFolder.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

class FilesTest : public testing::Test {
 protected:
  // Has to stand before folder, which takes its path from it.
  const TemporaryFolder temporary;
  const std::string folder = temporary.path;
};

}  // namespace

TEST_F(FilesTest, AFailedWriteLeavesTheOldFileWhole) {
  std::string path = folder + "/game.json";
  Files::WriteText(path, "old");

  // As on a full disk, part of the new content can still be written.
  rlimit old{};
  getrlimit(RLIMIT_FSIZE, &old);
  // Writing 5000 bytes now fails after the first 1000. The hard limit stays as it was, since an
  // ordinary process could not raise it again.
  rlimit small{1000, old.rlim_max};
  // By default this signal ends the process. When it is ignored, the write returns an error
  // instead.
  auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  std::string message;
  try {
    Files::WriteText(path, std::string(5000, 'x'));
  } catch (const FileError& error) {
    message = error.what();
  }
  // The limit holds for the whole process, so it is lifted before anything else is written, and
  // the catch above makes sure this line is reached.
  setrlimit(RLIMIT_FSIZE, &old);
  std::signal(SIGXFSZ, handler);

  EXPECT_THAT(message, testing::StartsWith("Cannot write " + path + ": "));
  EXPECT_EQ(Files::ReadText(path), "old");
  // A file cannot serve as a folder, and a folder cannot be replaced by a file. Neither attempt
  // may leave anything behind in the listing below.
  EXPECT_THROW(Files::WriteText(path + "/below", "x"), FileError);
  EXPECT_THROW(Files::WriteText(folder, "x"), FileError);
  EXPECT_THAT(Files::List(folder), ElementsAre(path));
  Files::WriteText(path, "new");
  EXPECT_EQ(Files::ReadText(path), "new");
}

TEST_F(FilesTest, ListsInOrderAndReadsBytes) {
  std::vector<uint8_t> bytes(10000);
  // 31 is odd, so the low byte runs through all 256 values, line ends and zeros among them.
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = uint8_t(i * 31);
  // The folder b does not exist yet and is made by the write.
  Files::WriteBytes(folder + "/b/x.png", bytes);
  EXPECT_EQ(Files::ReadBytes(folder + "/b/x.png"), bytes);
  for (const char* name : {"/c.json", "/a.json", "/b/d.json"}) Files::WriteText(folder + name, "");
  // With true the listing goes into subfolders and is sorted by the whole path, so b/d.json stands
  // between a.json and c.json. The ending leaves out x.png.
  EXPECT_THAT(Files::List(folder, ".json", true),
              ElementsAre(folder + "/a.json", folder + "/b/d.json", folder + "/c.json"));
  EXPECT_THAT(Files::List(folder, ".json"), ElementsAre(folder + "/a.json", folder + "/c.json"));
  EXPECT_TRUE(Files::List(folder + "/none").empty());
  EXPECT_THROW(Files::ReadText(folder), FileError);
  // Deleting what is not there is no error.
  Files::Delete(folder + "/none");
}

// As after a crash, or on a bad disk.
TEST_F(FilesTest, HugeFilesAreRefusedAndUnfinishedOnesGo) {
  Files::WriteText(folder + "/huge", "");
  std::filesystem::resize_file(folder + "/huge", uintmax_t(8) << 30);
  EXPECT_THROW(Files::ReadText(folder + "/huge"), FormatError) << "the disk is fine";
  std::filesystem::resize_file(folder + "/huge", 1);

  const std::string old = folder + "/below/.new-abcdef", young = folder + "/below/.new-ghijkl";
  Files::WriteText(old, "x");
  Files::WriteText(young, "x");
  // Age decides: the file from two hours ago goes, the fresh one stays.
  std::filesystem::last_write_time(old,
                                   std::filesystem::file_time_type::clock::now() - std::chrono::hours(2));
  Files::DeleteUnfinished(folder);
  EXPECT_FALSE(Files::Exists(old));
  EXPECT_TRUE(Files::Exists(young)) << "somebody may be writing it";
  EXPECT_TRUE(Files::Exists(folder + "/huge"));
  Files::DeleteUnfinished(folder + "/none");
}

TEST(SafeName, RefusesWhatLeavesTheFolder) {
  for (std::string name : {"", ".", "..", "../x", "a/b", "a\\b", "a\nb"})
    EXPECT_THROW(Files::SafeName(name), ArgumentError) << name;
  // The length is given because a plain literal would end at the zero byte and arrive as "a".
  EXPECT_THROW(Files::SafeName(std::string("a\0b", 3)), ArgumentError);
  EXPECT_EQ(Files::SafeName("my..game é"), "my..game é");
}

TEST_F(FilesTest, PreferencesLastFromRunToRun) {
  std::string path = folder + "/preferences/creator.json";
  {
    Preferences first(folder, "creator");
    first.SetInt("int", -5);
    first.SetFloat("float", 5);
    first.SetText("text", "héllo");
    first.SetText("gone", "x");
    first.Delete("gone");
  }
  {
    Preferences second(folder, "creator");
    EXPECT_EQ(second.GetInt("int"), -5);
    EXPECT_EQ(second.GetFloat("float"), 5);
    EXPECT_EQ(second.GetText("text"), "héllo");
    // A value of another kind counts as absent, so the fallback is returned.
    EXPECT_EQ(second.GetInt("text", 7), 7);
    EXPECT_FALSE(second.Has("gone"));
    EXPECT_FALSE(Preferences(folder, "catching").Has("int"));
    // Nothing changed, so nothing is written.
    Files::Delete(path);
    second.SetInt("int", -5);
  }
  EXPECT_FALSE(Files::Exists(path));
}

TEST_F(FilesTest, PreferencesOfTwoProgramsAreBothKept) {
  {
    Preferences before(folder, "creator");
    for (const char* key : {"first", "second", "gone", "stays"}) before.SetInt(key, 1);
  }
  {
    // Both have read the file before either changes it. If one wrote back all it had read, the
    // other's change would be undone, so just the changed keys may be applied to what is on disk.
    Preferences first(folder, "creator"), second(folder, "creator");
    first.SetInt("first", 2);
    first.Delete("gone");
    second.SetInt("second", 3);
  }
  const Preferences after(folder, "creator");
  EXPECT_EQ(after.GetInt("first"), 2);
  EXPECT_EQ(after.GetInt("second"), 3);
  EXPECT_EQ(after.GetInt("stays"), 1);
  EXPECT_FALSE(after.Has("gone"));
}

TEST_F(FilesTest, DamagedPreferencesAreKeptAside) {
  std::string path = folder + "/preferences/creator.json";
  // One text is cut short, the other is valid JSON but no map. Both count as damaged.
  for (const char* damaged : {"{\"int\": 5", "[1]"}) {
    Files::WriteText(path, damaged);
    Preferences preferences(folder, "creator");
    EXPECT_FALSE(preferences.Has("int"));
    preferences.SetInt("int", 6);
    // Needed because the object still lives while the next line reads the file through another
    // one.
    preferences.Flush();
    EXPECT_EQ(Preferences(folder, "creator").GetInt("int"), 6);
    EXPECT_EQ(Files::ReadText(path + ".damaged"), damaged);
  }
}

TEST(Guid, IsRandomAndRecognised) {
  std::string guid = NewGuid();
  EXPECT_TRUE(IsGuid(guid)) << guid;
  EXPECT_NE(guid, NewGuid());
  // Wrong in turn: one character short, a letter that is no hexadecimal digit, and no dashes.
  EXPECT_FALSE(IsGuid(guid.substr(1)));
  EXPECT_FALSE(IsGuid("00000000-0000-0000-0000-00000000000g"));
  EXPECT_FALSE(IsGuid("000000000000000000000000000000000000"));
}
