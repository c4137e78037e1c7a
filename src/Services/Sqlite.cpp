#include "Services/Sqlite.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "Engine/Core/Files.h"
#include "Services/GroupFolder.h"
#include "Services/ServiceError.h"

namespace Services {

namespace {

constexpr int millisecondsToWait = 60'000;
// Such a file beside a database asks the next start to rescue it.
constexpr const char* damageSign = ".check";

bool IsDamage(int result) { return (result & 0xff) == SQLITE_CORRUPT || (result & 0xff) == SQLITE_NOTADB; }

void LeaveSign(const std::string& path) {
  const int sign = open((path + damageSign).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (sign >= 0) close(sign);
}

[[noreturn]] void Fail(sqlite3* database) {
  using Kind = ServiceError::Kind;
  const char* path = database ? sqlite3_db_filename(database, "main") : nullptr;
  const int result = sqlite3_errcode(database) & 0xff;
  if (path && IsDamage(result)) LeaveSign(path);
  throw ServiceError(result == SQLITE_FULL || result == SQLITE_IOERR ? Kind::NoRoom : Kind::Unavailable,
                     "Database " + std::string(path ? path : "") + ": " + sqlite3_errmsg(database));
}

void Check(sqlite3* database, int result) {
  if (result != SQLITE_OK) Fail(database);
}

// Only where there is none yet: closing a file drops every lock that this program's
// other connections hold on it.
void CreatePrivate(const std::string& path) {
  const int file = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  if (file < 0) return;
  close(file);
  LetGroupIn(path);
}

// Short waits of differing length: many writers take turns quickly, and none is
// left behind by the longer and longer waits of the built-in handler.
int WaitForOthers(void*, int attempt) {
  int milliseconds = 1 + attempt % 5;
  std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
  return attempt * 3 < millisecondsToWait;
}

}  // namespace

Sqlite::Argument Sqlite::Bytes(std::string_view bytes) {
  Argument argument(bytes);
  argument.kind = Argument::Bytes;
  return argument;
}

Sqlite::Lock::Lock(const std::string& path, int kind) {
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
  file = open((path + ".lock").c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
  LetGroupIn(path + ".lock");
  if (file < 0 || flock(file, kind) == 0) return;
  close(file);
  file = -1;
}

Sqlite::Lock::~Lock() {
  if (file >= 0) close(file);
}

Sqlite::Sqlite(const std::string& path, const char* script) : _lock(path, LOCK_SH) {
  CreatePrivate(path);
  try {
    Open(path, script);
  } catch (...) {
    Close();
    throw;
  }
}

void Sqlite::Open(const std::string& path, const char* script) {
  Check(_database,
        sqlite3_open_v2(path.c_str(), &_database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr));
  sqlite3_busy_handler(_database, WaitForOthers, nullptr);
  // While another program switches the same new file, this is refused without
  // asking the handler.
  int result = SQLITE_BUSY;
  for (int attempt = 0; result == SQLITE_BUSY && WaitForOthers(nullptr, attempt); ++attempt)
    result = sqlite3_exec(_database, "PRAGMA journal_mode=WAL", nullptr, nullptr, nullptr);
  Check(_database, result);
  Check(_database,
        sqlite3_exec(_database,
                     "PRAGMA synchronous=NORMAL; PRAGMA cache_size=-32000; PRAGMA wal_autocheckpoint=10000",
                     nullptr, nullptr, nullptr));
  Transaction transaction(*this, Transaction::Write);
  Check(_database, sqlite3_exec(_database, script, nullptr, nullptr, nullptr));
  transaction.Commit();
}

Sqlite::~Sqlite() { Close(); }

// ---- Damaged files

namespace {

struct Connection {
  explicit Connection(const std::string& path)
      : result(sqlite3_open_v2(path.c_str(), &database, SQLITE_OPEN_READWRITE, nullptr)) {}
  Connection(const Connection&) = delete;
  ~Connection() { sqlite3_close(database); }
  int Run(const char* sql) const { return sqlite3_exec(database, sql, nullptr, nullptr, nullptr); }

  sqlite3* database = nullptr;
  int result;
};

struct Statement {
  Statement(const Connection& connection, const std::string& sql)
      : result(sqlite3_prepare_v2(connection.database, sql.c_str(), -1, &handle, nullptr)) {}
  Statement(const Statement&) = delete;
  ~Statement() { sqlite3_finalize(handle); }

  sqlite3_stmt* handle = nullptr;
  int result;
};

bool CannotBeRead(const std::string& path) {
  const Connection database(path);
  return IsDamage(database.result == SQLITE_OK ? database.Run("SELECT COUNT(*) FROM sqlite_master")
                                               : database.result);
}

// Copies what can be read of a table that may be damaged in many places.
class TableCopy {
 public:
  TableCopy(const Connection& from, const Connection& to, const std::string& table)
      : _to(to.database),
        _up(from, "SELECT rowid, * FROM " + table + " WHERE rowid>=? ORDER BY rowid"),
        _down(from, "SELECT rowid, * FROM " + table + " WHERE rowid<=? ORDER BY rowid DESC"),
        _write(to, "INSERT OR IGNORE INTO " + table + " VALUES(" + Places() + ")") {}

  void Run() {
    if (_up.result != SQLITE_OK || _down.result != SQLITE_OK) return;
    Check(_to, _write.result);
    int64_t hole = 0, next = 0;  // no row from `hole` up to `next` could be read
    while (next < farthest) {
      const Part part = Copy(_up.handle, next);
      if (part.isWhole && next == 0) return;
      if (part.last >= next) Copy(_down.handle, next - 1);  // what a long step has missed
      if (part.isWhole) break;
      // Row by row at first. Farther from the last readable one the steps are longer, or a
      // damaged end would be searched for ever.
      if (part.last >= next)
        hole = next = part.last + 1;
      else
        next += 1 + (next - hole) / 100;
    }
    // A damaged row may have had any number and led past others.
    Copy(_down.handle, farthest);
  }

 private:
  static constexpr int64_t farthest = INT64_MAX / 2;
  struct Part {
    int64_t last;  // highest number of a row
    bool isWhole;
  };

  std::string Places() const {
    std::string places = "?";
    for (int i = 2; i < sqlite3_column_count(_up.handle); ++i) places += ",?";
    return places;
  }

  // Up to the first row that cannot be read.
  Part Copy(sqlite3_stmt* read, int64_t start) {
    int64_t last = -1;
    int result;
    sqlite3_bind_int64(read, 1, start);
    while ((result = sqlite3_step(read)) == SQLITE_ROW) {
      last = std::max<int64_t>(last, std::min<int64_t>(sqlite3_column_int64(read, 0), farthest));
      for (int i = 1; i < sqlite3_column_count(read); ++i)
        sqlite3_bind_value(_write.handle, i, sqlite3_column_value(read, i));
      sqlite3_step(_write.handle);
      Check(_to, sqlite3_reset(_write.handle));
    }
    sqlite3_reset(read);
    return {last, result == SQLITE_DONE};
  }

  sqlite3* _to;
  Statement _up, _down, _write;
};

void CopyReadable(const std::string& damaged, const std::string& rescued, const char* script,
                  std::initializer_list<const char*> tables) {
  CreatePrivate(rescued);
  const Connection from(damaged), to(rescued);
  Check(to.database, to.result);
  // Without a journal the room is needed only once, and what does not fit is known before
  // the damaged file is touched.
  Check(to.database, to.Run("PRAGMA journal_mode=OFF; PRAGMA cache_size=-32000; BEGIN"));
  Check(to.database, to.Run(script));
  // A file that was cut off is refused as a whole without the second one; the first one
  // makes reading possible where nothing can be written.
  from.Run("PRAGMA locking_mode=EXCLUSIVE; PRAGMA writable_schema=ON");
  const int readable = from.Run("SELECT COUNT(*) FROM sqlite_master");
  if (!IsDamage(readable)) Check(from.database, readable);
  for (const char* table : tables) TableCopy(from, to, table).Run();
  Check(to.database, to.Run("COMMIT"));
}

// The first ones have the most in them; only the last name is used again.
std::string NameAside(const std::string& path) {
  constexpr int mostKept = 5;
  const std::string first = path + ".damaged";
  std::string name = first;
  for (int number = 2; number <= mostKept && Engine::Files::Exists(name); ++number)
    name = first + "-" + std::to_string(number);
  return name;
}

}  // namespace

bool Sqlite::Rescue(const std::string& path, const char* script, std::initializer_list<const char*> tables) {
  using Engine::Files;
  if (!Files::Exists(path)) return false;
  const Lock lock(path, LOCK_EX | LOCK_NB);
  const std::string sign = path + damageSign, rescued = path + ".rescued";
  if (lock.file < 0 || (!Files::Exists(sign) && !CannotBeRead(path))) return false;

  Files::Delete(rescued);
  try {
    CopyReadable(path, rescued, script, tables);
  } catch (...) {
    Files::Delete(rescued);
    throw;
  }
  const std::string aside = NameAside(path);
  for (const char* part : {"", "-wal"}) Files::Delete(aside + part);
  std::filesystem::create_hard_link(path, aside);
  // Or the new file would take it for its own.
  if (Files::Exists(path + "-wal")) Files::Move(path + "-wal", aside + "-wal");
  Files::Delete(path + "-shm");
  Files::Move(rescued, path);
  Files::Delete(sign);
  return true;
}

void Sqlite::Close() {
  for (auto& [sql, statement] : _statements) sqlite3_finalize(statement);
  sqlite3_close(_database);
}

Sqlite::Rows Sqlite::Select(const char* sql, std::initializer_list<Argument> arguments) {
  sqlite3_stmt*& statement = _statements[sql];
  if (!statement)
    Check(_database, sqlite3_prepare_v3(_database, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
  int index = 0;
  for (const Argument& argument : arguments) {
    ++index;
    if (argument.kind == Argument::Number)
      Check(_database, sqlite3_bind_int64(statement, index, argument.number));
    else if (argument.kind == Argument::Text)
      Check(_database, sqlite3_bind_text64(statement, index, argument.text.data(), argument.text.size(),
                                           SQLITE_TRANSIENT, SQLITE_UTF8));
    else
      Check(_database, sqlite3_bind_blob64(statement, index, argument.text.data(), argument.text.size(),
                                           SQLITE_TRANSIENT));
  }
  return Rows(_database, statement);
}

void Sqlite::Run(const char* sql, std::initializer_list<Argument> arguments) {
  Rows rows(Select(sql, arguments));
  while (rows.Next()) {
  }
}

int64_t Sqlite::LastId() const { return sqlite3_last_insert_rowid(_database); }

Sqlite::Rows::~Rows() {
  sqlite3_reset(_statement);
  sqlite3_clear_bindings(_statement);
}

bool Sqlite::Rows::Next() {
  int result = sqlite3_step(_statement);
  if (result != SQLITE_ROW && result != SQLITE_DONE) Fail(_database);
  return result == SQLITE_ROW;
}

int64_t Sqlite::Rows::Number(int column) const { return sqlite3_column_int64(_statement, column); }

std::string_view Sqlite::Rows::Text(int column) const {
  // The pointer must be asked for first: the size belongs to its form.
  auto* bytes = static_cast<const char*>(sqlite3_column_blob(_statement, column));
  return {bytes ? bytes : "", size_t(sqlite3_column_bytes(_statement, column))};
}

Sqlite::Transaction::Transaction(Sqlite& database, Kind kind)
    : _database(database), _open(sqlite3_get_autocommit(database._database)) {
  if (_open) _database.Run(kind == Write ? "BEGIN IMMEDIATE" : "BEGIN");
}

Sqlite::Transaction::~Transaction() {
  // Some failures have ended the transaction already.
  if (_open && !sqlite3_get_autocommit(_database._database)) {
    try {
      _database.Run("ROLLBACK");
    } catch (const ServiceError&) {
    }
  }
}

void Sqlite::Transaction::Commit() {
  if (_open) _database.Run("COMMIT");
  _open = false;
}

}  // namespace Services
