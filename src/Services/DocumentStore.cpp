/*
 * Builds queries and write batches as plain data and refuses malformed ones before they reach the
 * service. The query methods append to or overwrite the query's own fields and return the query,
 * so calls can be chained. Every write enters a batch through WriteBatch::Add, whose checks throw
 * at the call that adds it. The single-document calls of DocumentStore fill a batch with one write
 * and hand it to Commit, so they follow the same path as larger batches.
 */
#include "Services/DocumentStore.h"

#include "Services/DocumentValues.h"

namespace Services {

using Engine::ArgumentError;

const Value& DocumentSnapshot::Data() const {
  if (!_data) throw Engine::MissingObjectError("There is no document '" + _path.Text() + "'.");
  return *_data;
}

const Value* DocumentSnapshot::Find(std::string_view field) const {
  return _data ? FindField(*_data, field) : nullptr;
}

Query::Query(StorePath path) : collection(std::move(path)) {
  if (!collection.IsCollection()) throw ArgumentError("'" + collection.Text() + "' is not a collection.");
}

// The name goes through the constructor, so it must pass as a collection path too.
Query Query::Group(std::string_view name) {
  Query query{StorePath{name}};
  query.isGroup = true;
  return query;
}

Query& Query::Where(std::string field, Test test, Value value) {
  filters.push_back({std::move(field), test, std::move(value)});
  return *this;
}

Query& Query::WhereIn(std::string field, Value::List values) {
  // Exactly 10 values still pass. The list then becomes the one value of a single filter.
  if (values.size() > maxInValues) throw ArgumentError("A filter takes at most 10 values.");
  return Where(std::move(field), Test::In, std::move(values));
}

Query& Query::OrderBy(std::string field, bool descending) {
  orders.push_back({std::move(field), descending});
  return *this;
}

Query& Query::Limit(int count) {
  limit = count;
  limitToLast = false;
  return *this;
}

// Shares its fields with Limit, so the later call counts: LimitToLast(5) after Limit(20) leaves
// the last 5.
Query& Query::LimitToLast(int count) {
  limit = count;
  limitToLast = true;
  return *this;
}

Query& Query::SetStart(DocumentSnapshot document, bool inclusive) {
  start = {std::move(document), inclusive};
  return *this;
}

Query& Query::SetEnd(DocumentSnapshot document, bool inclusive) {
  end = {std::move(document), inclusive};
  return *this;
}

std::string Query::Text() const { return (isGroup ? "*/" : "") + collection.Text(); }

void WriteBatch::Add(Kind kind, StorePath path, Value data) {
  if (!path.IsDocument()) throw ArgumentError("'" + path.Text() + "' is not a document.");
  // A Delete carries a null value, so only the other kinds have to bring a map.
  if (kind != Kind::Delete && data.GetKind() != Value::Kind::Map)
    throw ArgumentError("The data of '" + path.Text() + "' must be a map.");
  // Found out later, it would keep the whole batch from being written.
  if (IsTooDeep(data)) throw ArgumentError("The data of '" + path.Text() + "' is nested too deeply.");
  _writes.push_back({kind, std::move(path), std::move(data)});
}

void WriteBatch::SetLater(StorePath path, std::function<Value()> make) {
  // The empty map passes the checks in Add and holds the place until MakeData runs.
  Add(Kind::Set, std::move(path), Value::Map());
  _writes.back().make = std::move(make);
}

void WriteBatch::MakeData() {
  // The exchange empties `make` before it is run, so a second call leaves finished data alone.
  for (Write& write : _writes)
    if (const auto make = std::exchange(write.make, nullptr)) write.data = make();
}

Task<> DocumentStore::Set(StorePath document, Value data) {
  WriteBatch batch;
  batch.Set(std::move(document), std::move(data));
  return Commit(std::move(batch));
}

Task<> DocumentStore::Merge(StorePath document, Value data) {
  WriteBatch batch;
  batch.Merge(std::move(document), std::move(data));
  return Commit(std::move(batch));
}

Task<> DocumentStore::Update(StorePath document, Value fields) {
  WriteBatch batch;
  batch.Update(std::move(document), std::move(fields));
  return Commit(std::move(batch));
}

Task<> DocumentStore::Delete(StorePath document) {
  WriteBatch batch;
  batch.Delete(std::move(document));
  return Commit(std::move(batch));
}

}  // namespace Services
