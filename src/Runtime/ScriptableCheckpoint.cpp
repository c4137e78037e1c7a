#include "Runtime/ScriptableCheckpoint.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Game.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/UIContainer.h"
#include "Storage/GameValues.h"

namespace Kelbo {

ScriptableCheckpoint::ScriptableCheckpoint() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  _roomManager = assets.Get<RoomManagerReference>();
  _library = assets.Get<RuntimeLibrary>();
  _gameValues = assets.Get<GameValues>();
  _inventory = assets.Get<Inventory>();
}

void ScriptableCheckpoint::Store(Game& game) {
  RoomManager& rooms = *_roomManager->Reference();
  game.GetStage()->SaveInstances(*rooms.CurrentWorld(), rooms.GetView(), true);
  _worldGuid = rooms.CurrentWorld()->Guid();
  _checkpointTime = game.elapsedTime;
  _checkpointUnscaledTime = game.unscaledElapsedTime;
  _checkpointScore = game.score;
  _checkpointTimeScale = game.timeScale;
  _values = _gameValues->values;
  _carried = _inventory->GetCarried();
  if (const auto& screens = game.GetStage()->uiContainer) _screens = screens->CurrentViews();
  CacheWorlds(rooms);
}

void ScriptableCheckpoint::CacheWorlds(RoomManager& rooms) {
  _worlds.clear();
  _levels.clear();
  for (const auto& world : rooms.GetWorlds()) {
    world->WriteTo(_worlds.emplace_back());
    _levels.push_back(world->Level()->Serialize());
  }
  _view = {};
  rooms.GetView().WriteTo(_view);
}

void ScriptableCheckpoint::Load(Game& game) {
  RoomManager& rooms = *_roomManager->Reference();
  RestoreWorlds(rooms);
  _gameValues->values = _values;
  _inventory->SetCarried(_carried);
  if (const auto& screens = game.GetStage()->uiContainer) screens->SetCurrentViews(_screens);
  game.SetElapsedTime(_checkpointTime, _checkpointUnscaledTime);
  game.SetScore(_checkpointScore);
  game.SetTimeScale(_checkpointTimeScale);
  SetWorld(rooms, game);
}

void ScriptableCheckpoint::RestoreWorlds(RoomManager& rooms) {
  rooms.CreateWorlds(_worlds);
  rooms.ReadFrom(_worlds, *_library, _worldGuid);
  for (const auto& level : _levels)
    if (auto current = _library->GetRuntimeWithoutException<LevelBase>(level->guid))
      current->RestoreFromCache(*level, *_library);
  rooms.CreateView(_view);
  rooms.ReadFrom(_view, *_library);
}

void ScriptableCheckpoint::SetWorld(RoomManager& rooms, Game& game) {
  const auto world = rooms.GetWorld(_worldGuid);
  if (!world) throw Engine::MissingObjectError("The world of the checkpoint is missing, " + _worldGuid + ".");
  rooms.ClearWorld();
  rooms.RenderWorld(world);
  Stage& stage = *game.GetStage();
  stage.Clear();
  stage.LoadWorld(*world, rooms.GetView(), _library->entities);
  stage.StartInstances(game, defaultInstanceState);
}

void ScriptableCheckpoint::Clear() {
  _worldGuid.clear();
  _worlds.clear();
  _levels.clear();
  _values.Clear();
  _carried = {};
  _view = {};
}

}  // namespace Kelbo
