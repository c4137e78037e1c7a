#include "Services/LocalAnalyticsLog.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"

namespace Services {

using Engine::Value;

namespace {

// Holds the lock of a file for as long as it is open.
class LockedFile {
 public:
  explicit LockedFile(const std::string& path)
      : _file(open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600)) {
    if (_file < 0 || flock(_file, LOCK_EX) != 0) throw Engine::FileError("Cannot write '" + path + "'.");
  }
  LockedFile(const LockedFile&) = delete;
  ~LockedFile() {
    if (_file >= 0) close(_file);
  }
  int Get() const { return _file; }

 private:
  int _file;
};

void Append(const std::string& path, const std::string& line, size_t maxBytes) {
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

}  // namespace

void LocalAnalyticsLog::LogEvent(std::string name, Value::Map parameters) {
  if (_collecting) Write({{"event", std::move(name)}, {"parameters", std::move(parameters)}});
}

void LocalAnalyticsLog::SetUserProperty(std::string name, std::string value) {
  Write({{"userProperty", std::move(name)}, {"value", std::move(value)}});
}

void LocalAnalyticsLog::Write(Value::Map entry) {
  entry.Set("time", Engine::DateTime::UtcNow().ToIso());
  _worker.Add([this, entry = std::move(entry)] {
    try {
      std::string line = Engine::Json::Write(entry) + "\n";
      if (line.size() <= _maxBytes) Append(_path, line, _maxBytes);
    } catch (const Engine::Error& error) {
      Engine::Log::Exception(error);
    }
  });
}

}  // namespace Services
