#include "Services/LocalDocumentStore.h"

#include "Engine/Core/Log.h"

namespace Services {

namespace {
// How soon changes by other programs are noticed.
constexpr std::chrono::milliseconds pollInterval{100};
}  // namespace

class LocalDocumentStore::Listener : public DocumentListener {
 public:
  Listener(LocalDocumentStore& store, int64_t id) : _store(store), _callbacks(store._callbacks), _id(id) {}
  ~Listener() override { Stop(); }

  void Stop() override {
    auto callbacks = _callbacks.lock();
    _callbacks.reset();
    if (!callbacks) return;
    callbacks->erase(_id);
    _store._worker.Add([&store = _store, id = _id] { store._watches.erase(id); });
  }

 private:
  LocalDocumentStore& _store;  // exists as long as the callbacks do
  std::weak_ptr<Callbacks> _callbacks;
  int64_t _id;
};

LocalDocumentStore::LocalDocumentStore(Engine::Scheduler& scheduler, std::string file,
                                       const Accounts& accounts, const Connection& connection, bool asServer)
    : _file(std::move(file)),
      _accounts(accounts),
      _connection(connection),
      _asServer(asServer),
      _worker(scheduler) {}

Caller LocalDocumentStore::CurrentCaller() const {
  return {_accounts.Current() ? _accounts.Current()->id : "", _asServer};
}

// Opened by the first who needs it, and again after a failure.
DocumentDatabase& LocalDocumentStore::Database() {
  if (!_database) _database = std::make_unique<DocumentDatabase>(_file);
  return *_database;
}

Task<DocumentSnapshot> LocalDocumentStore::Get(StorePath document) {
  return Serve([document = std::move(document)](DocumentDatabase& database, const Caller& caller) {
    return database.Get(document, caller).document;
  });
}

Task<DocumentStore::Documents> LocalDocumentStore::Get(Query query) {
  return Serve([query = std::move(query)](DocumentDatabase& database, const Caller& caller) {
    Documents documents;
    for (auto& found : database.Get(query, caller)) documents.push_back(std::move(found.document));
    return documents;
  });
}

Task<> LocalDocumentStore::Commit(WriteBatch batch) {
  return Serve([batch = std::move(batch)](DocumentDatabase& database, const Caller& caller) mutable {
    batch.MakeData();
    database.Apply(batch.Writes(), caller);
  });
}

Task<bool> LocalDocumentStore::Transact(std::function<bool(DocumentTransaction&)> function) {
  return Serve([function = std::move(function)](DocumentDatabase& database, const Caller& caller) {
    return database.Transact(function, caller);
  });
}

// ---- Listeners

std::shared_ptr<DocumentListener> LocalDocumentStore::Listen(StorePath document, DocumentCallback callback) {
  auto read = [document, caller = CurrentCaller()](DocumentDatabase& database) {
    return std::vector{database.Get(document, caller)};
  };
  return Listen(read,
                [callback = std::move(callback)](const Documents& documents) { callback(documents[0]); });
}

std::shared_ptr<DocumentListener> LocalDocumentStore::Listen(Query query, QueryCallback callback) {
  auto read = [query, caller = CurrentCaller()](DocumentDatabase& database) {
    return database.Get(query, caller);
  };
  return Listen(Read(read), std::move(callback));
}

std::shared_ptr<DocumentListener> LocalDocumentStore::ListenAsServer(Query query, QueryCallback callback) {
  auto read = [query](DocumentDatabase& database) { return database.Get(query, {"", true}); };
  return Listen(Read(read), std::move(callback));
}

std::shared_ptr<DocumentListener> LocalDocumentStore::Listen(Read read, QueryCallback callback) {
  int64_t id = ++_lastListener;
  (*_callbacks)[id] = std::move(callback);
  if (id == 1) _worker.SetTick([this] { TellListeners(); }, pollInterval);
  _worker.Add([this, id, read = std::move(read)] {
    _watches[id].read = read;
    _mustTell = true;
  });
  return std::make_shared<Listener>(*this, id);
}

void LocalDocumentStore::TellListeners() {
  if (_watches.empty()) return;
  const bool offline = _connection.offline;
  try {
    if (!offline) _mustTell |= Database().TakeChanged();
  } catch (const Engine::Error&) {
    _mustTell = true;  // the reads below say what is wrong
  }
  // What changes while offline is told afterwards.
  if (!std::exchange(_mustTell, offline)) return;
  for (auto& [id, watch] : _watches) {
    if (offline && !watch.isFirst) continue;
    try {
      Tell(id, watch, offline);
      watch.hasFailed = false;
    } catch (const std::exception& error) {
      // Tried again until it works, but told only once.
      if (!watch.hasFailed) Engine::Log::Exception(error);
      watch.hasFailed = _mustTell = true;
    }
  }
}

void LocalDocumentStore::Tell(int64_t id, Watch& watch, bool fromCache) {
  std::vector<DocumentDatabase::Found> found = watch.read(Database());
  std::vector<std::pair<std::string, int64_t>> state;
  for (const auto& one : found) state.emplace_back(one.document.Path().Text(), one.revision);
  if (!watch.isFirst && state == watch.told) return;
  watch.isFirst = false;
  watch.told = std::move(state);

  Documents documents;
  for (auto& one : found) {
    documents.push_back(std::move(one.document));
    documents.back().fromCache = fromCache;
  }
  _worker.ToMain([weak = std::weak_ptr(_callbacks), id, documents = std::move(documents)] {
    auto callbacks = weak.lock();
    auto callback = callbacks ? callbacks->find(id) : Callbacks::iterator();
    if (!callbacks || callback == callbacks->end()) return;
    // A copy, as it may stop its own listener.
    QueryCallback call = callback->second;
    call(documents);
  });
}

}  // namespace Services
