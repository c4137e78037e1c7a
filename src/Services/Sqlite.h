#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace Services {

// A database file that several programs use at once. Every failure is a
// ServiceError; values reach statements only as bound parameters.
class Sqlite {
 public:
  struct Argument {
    Argument(std::string_view value) : text(value) {}
    Argument(const std::string& value) : text(value) {}
    Argument(const char* value) : text(value) {}
    template <std::integral T>
    Argument(T value) : number(value), kind(Number) {}

    std::string_view text;
    int64_t number = 0;
    enum { Text, Number, Bytes } kind = Text;
  };
  static Argument Bytes(std::string_view bytes);

  // One run of a statement; its texts are valid until the next step.
  class Rows {
   public:
    Rows(const Rows&) = delete;
    ~Rows();
    bool Next();
    int64_t Number(int column) const;
    std::string_view Text(int column) const;

   private:
    friend class Sqlite;
    Rows(sqlite3* database, sqlite3_stmt* statement) : _database(database), _statement(statement) {}
    sqlite3* _database;
    sqlite3_stmt* _statement;
  };

  // Everything in its scope happens as one step; without a Commit, nothing did. Within another one
  // it is part of that.
  class Transaction {
   public:
    enum Kind { Read, Write };
    Transaction(Sqlite& database, Kind kind);
    Transaction(const Transaction&) = delete;
    ~Transaction();
    void Commit();

   private:
    Sqlite& _database;
    bool _open;
  };

  // Only the file's owner can read it. The script makes the tables where they are
  // missing.
  Sqlite(const std::string& path, const char* script);
  Sqlite(const Sqlite&) = delete;
  ~Sqlite();

  // Puts a damaged file aside, as "….damaged", and makes a new one that has every row
  // of these tables that can still be read. Says whether it did. While somebody has the
  // file open it waits for a later start; a disk without room for both is a failure.
  static bool Rescue(const std::string& path, const char* script, std::initializer_list<const char*> tables);

  // Statements are kept under the address of their text, which must be a literal.
  [[nodiscard]] Rows Select(const char* sql, std::initializer_list<Argument> arguments = {});
  void Run(const char* sql, std::initializer_list<Argument> arguments = {});
  int64_t LastId() const;

 private:
  // On a file beside the database: all who have it open share the lock, a rescue needs
  // it alone. Or they would go on writing into the file that was put aside.
  struct Lock {
    Lock(const std::string& path, int kind);
    Lock(const Lock&) = delete;
    ~Lock();
    int file;
  };

  void Open(const std::string& path, const char* script);
  void Close();

  Lock _lock;  // goes last
  sqlite3* _database = nullptr;
  std::unordered_map<const char*, sqlite3_stmt*> _statements;
};

}  // namespace Services
