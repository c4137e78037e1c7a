#include "Services/GroupFolder.h"

#include <sys/stat.h>

#include <filesystem>

namespace Services {

void LetGroupIn(const std::string& path) {
  constexpr mode_t ofGroup = S_ISGID | S_IWGRP;
  struct stat around {
  }, own{};
  const std::string folder = std::filesystem::path(path).parent_path().string();
  if (stat(folder.c_str(), &around) != 0 || (around.st_mode & ofGroup) != ofGroup) return;
  // Fails for what another member has made, who has let everybody in.
  if (stat(path.c_str(), &own) == 0) chmod(path.c_str(), S_ISDIR(own.st_mode) ? 02770 : 0660);
}

}  // namespace Services
