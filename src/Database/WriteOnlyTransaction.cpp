#include "Database/WriteOnlyTransaction.h"

#include "Database/DatabaseInternal.h"
#include "Database/GameDataLoader.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

void WriteOnlyTransaction::Set(Services::StorePath path, Engine::Value data) {
  TrafficStats::RecordDocumentWrite(data, path);
  _batch.Set(std::move(path), std::move(data));
}

void WriteOnlyTransaction::SetLater(Services::StorePath path, std::function<Engine::Value()> make) {
  // Whoever counts bytes needs them now.
  if (TrafficStats::Current().track) return Set(std::move(path), make());
  _batch.SetLater(std::move(path), std::move(make));
}

void WriteOnlyTransaction::Merge(Services::StorePath path, Engine::Value fields) {
  TrafficStats::RecordDocumentWrite(fields, path);
  _batch.Merge(std::move(path), std::move(fields));
}

void WriteOnlyTransaction::Delete(Services::StorePath path) { _batch.Delete(std::move(path)); }

void WriteOnlyTransaction::ForgetWhatWasRead() const {
  for (const auto& cache : Engine::App::Current().assets.All<GameDataCache>())
    for (const auto& write : _batch.Writes()) cache->Forget(write.path[0], write.path[1]);
}

Engine::Task<> WriteOnlyTransaction::CommitAsync() {
  ForgetWhatWasRead();
  return DatabaseInternal::Store().Commit(std::move(_batch));
}

static void Add(const Services::WriteBatch::Write& write, Services::WriteBatch& batch) {
  using Kind = Services::WriteBatch::Kind;
  Engine::Value data = write.make ? write.make() : write.data;
  if (write.kind == Kind::Set) batch.Set(write.path, std::move(data));
  if (write.kind == Kind::Merge) batch.Merge(write.path, std::move(data));
  if (write.kind == Kind::Delete) batch.Delete(write.path);
}

Engine::Task<bool> WriteOnlyTransaction::CommitIfAsync(Condition condition) {
  ForgetWhatWasRead();
  return DatabaseInternal::Store().Transact(
      [batch = std::move(_batch), condition = std::move(condition)](Services::DocumentTransaction& store) {
        if (!condition(store)) return false;
        for (const auto& write : batch.Writes()) Add(write, store);
        return true;
      });
}

}  // namespace Kelbo
