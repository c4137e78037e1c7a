/*
 * Keeps documents as packed values in SQLite and answers queries by scanning sorted byte keys.
 * Writes go through ApplyWithin, which folds a batch into one change per path, has the access
 * rules check them and hands them to Store; that writes the row and brings the index entries into
 * line. A query becomes an index description in IndexFor, which builds the index on first use, and
 * then key ranges for Scan. Entries and queries must build their keys alike, or documents are
 * missed. ApplyWithin and Store open no transaction themselves and count on their caller's.
 */
#include "Services/DocumentDatabase.h"

#include <algorithm>
#include <optional>
#include <random>
#include <set>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Log.h"
#include "Services/DocumentValues.h"
#include "Services/PlayerNames.h"
#include "Services/ServiceError.h"

namespace Services {

using Engine::ArgumentError;
using Test = Query::Test;

namespace {

// In `documents`, `name` is the collection that directly holds the document and `creator` the
// account that its row was inserted for. Rows of `entries` lie in the order of their keys, so a
// range of them is read without sorting.
constexpr const char* tables = R"(
  CREATE TABLE IF NOT EXISTS documents(
    id INTEGER PRIMARY KEY, path TEXT NOT NULL UNIQUE, name TEXT NOT NULL, creator TEXT NOT NULL,
    revision INTEGER NOT NULL, data BLOB NOT NULL);
  CREATE INDEX IF NOT EXISTS documentNames ON documents(name);
  CREATE TABLE IF NOT EXISTS indexes(id INTEGER PRIMARY KEY, description BLOB NOT NULL UNIQUE);
  CREATE TABLE IF NOT EXISTS entries(
    indexId INTEGER NOT NULL, key BLOB NOT NULL, document INTEGER NOT NULL,
    PRIMARY KEY(indexId, key)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS files(
    path TEXT PRIMARY KEY, owner TEXT NOT NULL, type TEXT NOT NULL, updated INTEGER NOT NULL,
    bytes BLOB NOT NULL);
  CREATE TABLE IF NOT EXISTS bans(path TEXT PRIMARY KEY);
)";

// Sorts after everything that can follow in a key.
constexpr char last = char(0xff);

// Tells one state of a document from another, also if it was deleted meanwhile.
int64_t NewRevision() {
  // The shift drops one bit, so that the number fits into a signed one without turning negative.
  thread_local std::mt19937_64 random{std::random_device()()};
  return int64_t(random() >> 1);
}

// For "users/ab" this is "users". The path needs at least two parts.
const std::string& CollectionName(const StorePath& document) { return document[document.Size() - 2]; }

// Counts on Query::Test declaring the comparisons from Less on, behind exact tests such as In and
// Contains.
bool IsRange(Test test) { return test >= Test::Less; }

// The order that a query implies: a comparison sorts by its field.
std::vector<Query::Order> OrdersOf(const Query& query) {
  // With a filter plays > 5 and no order, the result is plays, ascending. A second comparison, of
  // likes, then throws, because one key range can bound only the first field of the order.
  std::vector<Query::Order> orders = query.orders;
  for (const Query::Filter& filter : query.filters) {
    if (!IsRange(filter.test)) continue;
    if (orders.empty()) orders.push_back({filter.field, false});
    if (orders[0].field != filter.field)
      throw ArgumentError("A query that compares '" + filter.field + "' must be ordered by it first.");
  }
  return orders;
}

// Filters for exact values come first in an index, always in the same order.
std::vector<const Query::Filter*> ExactFilters(const Query& query) {
  std::vector<const Query::Filter*> exact;
  for (const Query::Filter& filter : query.filters)
    if (!IsRange(filter.test)) exact.push_back(&filter);
  // Sorting by field lets a query for a and b share its index with one for b and a. The pointers
  // lead into the query, which must outlive them.
  std::stable_sort(exact.begin(), exact.end(), [](auto* a, auto* b) { return a->field < b->field; });
  return exact;
}

// None for what a bad disk has spoilt: one document must not cost all others.
std::shared_ptr<Value> TryUnpack(std::string_view data, std::string_view path) {
  try {
    return std::make_shared<Value>(Unpack(data));
  } catch (const Engine::Error& error) {
    Engine::Log::Error("The document '" + std::string(path) + "' is left out: " + error.what());
    return nullptr;
  }
}

// The same for a spoilt name.
std::optional<StorePath> TryParse(std::string_view path) {
  try {
    return StorePath::Parse(path);
  } catch (const Engine::Error& error) {
    Engine::Log::Error(std::string("A document is left out: ") + error.what());
    return {};
  }
}

// The part of a scan between two keys.
struct Bounds {
  // The range includes `low` and excludes `high`, and begins as wide as it can be. From and Before
  // only narrow it, so several filters and cursors can be applied in any sequence. Strings compare
  // as unsigned bytes here, just as blobs do in SQLite.
  std::string low;
  std::string high{last};

  void From(std::string key) { low = std::max(low, std::move(key)); }
  void Before(std::string key) { high = std::min(high, std::move(key)); }

  // The first byte of a key tells the kind of value. For plays > 5, `low` becomes the key of 5
  // with `last` behind it, which skips the entries with 5 whatever id follows; for plays <= 5 the
  // same bytes are the upper end and let those entries in.
  void Compare(Test test, const Value& value) {
    std::string key;
    AppendKey(key, value);
    // Only values of the same kind compare.
    From(key.substr(0, 1));
    Before(std::string(1, char(key[0] + 1)));
    if (test == Test::Less) Before(key);
    if (test == Test::LessOrEqual) Before(key + last);
    if (test == Test::Greater) From(key + last);
    if (test == Test::GreaterOrEqual) From(key);
  }
};

}  // namespace

// Indexes are made again by the queries that need them.
bool DocumentDatabase::Rescue(const std::string& path) {
  return Sqlite::Rescue(path, tables, {"documents", "files", "bans"});
}

DocumentDatabase::DocumentDatabase(const std::string& path) : _sql(path, tables) {
  LoadIndexes();
  // Without room on the disk the games can still be read. The next start does it.
  try {
    BringUpToDate();
  } catch (const ServiceError& error) {
    Engine::Log::Exception(error);
  }
}

// Outside a batch nothing is on its way, so both lookups read the database. The rules hold on to
// this object and must not outlive it.
AccessRules DocumentDatabase::RulesFor(const Caller& caller) {
  auto stored = [this](const StorePath& path) { return Load(path); };
  return AccessRules(caller, stored, stored);
}

// A row that cannot be unpacked gives null data but still its id, so that Store updates the row
// instead of inserting a second one at the same path. For a missing document only `wasBanned` is
// filled in.
StoredDocument DocumentDatabase::Load(const StorePath& path) {
  auto rows = _sql.Select("SELECT data, creator, revision, id FROM documents WHERE path=?", {path.Text()});
  if (!rows.Next()) {
    StoredDocument missing;
    missing.wasBanned = _sql.Select("SELECT 1 FROM bans WHERE path=?", {path.Text()}).Next();
    return missing;
  }
  return {TryUnpack(rows.Text(0), path.Text()), std::string(rows.Text(1)), rows.Number(2), rows.Number(3)};
}

DocumentDatabase::Found DocumentDatabase::Get(const StorePath& path, const Caller& caller) {
  if (!path.IsDocument()) throw ArgumentError("'" + path.Text() + "' is not a document.");
  const AccessRules rules = RulesFor(caller);
  rules.CheckRead(path);
  // The revision is passed on as stored, whatever Hide does to the data.
  StoredDocument stored = Load(path);
  rules.Hide(path, stored.data);
  return {DocumentSnapshot(path, stored.data), stored.revision};
}

// ---- Writing

void DocumentDatabase::Apply(const std::vector<WriteBatch::Write>& writes, const Caller& caller) {
  // Loading, checking and writing share one transaction, and the commit comes only after the last
  // document is stored, so a batch counts as a whole or not at all.
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  ApplyWithin(writes, caller);
  transaction.Commit();
  _changed = true;
}

void DocumentDatabase::ApplyWithin(const std::vector<WriteBatch::Write>& writes, const Caller& caller) {
  // There are three passes: the writes are folded together, then the changes are checked, then
  // stored. A Set followed by an Update of the same path becomes one change, with `before` as
  // stored and `after` holding the outcome of both.
  std::vector<DocumentChange> changes;
  changes.reserve(writes.size());
  std::unordered_map<std::string, size_t> places;
  auto stored = [this](const StorePath& path) { return Load(path); };
  // What the rules see of other documents in the batch: one that had data already counts as it was
  // before, and one that the batch makes counts with its new data and the caller as its creator.
  auto coming = [&](const StorePath& path) {
    auto place = places.find(path.Text());
    if (place == places.end()) return Load(path);
    const DocumentChange& change = changes[place->second];
    return change.before.data ? change.before : StoredDocument{change.after, caller.account};
  };
  AccessRules rules(caller, stored, coming);

  for (const WriteBatch::Write& write : writes) {
    // The size is taken before the push_back below, so it is the place that the new change will
    // get. A path met again keeps its first place.
    auto [place, isNew] = places.try_emplace(write.path.Text(), changes.size());
    if (isNew) {
      StoredDocument before = Load(write.path);
      const bool isReplaced = write.kind == WriteBatch::Kind::Set;
      // Merge and Update work on a copy, as `before` must stay as it was for the rules and the
      // index keys. A Set replaces everything and needs none. The copy has to be made before
      // `before` is moved away.
      auto after = before.data && !isReplaced ? std::make_shared<Value>(*before.data) : nullptr;
      changes.push_back({write.path, std::move(before), std::move(after)});
    }
    DocumentChange& change = changes[place->second];
    switch (write.kind) {
      case WriteBatch::Kind::Delete:
        change.after = nullptr;
        break;
      case WriteBatch::Kind::Set:
        change.after = std::make_shared<Value>(write.data);
        ResolveSet(*change.after);
        rules.KeepForeignFields(change);
        break;
      case WriteBatch::Kind::Merge:
        // A Merge makes the document where there is none, also after a Delete earlier in the
        // batch; an Update fails in both cases.
        if (!change.after) change.after = std::make_shared<Value>(Value::Map());
        ApplyMerge(*change.after, write.data);
        break;
      case WriteBatch::Kind::Update:
        if (!change.after)
          throw ServiceError(ServiceError::Kind::NotFound,
                             "There is no document '" + write.path.Text() + "'.");
        ApplyUpdate(*change.after, write.data);
        break;
    }
    rules.LimitDate(change);
  }
  // Checked in a loop of their own, since the rules read the database: if changes were stored in
  // between, later checks would take them for the old state.
  for (const DocumentChange& change : changes) rules.CheckWrite(change);
  // Another program may have made an index since the last look. Store must keep its entries up to
  // date too, or queries that use it would miss these documents.
  LoadIndexes();
  for (const DocumentChange& change : changes) {
    // The claims are worked out while the database still holds the old state of this document, but
    // with the earlier changes of the batch already stored.
    ClaimNames(change);
    Store(change, caller);
  }
}

void DocumentDatabase::ClaimNames(const DocumentChange& change) {
  const auto stored = [this](const StorePath& path) { return Load(path); };
  // Claims go straight to Store, past the access rules, and new ones get an empty creator, so they
  // belong to no player.
  for (const DocumentChange& claim : PlayerNames::ClaimsOf(change, stored)) Store(claim, {"", true});
}

// Once for each folder that an older version has used.
void DocumentDatabase::BringUpToDate() {
  constexpr int64_t newest = 2;
  const auto version = [this] {
    auto rows = _sql.Select("PRAGMA user_version");
    return rows.Next() ? rows.Number(0) : 0;
  };
  // Asked first without a transaction, so that an ordinary start does not have to wait for the
  // right to write.
  if (version() >= newest) return;
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  const int64_t old = version();  // another program may have been here meanwhile
  // A database at 0, as a new one is, goes through both steps; one at 1 only through the second.
  // The version number is part of the transaction, so it cannot say that a step is done whose
  // changes were lost.
  if (old < 1) ClaimKnownNames();
  if (old < 2) BringBackDrafts();
  _sql.Run("PRAGMA user_version=2");
  transaction.Commit();
}

// For players from the time when names were not claimed yet. Of several with the same name, the
// first one has it.
void DocumentDatabase::ClaimKnownNames() {
  // The users are gathered first, so that the SELECT is finished before anything is written.
  std::vector<DocumentChange> users;
  {
    auto rows = _sql.Select("SELECT path, data FROM documents WHERE name='users' ORDER BY id");
    while (rows.Next())
      if (auto path = TryParse(rows.Text(0)))
        users.push_back({std::move(*path), {}, TryUnpack(rows.Text(1), rows.Text(0))});
  }
  const auto stored = [this](const StorePath& path) { return Load(path); };
  // Each claim is stored before the next user is looked at, so a later one with the same name
  // finds it taken. The empty `before` makes the name count as new.
  for (const DocumentChange& user : users)
    if (user.after && PlayerNames::HasFreeName(*user.after, stored)) ClaimNames(user);
}

// Drafts whose published game was deleted called themselves published, and were in no list. Whoever
// has seen such a game knows the code of its draft by now.
void DocumentDatabase::BringBackDrafts() {
  std::vector<StorePath> drafts;
  {
    // 'drafts' has six letters, so the text from the seventh on is the rest of the path:
    // 'drafts/ab' is compared with 'public/ab'.
    auto rows = _sql.Select(
        "SELECT path FROM documents AS draft WHERE name='drafts' AND NOT EXISTS "
        "(SELECT 1 FROM documents WHERE path='public'||substr(draft.path, 7))");
    while (rows.Next())
      if (auto path = TryParse(rows.Text(0))) drafts.push_back(std::move(*path));
  }
  for (const StorePath& path : drafts) {
    StoredDocument draft = Load(path);
    const Value* isPublished = draft.data ? draft.data->Find("isPublished") : nullptr;
    if (!isPublished || *isPublished != Value(true)) continue;
    // Changes a copy, because Store needs the old data to find the index entries to remove.
    auto listed = std::make_shared<Value>(*draft.data);
    for (const char* field : {"isPublished", "isShared"}) (*listed)[field] = false;
    Store({path, std::move(draft), std::move(listed)}, {"", true});
  }
}

// `before` must be what the database holds now: its id decides between updating and inserting, and
// its data gives the index keys to remove. From an outdated one, old entries would be left behind.
// The size is checked before anything is written.
void DocumentDatabase::Store(const DocumentChange& change, const Caller& caller) {
  std::string path = change.path.Text();
  if (change.after && !change.after->FitsIn(maxDocumentBytes))
    throw ServiceError(ServiceError::Kind::TooLarge, "The document '" + path + "' is too large.");

  int64_t id = change.before.id;
  if (!change.after) {
    _sql.Run("DELETE FROM documents WHERE id=?", {id});
    // Or a ban would end with the document, which its author may write anew.
    const Value* ban = change.before.data ? change.before.data->Find("isBanned") : nullptr;
    if (ban && *ban == Value(true)) _sql.Run("INSERT OR IGNORE INTO bans VALUES(?)", {path});
  } else if (id) {
    // The creator is left alone, so a document stays with whoever made it, whoever changes it
    // later.
    _sql.Run("UPDATE documents SET data=?, revision=? WHERE id=?",
             {Sqlite::Bytes(Pack(*change.after)), NewRevision(), id});
  } else {
    _sql.Run("INSERT INTO documents(path, name, creator, revision, data) VALUES(?,?,?,?,?)",
             {path, CollectionName(change.path), caller.account, NewRevision(),
              Sqlite::Bytes(Pack(*change.after))});
    id = _sql.LastId();
    // A ban is kept apart only until there is a document at the path again.
    if (change.before.wasBanned) _sql.Run("DELETE FROM bans WHERE path=?", {path});
  }
  for (const auto& [description, index] : _indexes) {
    if (index.collection != CollectionName(change.path)) continue;
    // KeysOf sorts its keys, so two lists can be compared directly. A change to fields that an
    // index does not cover gives equal lists and costs no writing; a deletion gives an empty new
    // one.
    auto old = KeysOf(index, change.path, change.before.data.get());
    auto now = KeysOf(index, change.path, change.after.get());
    if (old == now) continue;
    for (const std::string& key : old)
      _sql.Run("DELETE FROM entries WHERE indexId=? AND key=?", {index.id, Sqlite::Bytes(key)});
    for (const std::string& key : now)
      _sql.Run("INSERT INTO entries VALUES(?,?,?)", {index.id, Sqlite::Bytes(key), id});
  }
}

bool DocumentDatabase::Transact(const std::function<bool(DocumentTransaction&)>& function,
                                const Caller& caller) {
  // Reads go to the database under the caller's rules. Writes are only collected until the
  // function returns, so a read after a write still gives the old state.
  class Running : public DocumentTransaction {
   public:
    Running(DocumentDatabase& database, const Caller& caller) : _database(database), _caller(caller) {}
    DocumentSnapshot Get(const StorePath& path) override { return _database.Get(path, _caller).document; }
    std::vector<DocumentSnapshot> Get(const Query& query) override {
      std::vector<DocumentSnapshot> documents;
      for (Found& found : _database.Get(query, _caller)) documents.push_back(std::move(found.document));
      return documents;
    }

   private:
    DocumentDatabase& _database;
    const Caller& _caller;
  };
  // Opened before the function runs, so that what it reads and what is written from that belong to
  // one transaction.
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  Running running(*this, caller);
  bool result = false;
  try {
    // The result is merely handed back: with false the writes are still applied. To give them up,
    // the function has to throw.
    result = function(running);
    ApplyWithin(running.Writes(), caller);
    transaction.Commit();
  } catch (...) {
    // LoadIndexes fills the map again when it is next needed. An index kept here after its row was
    // undone would have an id that the table does not know.
    _indexes.clear();  // one that a query has made goes with the rest
    throw;
  }
  _changed = true;
  // Comes after the commit, so it is not called when the transaction fails, and an exception from
  // it undoes nothing.
  if (running.onCommitted) running.onCommitted();
  return result;
}

void DocumentDatabase::DeleteTree(const StorePath& path, const Caller& caller,
                                  const std::vector<WriteBatch::Write>& others) {
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  // Only the right to delete the topmost document is checked for the caller. The rest, `others`
  // included, is applied below with the rights of the server, since what lies beneath may have
  // been written by other players.
  RulesFor(caller).CheckWrite({path, Load(path), nullptr});
  std::vector<WriteBatch::Write> writes{{WriteBatch::Kind::Delete, path, Value()}};
  {
    // '0' follows '/'.
    auto rows = _sql.Select("SELECT path FROM documents WHERE path>? AND path<?",
                            {path.Text() + "/", path.Text() + "0"});
    while (rows.Next())
      if (const auto below = TryParse(rows.Text(0)))
        writes.push_back({WriteBatch::Kind::Delete, *below, Value()});
  }
  // What lies below a document that is gone belongs to nobody who could ask.
  bool mayAll = writes.size() == 1 || Load(path).data || caller.isServer;
  if (!mayAll)
    throw ServiceError(ServiceError::Kind::NotFound, "There is no document '" + path.Text() + "'.");
  writes.insert(writes.end(), others.begin(), others.end());
  ApplyWithin(writes, {caller.account, true});
  transaction.Commit();
  _changed = true;
}

bool DocumentDatabase::TakeChanged() {
  // SQLite changes this number when another connection has committed, not for commits of our own;
  // `_changed` stands for those. Asking uses the answer up: the next call tells only of what came
  // after.
  auto rows = _sql.Select("PRAGMA data_version");
  rows.Next();
  int64_t version = rows.Number(0);
  bool changed = _changed || version != _dataVersion;
  _dataVersion = version;
  _changed = false;
  return changed;
}

// ---- Indexes

void DocumentDatabase::LoadIndexes() {
  auto rows = _sql.Select("SELECT id, description FROM indexes");
  while (rows.Next()) {
    // This makes an empty index for a description not yet known; its id of 0 shows that it must be
    // filled in. Known ones are left as they are.
    Index& index = _indexes[std::string(rows.Text(1))];
    if (index.id) continue;
    Value description = Unpack(rows.Text(1));
    const Value::List& parts = description.AsList();
    index.id = rows.Number(0);
    index.collection = parts.at(0).AsText();
    index.isGroup = parts.at(1).AsBool();
    // Behind the collection and the group flag come pairs of field and mode, in the order that
    // IndexFor writes them.
    for (size_t i = 2; i + 1 < parts.size(); i += 2)
      index.fields.push_back({parts[i].AsText(), IndexField::Mode(parts[i + 1].AsInt())});
  }
}

// An index can be read from both ends, so the first field in the order always
// ascends in it.
const DocumentDatabase::Index& DocumentDatabase::IndexFor(const Query& query,
                                                          const std::vector<Query::Order>& orders) {
  // The description is the index's identity, so queries of the same shape share one, whatever
  // values they ask for. The fields of exact filters come first, which puts the matching entries
  // side by side, already in the wanted order.
  Value::List parts{query.collection.Id(), query.isGroup};
  for (const Query::Filter* filter : ExactFilters(query)) {
    parts.push_back(filter->field);
    parts.push_back(int(filter->test == Test::Contains ? IndexField::Element : IndexField::Ascending));
  }
  // For likes descending, then title ascending, the index has likes ascending and title
  // descending. Read from its end, it gives both as asked.
  for (const Query::Order& order : orders) {
    parts.push_back(order.field);
    parts.push_back(
        int(order.descending == orders[0].descending ? IndexField::Ascending : IndexField::Descending));
  }
  std::string description = Pack(parts);
  if (auto found = _indexes.find(description); found != _indexes.end()) return found->second;

  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  // Looks again within the transaction, as another program may have made the same index in the
  // meantime. Then there is nothing to write or commit.
  LoadIndexes();
  if (!_indexes.contains(description)) {
    _sql.Run("INSERT INTO indexes(description) VALUES(?)", {Sqlite::Bytes(description)});
    LoadIndexes();
    try {
      Build(_indexes.at(description));
      transaction.Commit();
    } catch (...) {
      // The row is undone with the transaction, so the map must forget the index as well;
      // otherwise the next query would find it here and read no entries.
      _indexes.erase(description);
      throw;
    }
  }
  return _indexes.at(description);
}

void DocumentDatabase::Build(const Index& index) {
  std::vector<std::pair<std::string, int64_t>> entries;
  {
    auto rows = _sql.Select("SELECT id, path, data FROM documents WHERE name=?", {index.collection});
    while (rows.Next()) {
      const auto path = TryParse(rows.Text(1));
      if (!path) continue;
      const auto data = TryUnpack(rows.Text(2), rows.Text(1));
      for (std::string& key : KeysOf(index, *path, data.get()))
        entries.emplace_back(std::move(key), rows.Number(0));
    }
  }
  // Inserted in key order, the entries are added to the table one behind the other. They were
  // gathered first so that the SELECT is over by then.
  std::sort(entries.begin(), entries.end());
  for (const auto& [key, document] : entries)
    _sql.Run("INSERT INTO entries VALUES(?,?,?)", {index.id, Sqlite::Bytes(key), document});
}

// The keys under which an index lists a document: none if it lacks a field.
std::vector<std::string> DocumentDatabase::KeysOf(const Index& index, const StorePath& path,
                                                  const Value* data) {
  std::vector<std::string> keys;
  if (!data) return keys;
  // A key is the parent's path, the fields and the document's id; for a group, the fields and the
  // full path. The parent in front keeps a collection together, and the end tells documents with
  // equal fields apart, as the primary key of `entries` demands.
  std::string start;
  std::string end;
  if (!index.isGroup) AppendKey(start, std::string_view(path.Parent().Text()));
  AppendKey(end, std::string_view(index.isGroup ? path.Text() : path.Id()));
  AppendFields(index, 0, *data, std::move(start), end, keys);
  // A list that holds the same element twice would give the same key twice, which the table
  // refuses: a, a, b leaves two keys.
  std::sort(keys.begin(), keys.end());
  keys.erase(std::unique(keys.begin(), keys.end()), keys.end());
  return keys;
}

// Goes one field deeper with every call and adds a key once the fields are used up. An Element
// field branches for each element of its list, so `key` is taken by value and every branch extends
// its own. An empty list, a value that is no list or a missing field ends the branch without a
// key.
void DocumentDatabase::AppendFields(const Index& index, size_t field, const Value& data, std::string key,
                                    const std::string& end, std::vector<std::string>& keys) {
  if (field == index.fields.size()) {
    keys.push_back(key + end);
    return;
  }
  const IndexField& next = index.fields[field];
  const Value* value = FindField(data, next.name);
  if (!value) return;
  if (next.mode == IndexField::Element) {
    if (value->GetKind() != Value::Kind::List) return;
    for (const Value& element : value->AsList()) {
      std::string longer = key;
      AppendKey(longer, element);
      AppendFields(index, field + 1, data, std::move(longer), end, keys);
    }
    return;
  }
  if (next.mode == IndexField::Ascending)
    AppendKey(key, *value);
  else
    AppendDescendingKey(key, *value);
  AppendFields(index, field + 1, data, std::move(key), end, keys);
}

// ---- Queries

std::vector<DocumentDatabase::Found> DocumentDatabase::Get(const Query& query, const Caller& caller) {
  AccessRules rules = RulesFor(caller);
  rules.CheckList(query);
  std::vector<Query::Order> orders = OrdersOf(query);
  const Index& index = IndexFor(query, orders);
  bool isTurned = !orders.empty() && orders[0].descending;
  // The last rows of a query are the first ones from its other end, so `limitToLast` turns the
  // direction round, and the result is reversed further down. The last 3 of an ascending query are
  // read from the highest key downwards.
  bool backwards = isTurned != query.limitToLast;

  Bounds bounds;
  for (const Query::Filter& filter : query.filters)
    if (IsRange(filter.test)) bounds.Compare(filter.test, filter.value);
  // Turns the cursor's document into a key like those of the index, but without parent and exact
  // filters, as the bounds come behind the prefix. The fields of the order are the last ones of
  // the index.
  auto cut = [&](const Query::Cursor& cursor, bool isStart) {
    if (!cursor.document.Exists()) return;
    Index order{0, index.collection, query.isGroup, {}};
    order.fields.assign(index.fields.end() - orders.size(), index.fields.end());
    std::vector<std::string> keys;
    std::string id;
    AppendKey(id, std::string_view(query.isGroup ? cursor.document.Path().Text() : cursor.document.Id()));
    AppendFields(order, 0, cursor.document.Data(), "", id, keys);
    if (keys.empty()) throw ArgumentError("The cursor lacks a field that the query is ordered by.");
    // A descending query starts at the high end, so there the start sets the upper bound and the
    // end the lower one. The zero byte moves a lower bound past the document or an upper one just
    // behind it.
    bool isLow = isStart != isTurned;
    // What follows a key directly is the key with a zero byte more.
    if (isLow != cursor.inclusive) keys[0] += char(0);
    isLow ? bounds.From(keys[0]) : bounds.Before(keys[0]);
  };
  cut(query.start, true);
  cut(query.end, false);

  // One scan for each choice of the filters' values.
  std::set<std::string> prefixes{""};
  if (!query.isGroup) {
    std::string parent;
    AppendKey(parent, std::string_view(query.collection.Text()));
    prefixes = {parent};
  }
  // Appends values in the order in which IndexFor lists the fields. An In filter with three values
  // makes three prefixes of one, and two such filters make nine. The set drops repeated values,
  // which would list documents twice; an empty In list leaves no prefix and so no result.
  for (const Query::Filter* filter : ExactFilters(query)) {
    Value::List values = filter->test == Test::In ? filter->value.AsList() : Value::List{filter->value};
    std::set<std::string> longer;
    for (const std::string& prefix : prefixes) {
      for (const Value& value : values) {
        std::string key = prefix;
        AppendKey(key, value);
        longer.insert(std::move(key));
      }
    }
    prefixes = std::move(longer);
  }

  std::vector<Row> rows;
  {
    // Several scans must see the same state, or a document changed in between could turn up twice
    // or not at all.
    Sqlite::Transaction reading(_sql, Sqlite::Transaction::Read);
    // Every scan may take the full limit, since the first rows of the result could all lie under
    // one prefix.
    for (const std::string& prefix : prefixes)
      Scan(index, prefix + bounds.low, prefix + bounds.high, backwards, query.limit, prefix.size(), rows);
  }
  // Each scan is sorted in itself, so only several need merging. Their keys have lost the prefix
  // and compare by the order's fields and the id alone. The limit is applied after that.
  if (prefixes.size() > 1)
    std::sort(rows.begin(), rows.end(),
              [&](const Row& a, const Row& b) { return backwards ? b.key < a.key : a.key < b.key; });
  if (query.limit >= 0 && rows.size() > size_t(query.limit)) rows.resize(query.limit);
  if (query.limitToLast) std::reverse(rows.begin(), rows.end());

  std::vector<Found> found;
  found.reserve(rows.size());
  for (Row& row : rows) {
    std::shared_ptr<const Value> data = std::move(row.data);
    rules.Hide(row.path, data);
    found.push_back({DocumentSnapshot(std::move(row.path), std::move(data)), row.revision});
  }
  return found;
}

void DocumentDatabase::Scan(const Index& index, const std::string& low, const std::string& high,
                            bool backwards, int limit, size_t prefix, std::vector<Row>& rows) {
  // SQLite does not reorder a CROSS JOIN, so the entries are read in key order and each document
  // is looked up by its id. Reading can thus stop early without the whole range being sorted.
  auto selected = _sql.Select(
      backwards ? "SELECT key, path, revision, data FROM entries CROSS JOIN documents ON id=document "
                  "WHERE indexId=? AND key>=? AND key<? ORDER BY key DESC"
                : "SELECT key, path, revision, data FROM entries CROSS JOIN documents ON id=document "
                  "WHERE indexId=? AND key>=? AND key<? ORDER BY key",
      {index.id, Sqlite::Bytes(low), Sqlite::Bytes(high)});
  // Only sound ones count: who gets fewer than he asked for takes it for the end.
  const size_t end = limit < 0 ? SIZE_MAX : rows.size() + size_t(limit);
  // `rows` may hold the finds of earlier scans, so `end` counts on from there. The size is tested
  // first, so no row is fetched beyond the limit.
  while (rows.size() < end && selected.Next()) {
    auto path = TryParse(selected.Text(1));
    if (auto data = path ? TryUnpack(selected.Text(3), selected.Text(1)) : nullptr)
      rows.push_back({std::string(selected.Text(0).substr(prefix)), std::move(*path), std::move(data),
                      selected.Number(2)});
  }
}

}  // namespace Services
