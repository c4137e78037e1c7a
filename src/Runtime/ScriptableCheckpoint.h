#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/Instance.h"
#include "Runtime/Inventory.h"
#include "Storage/LevelData.h"
#include "Storage/WorldData.h"

namespace Kelbo {

class Game;
class GameValues;
class RuntimeLibrary;

// A snapshot of a running game, kept in memory. docs/architecture.md has the table of what
// lasts, here and elsewhere. A run has two: "Rule" is what rules and checkpoint entities save,
// "Replay" is the start of the run.
class ScriptableCheckpoint final : public Engine::Asset {
 public:
  ScriptableCheckpoint();

  // In which its instances start again.
  ExecutionState defaultInstanceState = ExecutionState::Update;

  bool HasCheckpoint() const { return !_worldGuid.empty(); }
  void Store(Game& game);
  // Only when it holds one.
  void Load(Game& game);
  void Clear();

  const std::vector<WorldData>& Worlds() const { return _worlds; }
  // Of the worlds, in the same order.
  const std::vector<std::unique_ptr<LevelData>>& Levels() const { return _levels; }

 private:
  void CacheWorlds(RoomManager& rooms);
  void RestoreWorlds(RoomManager& rooms);
  void SetWorld(RoomManager& rooms, Game& game);

  std::shared_ptr<RoomManagerReference> _roomManager;
  std::shared_ptr<RuntimeLibrary> _library;
  std::shared_ptr<GameValues> _gameValues;
  std::shared_ptr<Inventory> _inventory;

  std::string _worldGuid;
  float _checkpointTime = 0;
  float _checkpointUnscaledTime = 0;
  float _checkpointTimeScale = 1;
  int _checkpointScore = 0;
  std::vector<WorldData> _worlds;
  ViewData _view;
  Engine::OrderedMap<std::string, float> _values;
  std::vector<std::unique_ptr<LevelData>> _levels;
  Inventory::Carried _carried;
  std::set<int> _screens;  // that were shown
};

}  // namespace Kelbo
