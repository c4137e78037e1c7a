#pragma once

#include <string>
#include <vector>

#include "Foundation/IDataProvider.h"

// Text files in folders of the player's data on this device.
namespace Kelbo {

namespace LocalStorage {
std::string DraftDirectory();
std::string PublicDirectory();
std::string UserProfilesDirectory();
// Empty for kinds that have no folder.
std::string GetThumbnailFolder(ThumbnailType type);
}  // namespace LocalStorage

// Names of folders and files are single names; others throw an ArgumentError.
namespace IOUtility {
// Returns the folder's path, also if it is there already.
std::string CreateFolder(const std::string& folderName);
bool FileExists(const std::string& folderName, const std::string& fileName);
void SaveToFile(const std::string& json, const std::string& folderName, const std::string& fileName);
std::string LoadFromFile(const std::string& folderName, const std::string& fileName);

// These take and give whole paths, sorted.
std::vector<std::string> GetAllFilesInDirectoryOfType(const std::string& path, const std::string& extension);
std::vector<std::string> GetAllSubDirectoriesInDirectory(const std::string& path);
}  // namespace IOUtility

}  // namespace Kelbo
