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

Engine::Task<> WriteOnlyTransaction::CommitAsync() {
  std::vector<Services::StorePath> changed;
  for (const auto& write : _batch.Writes()) changed.push_back(write.path);
  const Engine::Task<> commit = DatabaseInternal::Store().Commit(std::move(_batch));
  // Whoever reads from now on sees these writes, so nobody may get what was read before.
  for (const auto& cache : Engine::App::Current().assets.All<GameDataCache>())
    for (const auto& path : changed) cache->Forget(path[0], path[1]);
  return commit;
}

}  // namespace Kelbo
