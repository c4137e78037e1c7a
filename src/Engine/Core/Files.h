#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Files and folders. Every failure is a FileError with one line that names the path.
class Files {
 public:
  // What is larger than any file of ours is damaged: a FormatError.
  static std::string ReadText(const std::string& path);
  static std::vector<uint8_t> ReadBytes(const std::string& path);

  // Replaces the file as a whole or leaves the old one as it was. Missing
  // folders are created. Only the file's owner can read it.
  static void WriteText(const std::string& path, std::string_view text);
  static void WriteBytes(const std::string& path, const std::vector<uint8_t>& bytes);

  static bool Exists(const std::string& path);
  static bool IsFolder(const std::string& path);
  static void CreateFolder(const std::string& path);
  // Creates it if needed, and fails if nothing can be written there.
  static void RequireWritableFolder(const std::string& path);
  static void Move(const std::string& from, const std::string& to);
  // A missing file is no failure. Folders go with all they hold.
  static void Delete(const std::string& path);
  // What a program that was killed while it wrote left in a folder and below it.
  static void DeleteUnfinished(const std::string& folder);
  // Paths of the files in a folder, and below it if asked, sorted; empty if there is no folder.
  static std::vector<std::string> List(const std::string& folder, std::string_view ending = "",
                                       bool below = false);

  // Returns the name if it can stand for one file in a folder, else throws an
  // ArgumentError: no separators, "..", control characters, nor an empty name.
  static const std::string& SafeName(const std::string& name);
};

}  // namespace Engine
