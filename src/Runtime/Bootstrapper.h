#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

class CurrentGame;
class CurrentUser;
class EntitySpriteGenerator;
class GameDataCache;
class GameLibrary;
class RoomManager;
class RuntimeLibrary;
struct CustomSpriteData;
struct GameData;
struct GameDataStore;

// Bring what players painted for all games, as far as the current game uses it.
// The name of a texture is the GUID of its block or sprite.
class ICustomBlockLoader {
 public:
  virtual ~ICustomBlockLoader() = default;
  virtual Engine::Task<> LoadBlocks() = 0;
  virtual void LoadLocalBlocks(std::vector<std::shared_ptr<Engine::Texture>> textures) = 0;
};
class ICustomSpriteLoader {
 public:
  virtual ~ICustomSpriteLoader() = default;
  virtual Engine::Task<> LoadSprites() = 0;
  virtual void LoadLocalSprites(const std::vector<CustomSpriteData>& sprites,
                                std::vector<std::shared_ptr<Engine::Texture>> textures) = 0;
};

// One place from which the current game may come.
class LoadStrategy : public Engine::Asset {
 public:
  // Null: not in this scene.
  struct Helpers {
    Engine::Ref<EntitySpriteGenerator> spriteGenerator;
    Engine::Ref<ICustomBlockLoader> blockLoader;
    Engine::Ref<ICustomSpriteLoader> spriteLoader;
  };
  // False: the next place is asked.
  virtual Engine::Task<bool> LoadData(Helpers helpers) = 0;

 protected:
  SharedState<RoomManagerReference> _roomManager;
  SharedState<RuntimeLibrary> _runtimeLibrary;
  SharedState<CurrentGame> _currentGame;
};

// The games that come with the app.
class LocalLoadStrategy final : public LoadStrategy {
 public:
  using StartsEmpty = void;
  LocalLoadStrategy();
  Engine::Task<bool> LoadData(Helpers helpers) override;

 private:
  std::shared_ptr<GameLibrary> _gameLibrary;
};

// The cloud. A game that is missing there begins as an empty one; a failed read
// fails the load.
class RemoteLoadStrategy : public LoadStrategy {
 public:
  using StartsEmpty = void;
  Engine::Task<bool> LoadData(Helpers helpers) final;

 private:
  // The game is there, as it is stored.
  virtual void OnRead(const GameData&, const GameDataStore&) {}

  SharedState<GameDataCache> _gameDataCache;
  SharedState<CurrentUser> _currentUser;
};

// Games that came with the app and were shared anew since.
class SharedSinceLoadStrategy final : public LoadStrategy {
 public:
  using StartsEmpty = void;
  SharedSinceLoadStrategy();
  Engine::Task<bool> LoadData(Helpers helpers) override;

 private:
  std::shared_ptr<GameLibrary> _gameLibrary;
  std::shared_ptr<RemoteLoadStrategy> _remoteStrategy;
};

// Loads the current game when its scene starts.
class Bootstrapper final : public Engine::Component {
 public:
  // ---- Set by the scene
  // In this order; play scenes: shared since, local, remote; the editor: remote.
  std::vector<std::shared_ptr<LoadStrategy>> loadStrategies;
  LoadStrategy::Helpers helpers;

  Engine::Event<> onDataLoaded;
  // Right after that: now the game can be played or edited.
  Engine::Event<> onDataProcessed;
  // Neither of the two.
  Engine::Event<const std::exception_ptr&> onLoadFailed;

  Engine::Task<> Load();

  void OnCreated() override;
  void OnStart() override;

 private:
  Engine::Task<> Open();
  void InjectDefaultWorldEntities();

  SharedState<RuntimeLibrary> _runtimeLibrary;
  SharedState<CurrentGame> _currentGame;
};

namespace GameDataProcessor {
// Makes the game's objects out of its documents, in place of the last game's.
void ProcessGameData(const GameDataStore& data, RuntimeLibrary& library, RoomManager& rooms,
                     const CurrentGame& currentGame);
}  // namespace GameDataProcessor

}  // namespace Kelbo
