#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Label;
}

namespace Kelbo {

class OpenGame;
class PlayController;

// When the edited game is saved by itself.
class AutosaveData final : public StatefulObject {
 public:
  // So much work can be lost at most. Where nothing has changed, nothing is written.
  float autosavePeriodSeconds = 3;

  // The next autosave comes a whole period later.
  void OnSaved();
  // If it is time; says whether a save began. Looking for changes takes longer the larger a
  // game is, so it comes more seldom there, and not while the player's finger moves something.
  bool TryAutosave();
  Engine::Task<> Autosave();

 private:
  SharedState<OpenGame> _game;
  double _lastSaveTime = 0;
  float _pauseSeconds = 0;  // that the last search for changes is worth
};

// Saves soon after each change, and when the program is closed. Tells as long as a save
// has failed.
class AutosaveHandler final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::Autosave;

  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> autoSaveUI;  // shows that a save goes on
  Engine::Ref<Engine::Label> problem;           // on a card of its own
  Engine::Ref<PlayController> playController;

  // A game that is played has changed in ways that nobody wants to keep.
  bool IsAutosaveAllowed() const;

  void OnStart() override;
  void OnLateUpdate() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  void ShowProblem() const;

  SharedState<AutosaveData> _autosaveData;
  SharedState<OpenGame> _game;
};

}  // namespace Kelbo
