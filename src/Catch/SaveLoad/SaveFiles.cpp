/*
 * Writes groups of save files through a journal, so that an interrupted group can be finished at
 * the next start. Changes are handed to a worker, which writes the journal, then the files, and
 * then deletes the journal. Recover has to run before Read, or half of a group could be read. With
 * an empty folder name nothing is written or read.
 */
#include "Catch/SaveLoad/SaveFiles.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"

namespace Kelbo {

using Engine::Files;
using Engine::Value;

namespace {

// Holds all changes while they are carried out. Once it is there they are safe.
constexpr const char* journal = "/default.journal";

void Apply(const std::string& folder, const Value::Map& changes) {
  for (const auto& [name, text] : changes) {
    const std::string path = folder + "/" + Files::SafeName(name);
    if (text.IsNull())
      Files::Delete(path);
    else
      Files::WriteText(path, text.AsText());
  }
  // Comes last, since Recover repeats the changes for as long as the journal exists. Repeating
  // them does no harm: each is a whole text or a deletion, not a difference.
  Files::Delete(folder + journal);
}

void WriteAll(const std::string& folder, const SaveFiles::Changes& changes) {
  Value::Map written;
  for (const auto& [name, text] : changes) written.Set(name, text ? Value(*text) : Value());
  Files::WriteText(folder + journal, Engine::Json::Write(written));
  Apply(folder, written);
}

}  // namespace

SaveFiles::SaveFiles(Engine::Scheduler& scheduler, std::string folder)
    : _folder(std::move(folder)), _worker(scheduler) {}

SaveFiles& SaveFiles::Get() {
  Engine::App& app = Engine::App::Current();
  SaveFiles* files = app.FindSystem<SaveFiles>();
  return files ? *files : app.AddSystem<SaveFiles>(app.scheduler, app.options.dataFolder.string());
}

Engine::Task<> SaveFiles::Write(Changes changes) {
  if (_folder.empty()) return Engine::FinishedTask();
  return _worker.Run([folder = _folder, changes = std::move(changes)] { WriteAll(folder, changes); });
}

Engine::Task<> SaveFiles::Settled() {
  // An empty job, which has its turn after those queued before it.
  return _worker.Run([] {});
}

SaveFiles::Lock::~Lock() {
  if (file >= 0) close(file);
}

bool SaveFiles::Claim() {
  if (_folder.empty() || _lock.file >= 0) return true;
  Files::CreateFolder(_folder);
  // O_CLOEXEC keeps a program started from this one from inheriting the descriptor, and the lock
  // with it.
  const int file = open((_folder + "/catching.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0) return true;  // a folder that takes no files is told of elsewhere
  // Only a lock that is held elsewhere refuses the claim; if locking fails for another reason, the
  // game goes on.
  if (flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
    close(file);
    return false;
  }
  _lock.file = file;
  return true;
}

void SaveFiles::Recover() {
  if (_folder.empty() || !Files::Exists(_folder + journal)) return;
  try {
    Apply(_folder, Engine::Json::Parse(Files::ReadText(_folder + journal)).AsMap());
  } catch (const Engine::FileError&) {
    throw;  // the disk: the changes must not be lost
  } catch (const Engine::Error& error) {
    // A journal that cannot be parsed would fail again at each start, so it is moved out of the
    // way. The `+ 1` skips the leading slash, which leaves the bare file name.
    Engine::Log::Exception(error);
    SetAside(journal + 1);
  }
}

std::optional<std::string> SaveFiles::Read(const std::string& name) const {
  const std::string path = _folder + "/" + name;
  if (_folder.empty() || !Files::Exists(path)) return std::nullopt;
  return Files::ReadText(path);
}

void SaveFiles::SetAside(const std::string& name) const {
  const std::string path = _folder + "/" + name;
  Files::Move(path, path + ".unreadable");
}

}  // namespace Kelbo
