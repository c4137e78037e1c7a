#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Task.h"
#include "Storage/KitData.h"
#include "Storage/UserData.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

class ILevelDocumentConverterProvider;
struct GameData;
struct GameDataStore;

// A game with all that it needs, also pictures that its players painted for all games.
struct PackedGame {
  using Textures = std::vector<std::shared_ptr<Engine::Texture>>;  // named by GUID
  std::shared_ptr<const GameData> game;
  std::shared_ptr<const GameDataStore> content;
  std::vector<QuestData> quests;
  Textures blocks;
  std::vector<CustomSpriteData> sprites;
  Textures spriteTextures;
  std::shared_ptr<Engine::Texture> boxArt;  // may be null
};

// The games that come with the app and open without the cloud. Documents are JSON
// in *.txt, so that they are not taken for designer data.
class GameLibrary : public Engine::Asset {
 public:
  using StartsEmpty = void;
  using Textures = PackedGame::Textures;
  GameLibrary();

  // "GameLibrary" among the data files.
  std::string folder;

  // Null where there is no such game.
  std::shared_ptr<GameData> GetGameData(const std::string& gameGuid) const;
  // The services' copy of a packed game, if somebody has changed and shared it since. Null also
  // when they cannot be asked, or take long: then the packed one counts.
  Engine::Task<std::shared_ptr<const GameData>> FindSharedSince(std::string gameGuid,
                                                                std::string collection) const;
  std::shared_ptr<const GameDataStore> GetGameDataStore(const std::string& gameGuid) const;
  std::shared_ptr<Engine::Texture> GetBoxArt(const std::string& gameGuid) const;
  // The same that the cloud starts with.
  std::shared_ptr<Engine::Texture> GetPicture(const std::string& gameGuid) const;
  // Sorted by GUID.
  std::vector<QuestData> GetQuests(const std::string& gameGuid) const;
  Textures GetBlocks(const std::string& gameGuid) const;
  std::vector<CustomSpriteData> GetSprites(const std::string& gameGuid) const;
  Textures GetSpriteTextures(const std::string& gameGuid) const;

  // For those who fill the library; replaces the game.
  void Write(const PackedGame& packed) const;

 private:
  std::shared_ptr<const ILevelDocumentConverterProvider> _levelTypes;
};

}  // namespace Kelbo
