#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "Services/AccessRules.h"
#include "Services/DocumentStore.h"
#include "Services/Sqlite.h"

namespace Services {

// The service's side of the document store: everything here happens at once and
// on one thread, but other programs may use the same file.
class DocumentDatabase {
 public:
  struct Found {
    DocumentSnapshot document;
    int64_t revision = 0;
  };
  static constexpr size_t maxDocumentBytes = 16u << 20;

  // Before anybody opens it; see Sqlite::Rescue.
  static bool Rescue(const std::string& path);
  explicit DocumentDatabase(const std::string& path);

  Found Get(const StorePath& path, const Caller& caller);
  std::vector<Found> Get(const Query& query, const Caller& caller);
  void Apply(const std::vector<WriteBatch::Write>& writes, const Caller& caller);
  bool Transact(const std::function<bool(DocumentTransaction&)>& function, const Caller& caller);
  // A document with everything below it. What is not there is deleted already. The other writes
  // follow from it: they need no right, and are applied together with it.
  void DeleteTree(const StorePath& path, const Caller& caller,
                  const std::vector<WriteBatch::Write>& others = {});

  // True if documents may have changed since the last call, here or elsewhere.
  bool TakeChanged();

  Sqlite& Sql() { return _sql; }
  AccessRules RulesFor(const Caller& caller);

 private:
  struct IndexField {
    std::string name;
    enum Mode { Ascending, Descending, Element } mode;  // Element: an entry for each of a list's
  };
  // Documents of one collection name, sorted by fields. Made when a query first
  // needs it, and kept up with every write from then on.
  struct Index {
    int64_t id = 0;
    std::string collection;
    bool isGroup = false;
    std::vector<IndexField> fields;
  };
  struct Row {
    std::string key;
    StorePath path;
    std::shared_ptr<const Value> data;
    int64_t revision;
  };

  StoredDocument Load(const StorePath& path);
  void ApplyWithin(const std::vector<WriteBatch::Write>& writes, const Caller& caller);
  void Store(const DocumentChange& change, const Caller& caller);
  void ClaimNames(const DocumentChange& change);
  void BringUpToDate();
  void ClaimKnownNames();
  void BringBackDrafts();
  void LoadIndexes();
  const Index& IndexFor(const Query& query, const std::vector<Query::Order>& orders);
  void Build(const Index& index);
  static std::vector<std::string> KeysOf(const Index& index, const StorePath& path, const Value* data);
  static void AppendFields(const Index& index, size_t field, const Value& data, std::string key,
                           const std::string& end, std::vector<std::string>& keys);
  void Scan(const Index& index, const std::string& low, const std::string& high, bool backwards, int limit,
            size_t prefix, std::vector<Row>& rows);

  Sqlite _sql;
  std::unordered_map<std::string, Index> _indexes;  // by their stored description
  int64_t _dataVersion = 0;
  bool _changed = true;
};

}  // namespace Services
