#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Value.h"
#include "Engine/Math/Vector2Int.h"
#include "Foundation/IDataProvider.h"
#include "Foundation/RuntimeBase.h"
#include "Storage/EntityData.h"

namespace Kelbo {

class Entity;
class LevelBase;
class LevelType;
struct LevelData;
class RuntimeLibrary;
class World;

// What a new level starts as.
class LevelTemplate final : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<LevelTemplate>& f);

  std::shared_ptr<LevelType> type;
  // Its cells and settings, in the form in which its kind is stored.
  Engine::Value level;
  // The GUIDs of the blocks that its cells speak of by their places in this list. Each
  // game has a list of its own.
  std::vector<std::string> blocks;
  std::string music;
  std::string ambientSound;
  float ambientVolume = 1;

  // Becomes a template of this level.
  void Initialize(const LevelBase& source);
  // With a GUID of its own, in no library.
  std::shared_ptr<LevelBase> CreateLevel(RuntimeLibrary& library) const;

 private:
  void UseBlocksOfGame(LevelData& data) const;
};

// What players choose from when they add a world.
class WorldTemplate final : public Engine::Asset, public IDataProvider, public IDescriptionDataProvider {
 public:
  static void Describe(Engine::Fields<WorldTemplate>& f);

  std::shared_ptr<Entity> worldPrototype;
  std::shared_ptr<Entity> cameraPrototype;
  std::string title;
  std::string description;
  std::shared_ptr<Engine::Sprite> thumbnail;
  std::vector<std::shared_ptr<LevelTemplate>> levels;
  // What stands there from the start. They name prototypes; in the world the game's own
  // things take their place.
  std::vector<InstanceData> things;

  // With one of the levels and entities of its own, which the library gets. The
  // position is its cell on the game's grid of worlds. Null if there is no level.
  std::shared_ptr<World> CreateWorld(Engine::Vector2Int position, RuntimeLibrary& library) const;

  ThumbnailData Icon() const override { return ThumbnailData(thumbnail); }
  std::string Title() const override { return title; }
  std::string Description() const override { return description; }

 private:
  std::vector<InstanceData> MakeThings(RuntimeLibrary& library) const;
};

// In the order in which the editor lists them.
class WorldTemplateCollection final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<WorldTemplateCollection>& f);
  std::vector<std::shared_ptr<WorldTemplate>> templates;
};

}  // namespace Kelbo
