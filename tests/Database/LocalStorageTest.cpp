/*
 * Checks that files are saved and loaded by folder name and file name below the app's data folder,
 * here a temporary one, while the two directory listings take and return full paths.
 */
#include <gmock/gmock.h>

#include "Database/LocalStorage.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/TemporaryFolder.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

TEST(LocalStorageTest, TextsAreKeptInFoldersOfThePlayersData) {
  const Engine::TemporaryFolder folder;
  const std::string root = folder.path;
  const Engine::App app({.dataFolder = root});

  EXPECT_EQ(IOUtility::CreateFolder("drafts"), LocalStorage::DraftDirectory());
  EXPECT_EQ(IOUtility::CreateFolder("drafts"), root + "/drafts");
  EXPECT_FALSE(IOUtility::FileExists("drafts", "a.json"));
  IOUtility::SaveToFile("{}", "drafts", "a.json");
  // A file of another type, which the search for ".json" has to leave out.
  IOUtility::SaveToFile("", "drafts", "b.txt");
  EXPECT_EQ(IOUtility::LoadFromFile("drafts", "a.json"), "{}");
  EXPECT_THAT(IOUtility::GetAllFilesInDirectoryOfType(root + "/drafts", ".json"),
              ElementsAre(root + "/drafts/a.json"));
  EXPECT_THAT(IOUtility::GetAllSubDirectoriesInDirectory(root), ElementsAre(root + "/drafts"));

  EXPECT_THROW(IOUtility::LoadFromFile("drafts", "c.json"), Engine::FileError);
  EXPECT_THROW(IOUtility::SaveToFile("", "..", "a.json"), Engine::ArgumentError);
  // This path leads back to a file that exists, but a name with ".." is refused for its form
  // alone.
  EXPECT_THROW(IOUtility::LoadFromFile("drafts", "../drafts/a.json"), Engine::ArgumentError);
  EXPECT_EQ(LocalStorage::GetThumbnailFolder(ThumbnailType::Room), "rooms");
  // Models have no local folder of their own, which an empty name expresses.
  EXPECT_EQ(LocalStorage::GetThumbnailFolder(ThumbnailType::Model), "");
}

}  // namespace
}  // namespace Kelbo
