/*
 * Stores and loads the blocks, sprites and models that players make, each kind in a collection of
 * its own with the asset's guid as document id. All saves go through `Save`, and a game's blocks
 * and sprites are read through `GetNamed`. Reads of a whole collection are left to
 * `GetListFromQuery`.
 */
#include "Database/AssetDocuments.h"

#include "Database/DatabaseInternal.h"
#include "Database/GameDataDbCommon.h"
#include "Database/ThumbnailCache.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using namespace CloudCollections;
using Engine::Task;
using GameDataDbCommon::GetListFromQuery;
using Services::Query;
using Services::StorePath;

// Creating and updating are the same write, because the path depends on nothing but the guid. `T`
// needs a `guid` member.
template <class T>
static Task<> Save(Name collection, T data) {
  const Task<> write = TrafficStats::SetAsyncAndRecord(StorePath{collection, data.guid}, ToDocument(data));
  co_await write;
}

// Takes the guids by value, so the game they came from may be gone before the read ends.
template <class T>
static Task<std::vector<T>> GetNamed(Name collection, std::vector<std::string> guids) {
  const auto read = DatabaseInternal::GetByGuids(std::string(collection), std::move(guids));
  const auto documents = co_await read;
  co_return TrafficStats::ConvertAndRecord<T>(documents);
}

Task<> BlocksDB::CreateOrUpdateBlockData(CustomBlockData data) {
  return Save(BlocksCollection, std::move(data));
}

Task<std::vector<CustomBlockData>> BlocksDB::GetBlocksForGame(const GameData& game,
                                                              const std::vector<std::string>& builtIn) {
  // Works on a copy, as the game must keep its full list. With blocks a, b, c and b built in, only
  // a and c are read.
  std::vector<std::string> guids = game.blocks;
  std::erase_if(guids, [&](const auto& guid) { return std::ranges::count(builtIn, guid) > 0; });
  return GetNamed<CustomBlockData>(BlocksCollection, std::move(guids));
}

Task<std::vector<CustomBlockData>> BlocksDB::GetAllBlocks() {
  return GetListFromQuery<CustomBlockData>(Query(StorePath{BlocksCollection}));
}

Task<> SpriteDB::CreateOrUpdateSpriteData(CustomSpriteData data) {
  return Save(SpritesCollection, std::move(data));
}

Task<std::vector<CustomSpriteData>> SpriteDB::GetSpritesForGame(const GameData& game) {
  return GetNamed<CustomSpriteData>(SpritesCollection, game.sprites);
}

Task<std::vector<CustomSpriteData>> SpriteDB::GetAllSprites() {
  return GetListFromQuery<CustomSpriteData>(Query(StorePath{SpritesCollection}));
}

Task<> ModelDb::SaveModel(ModelData data) { return Save(ModelsCollection, std::move(data)); }

Task<std::optional<ModelData>> ModelDb::GetModel(std::string guid) {
  const auto read = DatabaseInternal::Store().Get(StorePath{ModelsCollection, guid});
  const auto document = co_await read;
  co_return TrafficStats::ConvertAndRecord<ModelData>(document);
}

Task<std::vector<ModelData>> ModelDb::GetPublicModels() {
  Query query(StorePath{ModelsCollection});
  // The `true` asks for descending order, which puts the latest `publishedAt` first.
  return GetListFromQuery<ModelData>(query.OrderBy("publishedAt", true));
}

Task<> ModelDb::UploadThumbnail(std::string modelGuid, TexturePointer texture,
                                std::shared_ptr<ThumbnailCache> thumbnailCache) {
  // The cache comes first: it needs `modelGuid` before the next line moves it away, and the new
  // picture can be shown while the upload still runs.
  thumbnailCache->CacheThumbnail(modelGuid, texture);
  return ThumbnailUtils::UploadModelThumbnail(texture, std::move(modelGuid));
}

}  // namespace Kelbo
