#pragma once

#include <string>

namespace Engine {

class Paths {
 public:
  // Where everything of the player lies: the given folder, else the user's own.
  static std::string PlayerFolder(const std::string& given = "");
  // What designers tune: KELBO_DATA, else `data` beside the program or the sources.
  static std::string DataFolder();
};

}  // namespace Engine
