#include <gmock/gmock.h>

#include <filesystem>

#include "Database/LocalStorage.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

TEST(LocalStorageTest, TextsAreKeptInFoldersOfThePlayersData) {
  Engine::AppOptions options;
  options.dataFolder = std::filesystem::temp_directory_path() / ("kelbo-" + Engine::NewGuid());
  const std::string root = options.dataFolder.string();
  const Engine::App app(options);

  EXPECT_EQ(IOUtility::CreateFolder("drafts"), LocalStorage::DraftDirectory());
  EXPECT_EQ(IOUtility::CreateFolder("drafts"), root + "/drafts");
  EXPECT_FALSE(IOUtility::FileExists("drafts", "a.json"));
  IOUtility::SaveToFile("{}", "drafts", "a.json");
  IOUtility::SaveToFile("", "drafts", "b.txt");
  EXPECT_EQ(IOUtility::LoadFromFile("drafts", "a.json"), "{}");
  EXPECT_THAT(IOUtility::GetAllFilesInDirectoryOfType(root + "/drafts", ".json"),
              ElementsAre(root + "/drafts/a.json"));
  EXPECT_THAT(IOUtility::GetAllSubDirectoriesInDirectory(root), ElementsAre(root + "/drafts"));

  EXPECT_THROW(IOUtility::LoadFromFile("drafts", "c.json"), Engine::FileError);
  EXPECT_THROW(IOUtility::SaveToFile("", "..", "a.json"), Engine::ArgumentError);
  EXPECT_THROW(IOUtility::LoadFromFile("drafts", "../drafts/a.json"), Engine::ArgumentError);
  EXPECT_EQ(LocalStorage::GetThumbnailFolder(ThumbnailType::Room), "rooms");
  EXPECT_EQ(LocalStorage::GetThumbnailFolder(ThumbnailType::Model), "");
  Engine::Files::Delete(root);
}

}  // namespace
}  // namespace Kelbo
