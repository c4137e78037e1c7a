/*
 * Picks the session file of a running program by trying locks in turn: the plain name, then "-2",
 * "-3" and on, until one is not held elsewhere. The descriptor stays open, as closing it frees the
 * name for the next program.
 */
#include "Services/DeviceSessions.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "Engine/Core/Files.h"

namespace Services {

DeviceSessions::DeviceSessions(const std::string& folder, const std::string& deviceName) {
  const std::string name = folder + "/" + Engine::Files::SafeName(deviceName);
  own = device = name + ".session";
  Engine::Files::CreateFolder(folder);
  for (int number = 2;; ++number) {
    _lock = open((own + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // A folder that takes no files is told of elsewhere.
    if (_lock < 0 || flock(_lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
    close(_lock);
    own = name + "-" + std::to_string(number) + ".session";
  }
}

DeviceSessions::~DeviceSessions() {
  if (_lock >= 0) close(_lock);
}

}  // namespace Services
