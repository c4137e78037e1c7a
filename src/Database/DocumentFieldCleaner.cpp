/*
 * Deletes fields from all documents that a query finds. Run works through a fixed plan, one query
 * after another, and DeleteFields reads the documents, then sends the updates with a limit on how
 * many are pending. A failed update ends the work, and what was deleted before stays deleted.
 */
#include "Database/DocumentFieldCleaner.h"

#include <algorithm>

#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Strings.h"

namespace Kelbo {

using Services::Query;

namespace {
constexpr size_t maxConcurrentTasks = 20;
}

Engine::Task<> DocumentFieldCleaner::Run(Services::DocumentStore& store) {
  struct Step {
    Query documents;
    std::vector<std::string> fields;
  };
  const Step plan[] = {
      {Query{{"users"}}, {"avatarData", "name", "profilePicGuid"}},
      {Query{{"drafts"}}, {"Thumbnail"}},
      {Query{{"public"}}, {"Thumbnail"}},
      {Query::Group("gameData"), {"Thumbnail"}},
      {Query::Group("entities"), {"type"}},
  };
  for (const Step& step : plan) {
    auto deleting = DeleteFields(store, step.documents, step.fields);
    co_await deleting;
  }
  Engine::Log::Info("Done");
}

Engine::Task<> DocumentFieldCleaner::DeleteFields(Services::DocumentStore& store, Query collection,
                                                  std::vector<std::string> fields) {
  // One update serves all documents: each field is set to the marker that deletes it.
  Engine::Value update;
  for (const std::string& field : fields) update[field] = Services::DeletedField();

  auto reading = store.Get(collection);
  const auto documents = co_await reading;
  Engine::Log::Info(Engine::Format("Deleting '{0}' from {1} documents under '{2}' ...",
                                   Engine::Join(fields, "', '"), documents.size(), collection.Text()));

  std::vector<Engine::Task<>> pending;
  for (const auto& document : documents) {
    // Documents with none of the fields cost no write.
    if (std::none_of(fields.begin(), fields.end(), [&](const auto& field) { return document.Find(field); }))
      continue;
    pending.push_back(store.Update(document.Path(), update));
    // Tested after adding, so the 21st pending update starts a wait that brings the number back to
    // 20.
    if (pending.size() <= maxConcurrentTasks) continue;
    auto oneDone = Engine::WhenAny(pending);
    const int done = co_await oneDone;
    // Asked for before the task is erased, because a failure would otherwise go unnoticed.
    pending[size_t(done)].Result();
    pending.erase(pending.begin() + done);
  }
  auto rest = Engine::WhenAll(pending);
  co_await rest;
}

}  // namespace Kelbo
