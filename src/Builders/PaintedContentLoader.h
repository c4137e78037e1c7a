#pragma once

#include <set>
#include <string>
#include <vector>

#include "Database/GameDataDbCommon.h"
#include "Runtime/Bootstrapper.h"

namespace Kelbo {

// Bring the painted blocks and sprites of a game that opens.
class CustomBlockLoader final : public Engine::Component, public ICustomBlockLoader {
 public:
  // Also those that the game does not use.
  bool loadAllBlocks = false;

  Engine::Task<> LoadBlocks() override;
  void LoadLocalBlocks(std::vector<std::shared_ptr<Engine::Texture>> textures) override;
};

class CustomSpriteLoader final : public Engine::Component, public ICustomSpriteLoader {
 public:
  bool loadAllSprites = false;

  Engine::Task<> LoadSprites() override;
  void LoadLocalSprites(const std::vector<CustomSpriteData>& sprites,
                        std::vector<std::shared_ptr<Engine::Texture>> textures) override;
};

// Gives both to a scene that opens games.
void AddPaintedContentLoaders(Bootstrapper& bootstrapper);
// The blocks and sprites that a game uses, but whose pictures are not here, by their GUIDs.
std::set<std::string> FindMissingPictures(const GameData& game);
Engine::Task<> LoadMissingPictures(GameData game);
// While the listeners live, the libraries have those of the game as they were painted last, by whomever.
std::vector<GameDataDbCommon::Listener> FollowPictures(const GameData& game);
// What players painted for any game, for the libraries of the editor.
Engine::Task<> LoadBlocksOfAll();
Engine::Task<> LoadSpritesOfAll();

}  // namespace Kelbo
