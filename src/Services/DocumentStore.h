#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"
#include "Services/StorePath.h"

namespace Services {

using Engine::Task;
using Engine::Value;

// A document as it was when it was read. A failed read gives no snapshot: its
// task fails, so "not there" is always the truth.
class DocumentSnapshot {
 public:
  DocumentSnapshot() = default;
  DocumentSnapshot(StorePath path, std::shared_ptr<const Value> data)
      : _path(std::move(path)), _data(std::move(data)) {}

  bool Exists() const { return _data != nullptr; }
  const StorePath& Path() const { return _path; }
  const std::string& Id() const { return _path.Id(); }
  // All fields; throws a MissingObjectError for a document that is not there.
  const Value& Data() const;
  // A field by its name or dotted path; null where there is none.
  const Value* Find(std::string_view field) const;

  // True for what a host answers from its memory instead of reading it again.
  bool fromCache = false;

 private:
  StorePath _path;
  std::shared_ptr<const Value> _data;
};

// Values that the service works out when it writes. They may stand for any
// field, also inside maps.
Value ServerTime();
Value Increment(Value amount);  // an absent field counts as 0
Value DeletedField();           // in updates and merges only

// What to read: plain data, built step by step. Documents that lack a field that
// the query filters or orders by never match; ties are ordered by id.
class Query {
 public:
  enum class Test { Equal, In, Contains, Less, LessOrEqual, Greater, GreaterOrEqual };
  struct Filter {
    std::string field;
    Test test;
    Value value;
  };
  struct Order {
    std::string field;
    bool descending;
  };
  struct Cursor {
    DocumentSnapshot document;
    bool inclusive = false;
  };
  // Most values that one "in" filter takes.
  static constexpr size_t maxInValues = 10;

  explicit Query(StorePath collection);
  // Every collection of this name, wherever it lies.
  static Query Group(std::string_view name);

  Query& Where(std::string field, Value equal) {
    return Where(std::move(field), Test::Equal, std::move(equal));
  }
  // Comparisons are possible for one field, which must then be the first in the order.
  Query& Where(std::string field, Test test, Value value);
  Query& WhereIn(std::string field, Value::List values);
  Query& OrderBy(std::string field, bool descending = false);
  Query& Limit(int count);
  // The last so many documents, still in the query's order.
  Query& LimitToLast(int count);
  Query& StartAt(DocumentSnapshot document) { return SetStart(std::move(document), true); }
  Query& StartAfter(DocumentSnapshot document) { return SetStart(std::move(document), false); }
  Query& EndAt(DocumentSnapshot document) { return SetEnd(std::move(document), true); }
  Query& EndBefore(DocumentSnapshot document) { return SetEnd(std::move(document), false); }

  // For messages.
  std::string Text() const;

  StorePath collection;
  bool isGroup = false;
  std::vector<Filter> filters;
  std::vector<Order> orders;
  int limit = -1;  // below 0: all
  bool limitToLast = false;
  Cursor start;
  Cursor end;

 private:
  Query& SetStart(DocumentSnapshot document, bool inclusive);
  Query& SetEnd(DocumentSnapshot document, bool inclusive);
};

// Writes that are applied together or not at all. Each keeps its own copy of the
// data, taken when it was added.
class WriteBatch {
 public:
  enum class Kind { Set, Merge, Update, Delete };
  struct Write {
    Kind kind;
    StorePath path;
    Value data;
    std::function<Value()> make = nullptr;  // makes the data, until `MakeData`
  };

  // Replaces the whole document.
  void Set(StorePath path, Value data) { Add(Kind::Set, std::move(path), std::move(data)); }
  // The same for large ones: the data is made on the service's own thread, so it has to
  // come from what nobody changes any more.
  void SetLater(StorePath path, std::function<Value()> make);
  // Changes the given fields, also within maps, and creates the document if needed.
  void Merge(StorePath path, Value data) { Add(Kind::Merge, std::move(path), std::move(data)); }
  // Changes the fields named by the keys, which may be dotted paths; fails if
  // there is no document.
  void Update(StorePath path, Value fields) { Add(Kind::Update, std::move(path), std::move(fields)); }
  void Delete(StorePath path) { Add(Kind::Delete, std::move(path), Value()); }

  const std::vector<Write>& Writes() const { return _writes; }
  // For the service, before it reads them.
  void MakeData();

 private:
  void Add(Kind kind, StorePath path, Value data);
  std::vector<Write> _writes;
};

// What a transaction's function reads, and the writes that it leaves.
class DocumentTransaction : public WriteBatch {
 public:
  virtual ~DocumentTransaction() = default;
  // The stored document, without this transaction's own writes.
  virtual DocumentSnapshot Get(const StorePath& path) = 0;
  virtual std::vector<DocumentSnapshot> Get(const Query& query) = 0;
  // Called when all is written, before anything else reaches the service from here.
  std::function<void()> onCommitted;
};

// Ends with this object, or earlier when it is stopped: no call follows.
class DocumentListener {
 public:
  virtual ~DocumentListener() = default;
  virtual void Stop() = 0;
};

// The hosted document database. Calls are made on the main thread, return at
// once and are carried out in order: a read sees every write asked for before it.
class DocumentStore {
 public:
  using Documents = std::vector<DocumentSnapshot>;

  virtual ~DocumentStore() = default;
  virtual Task<DocumentSnapshot> Get(StorePath document) = 0;
  virtual Task<Documents> Get(Query query) = 0;
  virtual Task<> Commit(WriteBatch batch) = 0;
  // Runs the function on another thread while nobody else can write; it must
  // touch nothing but what it was given. Ends with what the function returned;
  // if it throws, nothing is written and the task fails.
  virtual Task<bool> Transact(std::function<bool(DocumentTransaction&)> function) = 0;

  // The first snapshot, then one after every change, whoever made it. Offline, the
  // first one comes from memory and may be out of date.
  using DocumentCallback = std::function<void(const DocumentSnapshot&)>;
  using QueryCallback = std::function<void(const Documents&)>;
  [[nodiscard]] virtual std::shared_ptr<DocumentListener> Listen(StorePath document,
                                                                 DocumentCallback callback) = 0;
  [[nodiscard]] virtual std::shared_ptr<DocumentListener> Listen(Query query, QueryCallback callback) = 0;

  // Batches of one.
  Task<> Set(StorePath document, Value data);
  Task<> Merge(StorePath document, Value data);
  Task<> Update(StorePath document, Value fields);
  Task<> Delete(StorePath document);
};

}  // namespace Services
