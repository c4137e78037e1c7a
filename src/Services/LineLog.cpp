#include "Services/LineLog.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Services/GroupFolder.h"

namespace Services {

namespace {

// Holds the lock of a file for as long as it is open.
class LockedFile {
 public:
  explicit LockedFile(const std::string& path)
      : _file(open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_NOFOLLOW | O_CLOEXEC, 0600)) {
    if (_file < 0 || flock(_file, LOCK_EX) != 0) throw Engine::FileError("Cannot write '" + path + "'.");
    LetGroupIn(path);
  }
  LockedFile(const LockedFile&) = delete;
  ~LockedFile() {
    if (_file >= 0) close(_file);
  }
  int Get() const { return _file; }

 private:
  int _file;
};

}  // namespace

void AppendLine(const std::string& path, const Engine::Value& entry, size_t maxBytes) {
  const std::string line = Engine::Json::Write(entry) + "\n";
  if (line.size() > maxBytes) return;
  Engine::Files::CreateFolder(std::filesystem::path(path).parent_path());
  // A lock of its own, as the log itself may be renamed by another program.
  LockedFile lock(path + ".lock");
  struct stat status;
  if (stat(path.c_str(), &status) == 0 && size_t(status.st_size) + line.size() > maxBytes)
    Engine::Files::Move(path, path + ".old");
  LockedFile log(path);
  if (write(log.Get(), line.data(), line.size()) != ssize_t(line.size()))
    throw Engine::FileError("Cannot write '" + path + "'.");
}

}  // namespace Services
