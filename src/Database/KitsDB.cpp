/*
 * Stores kits and reads them back. A kit is one document with collections below it for entities,
 * rules, parameter types and models, while its blocks and sprites are lists in the document
 * itself. The list functions differ only in their filter and all end in GetKits.
 */
#include "Database/KitsDB.h"

#include "Database/CommentsDb.h"
#include "Database/GameDataDbCommon.h"
#include "Database/TrafficStats.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using namespace CloudCollections;
using Engine::Task;
using Services::StorePath;

template <class T>
static void SetAll(WriteOnlyTransaction& batch, const StorePath& collection, const std::vector<T>& items) {
  // The guid names the document, so items of one list need different guids to be kept apart.
  for (const T& item : items) batch.Set(collection / item.guid, item);
}

// Blocks and sprites in the contents are not written from there; the caller must have them in data
// already.
Task<> KitsDB::CreateKit(KitData data, KitContents contents) {
  // Replaces whatever version the caller had set.
  data.appVersion = appVersion;
  const StorePath kit{KitsCollection, data.guid};
  // The kit and its parts go into one batch, so a single commit covers them all.
  WriteOnlyTransaction batch;
  batch.Set(kit, data);
  SetAll(batch, kit / EntityCollection, contents.entities);
  SetAll(batch, kit / RulesCollection, contents.customRules);
  SetAll(batch, kit / ParameterTypeCollection, contents.customParameters);
  SetAll(batch, kit / ModelsCollection, contents.models);
  const Task<> commit = batch.CommitAsync();
  co_await commit;
}

// A kit is laid out as a game is.
Task<KitContents> KitsDB::GetKitContents(std::string kitGuid) {
  const std::string kits(KitsCollection);
  const auto entities = GameDataDbCommon::GetEntitiesListFromGameData(kitGuid, kits);
  const auto rules = GameDataDbCommon::GetCustomRulesFromGameData(kitGuid, kits);
  const auto types = GameDataDbCommon::GetCustomParameterTypesFromGameData(kitGuid, kits);
  const auto models = GameDataDbCommon::GetModelsListFromGameData(kitGuid, kits);
  const auto reading = GameDataDbCommon::Store().Get(StorePath{KitsCollection, kitGuid});
  const Task<> all = Engine::WhenAll(entities, rules, types, models, reading);
  // The five reads run together, and their results may be taken only after this.
  co_await all;
  // If the kit's document yields nothing, blocks and sprites come back empty.
  const KitData kit = TrafficStats::ConvertAndRecord<KitData>(reading.Result()).value_or(KitData());
  co_return KitContents{entities.Result(), rules.Result(), types.Result(),
                        models.Result(),   kit.blocks,     kit.sprites};
}

Task<> KitsDB::DeleteKit(std::string guid) { return Functions::DeleteKit(std::move(guid)); }

static Task<std::vector<KitData>> GetNewestKits(std::string field, Engine::Value value) {
  Services::Query query(StorePath{KitsCollection});
  return KitsDB::GetKits(query.Where(std::move(field), std::move(value)).OrderBy("publishedAt", true));
}

Task<std::vector<KitData>> KitsDB::GetPersonalKits(const UserData& user) {
  // Filters by owner alone, so the user's public kits are listed too.
  return GetNewestKits("userId", user.guid);
}
Task<std::vector<KitData>> KitsDB::GetPublicKits() { return GetNewestKits("isPublic", true); }

Task<std::vector<KitData>> KitsDB::GetKits(Services::Query query) {
  return GameDataDbCommon::GetListFromQuery<KitData>(std::move(query));
}

}  // namespace Kelbo
