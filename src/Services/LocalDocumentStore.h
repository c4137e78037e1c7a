#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Services/Accounts.h"
#include "Services/Connection.h"
#include "Services/DocumentDatabase.h"
#include "Services/Worker.h"

namespace Services {

// Keeps the documents in a database file that other programs may use as well.
class LocalDocumentStore : public DocumentStore {
 public:
  // `asServer`: with the service's own rights, whoever is signed in.
  LocalDocumentStore(Engine::Scheduler& scheduler, std::string file, const Accounts& accounts,
                     const Connection& connection, bool asServer);

  Task<DocumentSnapshot> Get(StorePath document) override;
  Task<Documents> Get(Query query) override;
  Task<> Commit(WriteBatch batch) override;
  Task<bool> Transact(std::function<bool(DocumentTransaction&)> function) override;
  std::shared_ptr<DocumentListener> Listen(StorePath document, DocumentCallback callback) override;
  std::shared_ptr<DocumentListener> Listen(Query query, QueryCallback callback) override;

  // For the other services: runs `work(database, caller)` in its turn, on behalf
  // of the account that is signed in now.
  template <class F>
  auto Serve(F work) {
    return _worker.Run(
        [this, work = std::move(work), caller = CurrentCaller(), reaches = _connection.Reaches()]() mutable {
          if (!reaches) Connection::Fail();
          return work(Database(), caller);
        });
  }
  // A listener with the service's own rights.
  std::shared_ptr<DocumentListener> ListenAsServer(Query query, QueryCallback callback);

 private:
  class Listener;
  using Callbacks = std::unordered_map<int64_t, QueryCallback>;
  using Read = std::function<std::vector<DocumentDatabase::Found>(DocumentDatabase&)>;
  // What the worker knows of a listener: how to read, and what it told last.
  struct Watch {
    Read read;
    std::vector<std::pair<std::string, int64_t>> told;
    bool isFirst = true;
    bool hasFailed = false;
  };

  Caller CurrentCaller() const;
  DocumentDatabase& Database();
  std::shared_ptr<DocumentListener> Listen(Read read, QueryCallback callback);
  void TellListeners();
  void Tell(int64_t id, Watch& watch, bool fromCache);

  std::string _file;
  const Accounts& _accounts;
  const Connection& _connection;
  bool _asServer;
  int64_t _lastListener = 0;
  // Main thread only; a listener that outlives the store finds it gone.
  std::shared_ptr<Callbacks> _callbacks = std::make_shared<Callbacks>();

  // Worker only.
  std::unique_ptr<DocumentDatabase> _database;
  std::map<int64_t, Watch> _watches;
  bool _mustTell = false;
  Worker _worker;  // ends first
};

}  // namespace Services
