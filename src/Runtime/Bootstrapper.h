#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"

namespace Kelbo {

class AudioLibrary;
class CurrentGame;
class CurrentUser;
class CustomBlockLoader;
class CustomSpriteLoader;
class EntitySpriteGenerator;
class GameDataCache;
class RoomManager;
class RuntimeLibrary;
struct GameDataStore;

// One place from which the current game may come.
class LoadStrategy : public Engine::Asset {
 public:
  // Null: not in this scene.
  struct Helpers {
    Engine::Ref<EntitySpriteGenerator> spriteGenerator;
    Engine::Ref<CustomBlockLoader> blockLoader;
    Engine::Ref<CustomSpriteLoader> spriteLoader;
  };
  // False: the next place is asked.
  virtual Engine::Task<bool> LoadData(Helpers helpers) = 0;

 protected:
  LoadStrategy();

  std::shared_ptr<RoomManagerReference> _roomManager;
  std::shared_ptr<AudioLibrary> _audioLibrary;
  std::shared_ptr<RuntimeLibrary> _runtimeLibrary;
  std::shared_ptr<CurrentGame> _currentGame;
};

// The games that come with the app.
class LocalLoadStrategy final : public LoadStrategy {
 public:
  Engine::Task<bool> LoadData(Helpers helpers) override;
};

// The cloud. A game that is missing there begins as an empty one; a failed read
// fails the load.
class RemoteLoadStrategy final : public LoadStrategy {
 public:
  RemoteLoadStrategy();
  Engine::Task<bool> LoadData(Helpers helpers) override;

 private:
  std::shared_ptr<GameDataCache> _gameDataCache;
  std::shared_ptr<CurrentUser> _currentUser;
};

// Loads the current game when its scene starts.
class Bootstrapper final : public Engine::Component {
 public:
  Bootstrapper();

  // ---- Set by the scene
  // In this order; play scenes: local, then remote; the editor: remote.
  std::vector<std::shared_ptr<LoadStrategy>> loadStrategies;
  LoadStrategy::Helpers helpers;

  Engine::Event<> onDataLoaded;
  // Right after that: now the game can be played or edited.
  Engine::Event<> onDataProcessed;

  Engine::Task<> Load();

  void OnCreated() override;
  void OnStart() override;

 private:
  void InjectDefaultWorldEntities();

  std::shared_ptr<RuntimeLibrary> _runtimeLibrary;
  std::shared_ptr<CurrentGame> _currentGame;
};

namespace GameDataProcessor {
// Makes the game's objects out of its documents, in place of the last game's.
void ProcessGameData(const GameDataStore& data, RuntimeLibrary& library, RoomManager& rooms,
                     CurrentGame& currentGame);
}  // namespace GameDataProcessor

}  // namespace Kelbo
