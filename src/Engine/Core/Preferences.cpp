/*
 * Keeps settings in memory and merges them with a JSON file that other copies of the program may
 * write too. Each change is applied at once and also kept as a function until it is written. When
 * the file has a new stamp, its entries replace those in memory and the kept functions run again
 * on top. Flush does this under a lock on the folder, then writes the result.
 */
#include "Engine/Core/Preferences.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cmath>
#include <filesystem>
#include <utility>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"

namespace Engine {
namespace {

// While it exists, no other copy of the program writes beside this file.
class FolderLock {
 public:
  // Waits until the lock is free. If the folder cannot be opened, flock fails with another error
  // than EINTR and the loop ends without a lock. Closing the descriptor releases it.
  explicit FolderLock(const std::string& file) {
    const std::string folder = std::filesystem::path(file).parent_path().string();
    Files::CreateFolder(folder);
    _folder = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // Where there are no locks, writing without one is better than not writing.
    while (flock(_folder, LOCK_EX) != 0 && errno == EINTR) continue;
  }
  FolderLock(const FolderLock&) = delete;
  ~FolderLock() {
    if (_folder >= 0) close(_folder);
  }

 private:
  int _folder;
};

}  // namespace

Preferences::Preferences(const std::string& playerFolder, const std::string& profile) {
  if (playerFolder.empty()) return;
  _path = playerFolder + "/preferences/" + Files::SafeName(profile) + ".json";
  if (Files::Exists(_path)) Load();
}

Preferences::~Preferences() {
  try {
    Flush();
  } catch (const std::exception& error) {
    Log::Exception(error);
  }
}

Preferences::Stamp Preferences::StampOfFile() const {
  struct stat file {};
  if (stat(_path.c_str(), &file) != 0) return {};
  // Inode, size and time of change; all zeros stand for a file that is not there.
  return {int64_t(file.st_ino), file.st_size, file.st_mtim.tv_sec, file.st_mtim.tv_nsec};
}

void Preferences::Load() {
  // Taken before reading: if another copy writes in between, the stamp is already outdated and the
  // next Follow reads again.
  _stamp = StampOfFile();
  try {
    _entries = Json::Parse(Files::ReadText(_path)).AsMap();
  } catch (const Error& error) {
    std::string aside = _path + ".damaged";
    Log::Error("Preferences start empty, the old ones are kept as " + aside + ": " + error.what());
    Files::Move(_path, aside);
  }
}

// What is known here is better than a file that is gone or damaged.
void Preferences::Follow() {
  if (_path.empty()) return;
  const Stamp now = StampOfFile();
  // The new stamp is stored even if parsing fails below, so a damaged file is logged once and not
  // in each frame.
  if (now == Stamp() || std::exchange(_stamp, now) == now) return;
  try {
    _entries = Json::Parse(Files::ReadText(_path)).AsMap();
  } catch (const Error& error) {
    return Log::Exception(error);
  }
  for (const auto& [key, changes] : _changes)
    for (const auto& change : changes) change();
}

int Preferences::GetInt(std::string_view key, int fallback) const {
  const Value* value = _entries.Find(key);
  if (!value || value->GetKind() != Value::Kind::Int) return fallback;
  // The file may hold 64-bit numbers; those outside of int end at its limits.
  return int(std::clamp<int64_t>(value->AsInt(), INT_MIN, INT_MAX));
}

float Preferences::GetFloat(std::string_view key, float fallback) const {
  const Value* value = _entries.Find(key);
  return value && value->GetKind() == Value::Kind::Double ? float(value->AsDouble()) : fallback;
}

std::string Preferences::GetText(std::string_view key, std::string_view fallback) const {
  const Value* value = _entries.Find(key);
  return value && value->GetKind() == Value::Kind::Text ? value->AsText() : std::string(fallback);
}

void Preferences::SetFloat(std::string_view key, float value) {
  if (!std::isfinite(value)) throw ArgumentError("A preference must be a finite number.");
  Set(key, value);
}

void Preferences::Set(std::string_view key, Value value) {
  const Value* old = _entries.Find(key);
  if (old && *old == value) return;
  // A plain value makes earlier changes of this key pointless, so only the new one is kept for
  // replay.
  _changes.erase(std::string(key));
  Change(key, [this, name = std::string(key), value = std::move(value)] { _entries.Set(name, value); });
}

void Preferences::Change(std::string_view key, std::function<void()> change) {
  change();
  // Without a path nothing is ever written, so keeping the function would only gather memory.
  if (!_path.empty()) _changes[std::string(key)].push_back(std::move(change));
}

void Preferences::ChangeInt(std::string_view key, int fallback, std::function<int(int)> change) {
  // Reads the entry anew on each run. With 10 stored, adding 5 gives 15; if another copy has
  // written 20 by then, the replay gives 25. The given function may thus run several times and
  // should depend on its argument alone.
  Change(key, [this, name = std::string(key), fallback, change = std::move(change)] {
    _entries.Set(name, change(GetInt(name, fallback)));
  });
}

void Preferences::ChangeText(std::string_view key, std::function<std::string(const std::string&)> change) {
  Change(key, [this, name = std::string(key), change = std::move(change)] {
    const std::string text = change(GetText(name));
    if (text.empty())
      _entries.Erase(name);
    else
      _entries.Set(name, text);
  });
}

void Preferences::Delete(std::string_view key) {
  if (!Has(key)) return;
  const std::string name(key);
  _changes.erase(name);
  Change(name, [this, name] { _entries.Erase(name); });
}

void Preferences::DeleteAll() {
  // Goes over a copy, since Delete erases from the entries.
  for (const auto& [key, value] : Value::Map(_entries)) Delete(key);
}

void Preferences::Flush() {
  if (_changes.empty()) return;
  // Set before anything that can throw, so a failure leaves it true.
  _isUnsaved = true;  // until it is written
  const FolderLock lock(_path);
  // Must come after the lock: a copy that wrote between this reading and our writing would lose
  // its changes.
  Follow();
  const std::string text = Json::Write(_entries, true);
  // What no start could read would lose everything: the old file is better.
  if (text.size() > Json::maxBytes) throw FileError("The preferences are too long to be kept.");
  Files::WriteText(_path, text);
  // Otherwise the next Follow would take our own writing for that of another copy. The changes are
  // dropped only now, so a failed attempt is made again with all of them.
  _stamp = StampOfFile();
  _changes.clear();
  _isUnsaved = false;
}

void Preferences::FlushSoon() {
  using std::chrono::milliseconds, std::chrono::steady_clock;
  const auto now = steady_clock::now();
  if (_changes.empty() || now < _nextFlush) return;
  // Repeated failures are logged once, until a write succeeds.
  const bool isKnown = _isUnsaved;
  try {
    Flush();
  } catch (const Error& error) {
    if (!isKnown) Log::Exception(error);
  }
  // On a slow disk the game goes first, but a second is the most that a crash may cost.
  const steady_clock::duration pause = 20 * (steady_clock::now() - now);
  // A flush of 5 ms asks for 100 and gets 250, one of 30 ms gets 600, one of 80 ms is cut from
  // 1600 to 1000.
  _nextFlush = now + std::clamp<steady_clock::duration>(pause, milliseconds(250), milliseconds(1000));
}

}  // namespace Engine
