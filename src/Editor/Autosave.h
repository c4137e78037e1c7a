#pragma once

#include <memory>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrentGame;
class PlayController;
class RoomManager;
class RuntimeLibrary;
struct GameData;

// Saves the edited game as a draft. Every save of the editor goes through it.
class AutosaveData final : public StatefulObject {
 public:
  AutosaveData();

  float autosavePeriodSeconds = 60;

  // Saves are possible from a complete load to the end of the editor: what a failed
  // load left would overwrite the game.
  void OpenGame(RoomManager& rooms);
  void CloseGame() { _rooms = nullptr; }
  bool IsGameOpen() const { return bool(_rooms); }

  // The whole game as it is now. Does nothing while no game is open.
  Engine::Task<> SaveDraft();

  // Somebody saves: the next autosave comes a whole period later.
  void OnSaved();
  // If it is time; says whether a save began.
  bool TryAutosave();
  Engine::Task<> Autosave();
  bool IsAutosaving() const { return _isAutosaving; }

 private:
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<RuntimeLibrary> _runtimeLibrary;
  Engine::Ref<RoomManager> _rooms;
  // The current game may be another one before the scene has gone.
  std::shared_ptr<GameData> _game;
  bool _isAutosaving = false;
  double _lastSaveTime = 0;
};

// Saves from time to time, and when the program is closed.
class AutosaveHandler final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::Autosave;
  AutosaveHandler();

  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> autoSaveUI;  // shows that a save goes on
  Engine::Ref<PlayController> playController;

  // A game that is played has changed in ways that nobody wants to keep.
  bool IsAutosaveAllowed() const;

  void OnStart() override;
  void OnLateUpdate() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  std::shared_ptr<AutosaveData> _autosaveData;
};

}  // namespace Kelbo
