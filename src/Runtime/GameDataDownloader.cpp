#include "Runtime/GameDataDownloader.h"

#include "Builders/Voxel/PieceSet.h"
#include "Database/AssetDocuments.h"
#include "Database/GameDataLoader.h"
#include "Database/QuestDB.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/ImageFile.h"
#include "Runtime/LevelBase.h"
#include "Services/FileStore.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Log;
using Engine::Task;
using Textures = PackedGame::Textures;

namespace {

// Null where there is none.
Task<std::shared_ptr<Engine::Texture>> DownloadTexture(std::string folder, std::string guid) {
  std::shared_ptr<Engine::Texture> texture;
  Log::Info("Downloading texture " + guid + "...");
  try {
    const auto reading =
        Engine::App::Current().System<Services::FileStore>().Download(folder + guid + ".png");
    const Services::Bytes bytes = co_await reading;
    texture = Engine::ImageFile::Decode(bytes);
    texture->name = guid;
  } catch (const Services::ServiceError& error) {
    // Any other failure would leave a game that only looks whole.
    if (error.kind != Services::ServiceError::Kind::NotFound) throw;
    Log::Warning("There is no picture " + folder + guid);
  }
  co_return texture;
}

template <class Record>
Task<Textures> DownloadTextures(std::string folder, std::vector<Record> records) {
  Textures textures;
  for (size_t i = 0; i < records.size(); ++i) {
    const auto reading = DownloadTexture(folder, records[i].guid);
    const auto texture = co_await reading;
    if (texture) textures.push_back(texture);
  }
  co_return textures;
}

std::vector<std::string> BuiltInBlocks() {
  std::vector<std::string> guids;
  for (const auto& set : Engine::App::Current().assets.All<VoxelLevelEditor::PieceSet>())
    guids.push_back(set->guid);
  return guids;
}

void LogCount(size_t count, const char* what) {
  Log::Info("Downloaded " + std::to_string(count) + " " + what);
}

}  // namespace

Task<PackedGame> GameDataDownloader::Download(std::string gameGuid) {
  using namespace CloudStoragePaths;
  const std::string collection(CloudCollections::PublicCollection);
  PackedGame packed;
  const auto gameRead = GameDataLoader::RetrieveGameData(gameGuid, collection);
  const std::optional<GameData> game = co_await gameRead;
  if (!game) throw Engine::MissingKeyError("There is no published game " + gameGuid);
  packed.game = std::make_shared<const GameData>(*game);
  Log::Info("Downloaded Game Data " + game->title);

  const auto questsRead = QuestDB::LoadQuests(gameGuid, collection);
  packed.quests = co_await questsRead;
  LogCount(packed.quests.size(), "Quests");

  const auto levelTypes = Engine::App::Current().assets.Get<LevelTypeCollection>();
  const auto contentRead = GameDataLoader::RetrieveData(gameGuid, collection, levelTypes);
  packed.content = co_await contentRead;
  Log::Info("Downloaded Data Store");

  const auto blocksRead = BlocksDB::GetBlocksForGame(*game, BuiltInBlocks());
  const std::vector<CustomBlockData> blocks = co_await blocksRead;
  const auto blockTexturesRead = DownloadTextures(std::string(BlockTextureUrl), blocks);
  packed.blocks = co_await blockTexturesRead;
  LogCount(packed.blocks.size(), "block textures");

  const auto spritesRead = SpriteDB::GetSpritesForGame(*game);
  packed.sprites = co_await spritesRead;
  LogCount(packed.sprites.size(), "sprite data");
  const auto spriteTexturesRead = DownloadTextures(std::string(SpriteTextureUrl), packed.sprites);
  packed.spriteTextures = co_await spriteTexturesRead;
  LogCount(packed.spriteTextures.size(), "sprite textures");

  const auto boxArtRead = DownloadTexture(std::string(GameBoxArtUrl), gameGuid);
  packed.boxArt = co_await boxArtRead;
  co_return packed;
}

}  // namespace Kelbo
