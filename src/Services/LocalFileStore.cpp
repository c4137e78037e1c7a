#include "Services/LocalFileStore.h"

#include <algorithm>

#include "Services/LocalDocumentStore.h"
#include "Services/ServiceError.h"

namespace Services {

namespace {

// No such machine exists; requests to it are answered here.
const std::string root = "https://files.kelbo.invalid/";

// The path behind an address or path. Names are plain, so that an address needs
// no escapes.
std::string PathOf(std::string path) {
  if (path.starts_with(root)) path.erase(0, root.size());
  StorePath::Parse(path);
  auto isPlain = [](char c) {
    return std::isalnum(uint8_t(c)) || c == '-' || c == '_' || c == '.' || c == '/';
  };
  if (!std::all_of(path.begin(), path.end(), isPlain))
    throw Engine::ArgumentError("This cannot be the path of a file: '" + path.substr(0, 100) + "'.");
  return path;
}

[[noreturn]] void ThrowMissing(const std::string& path) {
  throw ServiceError(ServiceError::Kind::NotFound, "There is no file '" + path + "'.");
}

void CheckSize(size_t size, size_t limit, const std::string& path) {
  if (size > limit) throw ServiceError(ServiceError::Kind::TooLarge, "The file '" + path + "' is too large.");
}

void CheckRights(DocumentDatabase& database, const Caller& caller, const std::string& path) {
  std::string owner;
  {
    auto rows = database.Sql().Select("SELECT owner FROM files WHERE path=?", {path});
    if (rows.Next()) owner = rows.Text(0);
  }
  database.RulesFor(caller).CheckFile(path, owner);
}

FileMetadata Find(DocumentDatabase& database, const Caller& caller, const std::string& path) {
  database.RulesFor(caller).CheckFileRead(path);
  auto rows = database.Sql().Select("SELECT length(bytes), type, updated FROM files WHERE path=?", {path});
  if (!rows.Next()) ThrowMissing(path);
  return {rows.Number(0), std::string(rows.Text(1)), Engine::DateTime{rows.Number(2)}};
}

}  // namespace

const std::string& LocalFileStore::Root() const { return root; }

Task<> LocalFileStore::Upload(std::string path, Bytes bytes, std::string contentType) {
  return _documents.Serve([given = std::move(path), bytes = std::move(bytes), type = std::move(contentType)](
                              DocumentDatabase& database, const Caller& caller) {
    std::string path = PathOf(given);
    CheckSize(bytes.size(), maxFileBytes, path);
    Sqlite::Transaction transaction(database.Sql(), Sqlite::Transaction::Write);
    CheckRights(database, caller, path);
    // Whoever replaces a file does not take it over.
    database.Sql().Run(
        "INSERT INTO files(path, owner, type, updated, bytes) VALUES(?,?,?,?,?) ON CONFLICT(path) DO "
        "UPDATE SET type=excluded.type, updated=excluded.updated, bytes=excluded.bytes",
        {path, caller.account, type, Engine::DateTime::UtcNow().ticks,
         Sqlite::Bytes({reinterpret_cast<const char*>(bytes.data()), bytes.size()})});
    transaction.Commit();
  });
}

Task<Bytes> LocalFileStore::Download(std::string path, size_t maxBytes) {
  return _documents.Serve(
      [given = std::move(path), maxBytes](DocumentDatabase& database, const Caller& caller) {
        std::string path = PathOf(given);
        CheckSize(Find(database, caller, path).size, maxBytes, path);
        auto rows = database.Sql().Select("SELECT bytes FROM files WHERE path=?", {path});
        if (!rows.Next()) ThrowMissing(path);
        std::string_view bytes = rows.Text(0);
        return Bytes(bytes.begin(), bytes.end());
      });
}

Task<std::string> LocalFileStore::GetUrl(std::string path) {
  return _documents.Serve([given = std::move(path)](DocumentDatabase& database, const Caller& caller) {
    std::string path = PathOf(given);
    Find(database, caller, path);
    return root + path;
  });
}

Task<FileMetadata> LocalFileStore::GetMetadata(std::string path) {
  return _documents.Serve([path = std::move(path)](DocumentDatabase& database, const Caller& caller) {
    return Find(database, caller, PathOf(path));
  });
}

Task<> LocalFileStore::Delete(std::string path) {
  return _documents.Serve([given = std::move(path)](DocumentDatabase& database, const Caller& caller) {
    std::string path = PathOf(given);
    Sqlite::Transaction transaction(database.Sql(), Sqlite::Transaction::Write);
    Find(database, caller, path);
    CheckRights(database, caller, path);
    database.Sql().Run("DELETE FROM files WHERE path=?", {path});
    transaction.Commit();
  });
}

}  // namespace Services
