#include "Builders/PaintedContentLoader.h"

#include "Builders/CustomPieceLibrary.h"
#include "Builders/Meshing/MeshCache.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Content/CustomSprite.h"
#include "Database/AssetDocuments.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneObject.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;

static std::vector<std::string> BuiltInBlocks() {
  std::vector<std::string> guids;
  for (const auto& set : Assets().Get<VoxelLevelEditor::PieceSetCollection>()->pieceSets)
    guids.push_back(set->guid);
  return guids;
}

Task<> CustomBlockLoader::LoadBlocks() {
  const auto game = StateOf<CurrentGame>()->GetGameData();
  const auto reading =
      loadAllBlocks ? BlocksDB::GetAllBlocks() : BlocksDB::GetBlocksForGame(*game, BuiltInBlocks());
  std::vector<CustomBlockData> blocks = co_await reading;
  const Task<> loading = StateOf<CustomPieceLibrary>()->LoadBlocks(std::move(blocks));
  co_await loading;
}

void CustomBlockLoader::LoadLocalBlocks(std::vector<std::shared_ptr<Engine::Texture>> textures) {
  StateOf<CustomPieceLibrary>()->LoadLocalBlocks(textures);
}

Task<> CustomSpriteLoader::LoadSprites() {
  const auto game = StateOf<CurrentGame>()->GetGameData();
  const auto reading = loadAllSprites ? SpriteDB::GetAllSprites() : SpriteDB::GetSpritesForGame(*game);
  std::vector<CustomSpriteData> sprites = co_await reading;
  const Task<> loading = StateOf<CustomSpriteLibrary>()->LoadSprites(std::move(sprites));
  co_await loading;
}

void CustomSpriteLoader::LoadLocalSprites(const std::vector<CustomSpriteData>& sprites,
                                          std::vector<std::shared_ptr<Engine::Texture>> textures) {
  StateOf<CustomSpriteLibrary>()->LoadLocalSprites(sprites, textures);
}

void AddPaintedContentLoaders(Bootstrapper& bootstrapper) {
  // A remix has the shapes of its original under the same GUIDs, perhaps in other sizes.
  StateOf<MeshCache>()->Clear();
  bootstrapper.helpers.blockLoader = &bootstrapper.Object().AddComponent<CustomBlockLoader>();
  bootstrapper.helpers.spriteLoader = &bootstrapper.Object().AddComponent<CustomSpriteLoader>();
}

std::set<std::string> FindMissingPictures(const GameData& game) {
  std::set<std::string> missing(game.blocks.begin(), game.blocks.end());
  for (const std::string& block : BuiltInBlocks()) missing.erase(block);
  for (const auto& [guid, block] : StateOf<CustomPieceLibrary>()->GetPieceSets()) missing.erase(guid);
  for (const std::string& guid : game.sprites) {
    const auto sprite = StateOf<CustomSpriteLibrary>()->GetCustomSprite(guid);
    if (!sprite || !sprite->spriteSheet) missing.insert(guid);
  }
  return missing;
}

Task<> LoadMissingPictures(GameData game) {
  const auto blocksRead = BlocksDB::GetBlocksForGame(game, BuiltInBlocks());
  const auto spritesRead = SpriteDB::GetSpritesForGame(game);
  std::vector<CustomBlockData> blocks = co_await blocksRead;
  std::vector<CustomSpriteData> sprites = co_await spritesRead;
  const Task<> both = Engine::WhenAll(StateOf<CustomPieceLibrary>()->LoadMoreBlocks(std::move(blocks)),
                                      StateOf<CustomSpriteLibrary>()->LoadSprites(std::move(sprites)));
  co_await both;
}

// A document is written after its picture.
template <class T, class Load>
static GameDataDbCommon::Listener Follow(CloudCollections::Name collection, const std::string& guid,
                                         Load load) {
  const auto take = [load](const Services::DocumentSnapshot& document) {
    const Services::DocumentStore::Documents alone{document};
    if (document.Exists()) load(TrafficStats::ConvertAndRecord<T>(alone)).Detach();
  };
  return GameDataDbCommon::Store().Listen({collection, guid}, take);
}

std::vector<GameDataDbCommon::Listener> FollowPictures(const GameData& game) {
  const auto blocks = StateOf<CustomPieceLibrary>();
  const auto sprites = StateOf<CustomSpriteLibrary>();
  std::vector<GameDataDbCommon::Listener> listeners;
  const std::vector<std::string> builtIn = BuiltInBlocks();
  for (const std::string& guid : game.blocks)
    if (std::ranges::count(builtIn, guid) == 0)
      listeners.push_back(Follow<CustomBlockData>(
          CloudCollections::BlocksCollection, guid,
          [blocks](auto painted) { return blocks->LoadMoreBlocks(std::move(painted)); }));
  for (const std::string& guid : game.sprites)
    listeners.push_back(Follow<CustomSpriteData>(
        CloudCollections::SpritesCollection, guid,
        [sprites](auto painted) { return sprites->LoadSprites(std::move(painted)); }));
  return listeners;
}

Task<> LoadBlocksOfAll() {
  const auto reading = BlocksDB::GetAllBlocks();
  std::vector<CustomBlockData> blocks = co_await reading;
  const Task<> loading = StateOf<CustomPieceLibrary>()->LoadMoreBlocks(std::move(blocks));
  co_await loading;
}

Task<> LoadSpritesOfAll() {
  const auto reading = SpriteDB::GetAllSprites();
  std::vector<CustomSpriteData> sprites = co_await reading;
  const Task<> loading = StateOf<CustomSpriteLibrary>()->LoadSprites(std::move(sprites));
  co_await loading;
}

}  // namespace Kelbo
