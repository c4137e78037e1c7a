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

Sqlite::Sqlite(const std::string& path, const char* script) {
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
  // Only where there is none yet: closing a file drops every lock that this
  // program's other connections hold on it.
  int file = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  if (file >= 0) close(file);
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

bool CannotBeRead(const std::string& path) {
  sqlite3* database = nullptr;
  int result = sqlite3_open_v2(path.c_str(), &database, SQLITE_OPEN_READWRITE, nullptr);
  if (result == SQLITE_OK)
    result = sqlite3_exec(database, "SELECT COUNT(*) FROM sqlite_master", nullptr, nullptr, nullptr);
  sqlite3_close(database);
  return IsDamage(result);
}

// Returns whether it came to the end.
bool CopyRows(sqlite3* from, sqlite3* to, const std::string& table, const char* order) {
  sqlite3_stmt *read = nullptr, *write = nullptr;
  const std::string select = "SELECT * FROM " + table + " ORDER BY rowid " + order;
  if (sqlite3_prepare_v2(from, select.c_str(), -1, &read, nullptr) != SQLITE_OK) return false;
  std::string insert = "INSERT OR IGNORE INTO " + table + " VALUES(?";
  for (int i = 1; i < sqlite3_column_count(read); ++i) insert += ",?";
  int result = sqlite3_prepare_v2(to, (insert + ")").c_str(), -1, &write, nullptr);
  while (result == SQLITE_OK && (result = sqlite3_step(read)) == SQLITE_ROW) {
    for (int i = 0; i < sqlite3_column_count(read); ++i)
      sqlite3_bind_value(write, i + 1, sqlite3_column_value(read, i));
    sqlite3_step(write);
    result = sqlite3_reset(write);
  }
  sqlite3_finalize(read);
  sqlite3_finalize(write);
  return result == SQLITE_DONE;
}

}  // namespace

void Sqlite::CopyReadable(const std::string& damaged, std::initializer_list<const char*> tables) {
  sqlite3* source = nullptr;
  if (sqlite3_open_v2(damaged.c_str(), &source, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK) {
    // Else a file that was cut off is refused as a whole.
    sqlite3_exec(source, "PRAGMA writable_schema=ON", nullptr, nullptr, nullptr);
    Transaction transaction(*this, Transaction::Write);
    // What lies behind a damaged place is reached from the other end.
    for (const char* table : tables)
      CopyRows(source, _database, table, "ASC") || CopyRows(source, _database, table, "DESC");
    transaction.Commit();
  }
  sqlite3_close(source);
}

bool Sqlite::Rescue(const std::string& path, const char* script, std::initializer_list<const char*> tables) {
  using Engine::Files;
  if (!Files::Exists(path)) return false;
  const std::string sign = path + damageSign, aside = path + ".damaged", rescued = path + ".rescued";
  if (CannotBeRead(path)) LeaveSign(path);
  const int lock = open(sign.c_str(), O_RDWR | O_CLOEXEC);
  if (lock < 0) return false;
  struct Closing {
    int file;
    ~Closing() { close(file); }
  } closing{lock};
  flock(lock, LOCK_EX);
  // Another program that started as well may have done it meanwhile.
  if (!Files::Exists(sign)) return false;

  for (const char* part : {"", "-wal", "-shm"}) Files::Delete(rescued + part);
  Sqlite(rescued, script).CopyReadable(path, tables);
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

Sqlite::Transaction::Transaction(Sqlite& database, Kind kind) : _database(database) {
  _database.Run(kind == Write ? "BEGIN IMMEDIATE" : "BEGIN");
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
  _database.Run("COMMIT");
  _open = false;
}

}  // namespace Services
