/*
 * Turns folder and file names into paths below the app's data folder and does the file work there.
 * IOUtility's calls that take names go through PathOf, which passes each name through SafeName,
 * whereas the two listing calls use the path they are given unchanged.
 */
#include "Database/LocalStorage.h"

#include <algorithm>
#include <filesystem>

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"

namespace Kelbo {

using Engine::Files;

static std::string PathOf(const std::string& folderName) {
  return (Engine::App::Current().options.dataFolder / Files::SafeName(folderName)).string();
}
static std::string PathOf(const std::string& folderName, const std::string& fileName) {
  return PathOf(folderName) + "/" + Files::SafeName(fileName);
}

std::string LocalStorage::DraftDirectory() { return PathOf("drafts"); }
std::string LocalStorage::PublicDirectory() { return PathOf("public"); }
std::string LocalStorage::UserProfilesDirectory() { return PathOf("user_profiles"); }

std::string LocalStorage::GetThumbnailFolder(ThumbnailType type) {
  // The order must match the values of ThumbnailType: 0 gives "entities", 3 gives "drafts". These
  // are bare names, unlike the full paths above.
  constexpr const char* folders[] = {"entities", "rooms", "games", "drafts"};
  // The cast makes a negative value huge, so one comparison covers both ends: -1 and 4 both give
  // an empty name.
  return size_t(type) < std::size(folders) ? folders[size_t(type)] : "";
}

std::string IOUtility::CreateFolder(const std::string& folderName) {
  const std::string path = PathOf(folderName);
  // An existing folder is only worth a warning, and its contents stay as they are.
  if (Files::IsFolder(path))
    Engine::Log::Warning("Directory With GUID " + folderName + " Already Exists");
  else
    Files::CreateFolder(path);
  return path;
}

bool IOUtility::FileExists(const std::string& folderName, const std::string& fileName) {
  return Files::Exists(PathOf(folderName, fileName));
}

void IOUtility::SaveToFile(const std::string& json, const std::string& folderName,
                           const std::string& fileName) {
  Files::WriteText(PathOf(folderName, fileName), json);
}

std::string IOUtility::LoadFromFile(const std::string& folderName, const std::string& fileName) {
  return Files::ReadText(PathOf(folderName, fileName));
}

std::vector<std::string> IOUtility::GetAllFilesInDirectoryOfType(const std::string& path,
                                                                 const std::string& extension) {
  return Files::List(path, extension);
}

std::vector<std::string> IOUtility::GetAllSubDirectoriesInDirectory(const std::string& path) {
  std::vector<std::string> folders;
  // With an error code, a folder that cannot be opened gives an end iterator instead of an
  // exception. The loop then does nothing, and the check after it throws a FileError that names
  // the path.
  std::error_code failure;
  for (const auto& entry : std::filesystem::directory_iterator(path, failure))
    if (entry.is_directory()) folders.push_back(entry.path().string());
  if (failure) throw Engine::FileError("Cannot list the folder '" + path + "': " + failure.message());
  // The file system lists entries in no particular order.
  std::sort(folders.begin(), folders.end());
  return folders;
}

}  // namespace Kelbo
