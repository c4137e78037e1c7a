#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Vector2Int.h"
#include "Foundation/RuleObject.h"
#include "Runtime/RuntimeInstanceList.h"
#include "Storage/WorldData.h"

namespace Kelbo {

class LevelBase;
class ScriptableCheckpoint;

// One room of a game: its level, its stored instances, and the entities that hold
// its settings.
class World final : public RuleObject, public RuntimeInstanceList {
 public:
  const std::string& Guid() const { return _guid; }
  // On the game's grid of worlds.
  Engine::Vector2Int Position() const { return _position; }
  void MoveTo(Engine::Vector2Int position) { _position = position; }

  const std::string& Music() const { return _music; }
  void SetMusic(std::string clipName) { _music = std::move(clipName); }
  const std::string& AmbientSound() const { return _ambientSound; }
  float AmbientVolume() const { return _ambientVolume; }
  void SetAmbientSound(std::string clipName, float volume);
  // Camera filters.
  const std::vector<VisualEffectData>& VisualEffects() const { return _visualEffects; }
  void SetVisualEffects(std::vector<VisualEffectData> effects) { _visualEffects = std::move(effects); }

  const std::shared_ptr<LevelBase>& Level() const { return _level; }
  // Null where the game has none.
  const std::shared_ptr<Entity>& WorldEntity() const { return _worldEntity; }
  const std::shared_ptr<Entity>& CameraEntity() const { return _cameraEntity; }
  // Both, without the missing ones.
  std::vector<std::shared_ptr<Entity>> GetPerWorldEntities() const;

  // The stored form, in two phases.
  void Initialize(const WorldData& data);
  void ReadFrom(const WorldData& data, RuntimeLibrary& library);
  void WriteTo(WorldData& data) const;
  // Back to the start of the run.
  void Reset(const ScriptableCheckpoint& replayCheckpoint, RuntimeLibrary& library);

 private:
  std::string _guid;
  Engine::Vector2Int _position;
  std::string _music;
  std::string _ambientSound;
  float _ambientVolume = 1;
  std::vector<VisualEffectData> _visualEffects;
  std::shared_ptr<LevelBase> _level;
  std::shared_ptr<Entity> _worldEntity;
  std::shared_ptr<Entity> _cameraEntity;
};

// The interface entities of a game; there is one for all its worlds.
class View final : public RuntimeInstanceList {
 public:
  void Initialize(const ViewData& data) { InitializeInstances(data.instances); }
  void ReadFrom(const ViewData& data, RuntimeLibrary& library) { ReadInstances(data.instances, library); }
  void WriteTo(ViewData& data) const { WriteInstances(data.instances); }
};

}  // namespace Kelbo
