#include "Services/GroupFolder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace Services {

void LetGroupIn(const std::string& path) {
  constexpr mode_t ofGroup = S_ISGID | S_IWGRP;
  struct stat around {
  }, own{};
  const std::string folder = std::filesystem::path(path).parent_path().string();
  if (stat(folder.c_str(), &around) != 0 || (around.st_mode & ofGroup) != ofGroup) return;
  // Another member may have put a link to a private file there.
  const int opened = open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
  if (opened < 0) return;
  const bool isThere = fstat(opened, &own) == 0;
  // Fails for what another member has made, who has let everybody in.
  if (isThere && S_ISDIR(own.st_mode)) fchmod(opened, 02770);
  if (isThere && S_ISREG(own.st_mode) && own.st_nlink == 1) fchmod(opened, 0660);
  close(opened);
}

}  // namespace Services
