#pragma once

#include "Database/TrafficStats.h"

namespace Kelbo {

// The writes of one save, applied together or not at all. Whoever made it fills
// it and commits it once.
class WriteOnlyTransaction {
 public:
  // Replaces the whole document.
  void Set(Services::StorePath path, Engine::Value data);
  template <Engine::Described T>
  void Set(Services::StorePath path, const T& document) {
    Set(std::move(path), ToDocument(document));
  }
  // Made of the record by the service, on its own thread: nobody may change it any more.
  void SetLater(Services::StorePath path, std::function<Engine::Value()> make);
  // Changes only the given fields.
  void Merge(Services::StorePath path, Engine::Value fields);
  void Delete(Services::StorePath path);

  Engine::Task<> CommitAsync();
  // Only if the condition still holds when nobody else can write; says whether it did. It is
  // asked on the service's own thread.
  using Condition = std::function<bool(Services::DocumentTransaction&)>;
  Engine::Task<bool> CommitIfAsync(Condition condition);

 private:
  // Whoever reads from now on sees these writes, so nobody may get what was read before.
  void ForgetWhatWasRead() const;

  Services::WriteBatch _batch;
};

}  // namespace Kelbo
