#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Database/ThumbnailUtils.h"
#include "Storage/KitData.h"

namespace Kelbo {

struct GameData;
class ThumbnailCache;

// What players make for all games: blocks, sprites and models. Games name the
// blocks and sprites that they use.
namespace BlocksDB {
Engine::Task<> CreateOrUpdateBlockData(CustomBlockData data);
// Blocks that the app itself brings have no document.
Engine::Task<std::vector<CustomBlockData>> GetBlocksForGame(const GameData& game,
                                                            const std::vector<std::string>& builtIn);
Engine::Task<std::vector<CustomBlockData>> GetAllBlocks();
}  // namespace BlocksDB

namespace SpriteDB {
Engine::Task<> CreateOrUpdateSpriteData(CustomSpriteData data);
Engine::Task<std::vector<CustomSpriteData>> GetSpritesForGame(const GameData& game);
Engine::Task<std::vector<CustomSpriteData>> GetAllSprites();
}  // namespace SpriteDB

namespace ModelDb {
Engine::Task<> SaveModel(ModelData data);
Engine::Task<std::optional<ModelData>> GetModel(std::string guid);
// Newest first.
Engine::Task<std::vector<ModelData>> GetPublicModels();
Engine::Task<> UploadThumbnail(std::string modelGuid, TexturePointer texture,
                               std::shared_ptr<ThumbnailCache> thumbnailCache);
}  // namespace ModelDb

}  // namespace Kelbo
