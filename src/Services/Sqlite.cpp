#include "Services/Sqlite.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "Services/ServiceError.h"

namespace Services {

namespace {

constexpr int millisecondsToWait = 60'000;

[[noreturn]] void Fail(sqlite3* database) {
  using Kind = ServiceError::Kind;
  const char* path = database ? sqlite3_db_filename(database, "main") : nullptr;
  const int result = sqlite3_errcode(database) & 0xff;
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
