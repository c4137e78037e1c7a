/*
 * Finds the two folders that the program works with, from environment variables first and from
 * fixed places after that. Where nothing fits it throws a FileError.
 */
#include "Engine/Core/Paths.h"

#include <cstdlib>
#include <filesystem>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

std::string Setting(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

}  // namespace

std::string Paths::PlayerFolder(const std::string& given) {
  if (!given.empty()) return given;
  std::string shared = Setting("XDG_DATA_HOME");
  // A relative one does not count, as the standard has it.
  if (shared.starts_with('/')) return shared + "/kelbo";
  std::string home = Setting("HOME");
  if (home.empty())
    throw FileError("There is no folder for the player's data: neither XDG_DATA_HOME nor HOME is set.");
  return home + "/.local/share/kelbo";
}

std::string Paths::DataFolder() {
  std::string given = Setting("KELBO_DATA");
  std::error_code fault;
  // An unset variable gives an empty path, which is no directory, so the search below goes on. One
  // that is set but wrong throws instead of falling back.
  if (std::filesystem::is_directory(given, fault)) return given;
  if (!given.empty()) throw FileError("KELBO_DATA names no folder: " + given);
  // For a program /a/b/c/game the loop tries /a/b/c/data, /a/b/data, /a/data and /data.
  auto folder = std::filesystem::read_symlink("/proc/self/exe", fault).parent_path();
  // Builds lie up to three levels below the sources.
  for (int i = 0; i < 4; ++i, folder = folder.parent_path())
    if (std::filesystem::is_directory(folder / "data", fault)) return (folder / "data").string();
  throw FileError("The data folder is missing; KELBO_DATA can name it.");
}

}  // namespace Engine
