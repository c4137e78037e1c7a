#pragma once

#include <memory>
#include <optional>

#include "Editor/GameEditor.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class OpenGame;
class PaintModeController;
class SelectedInstanceData;

// Switched on, the player tries the game; switched off, everything is as it was.
// The test runs on a stage of its own, but on the worlds and entities that are
// edited, so these are copied before.
class PlayController final : public Engine::Component {
 public:
  PlayController();
  ~PlayController() override;

  // ---- Set by the scene
  Engine::Ref<GameEditor> editor;
  Engine::Ref<PaintModeController> paintModeController;

  bool IsPlaytesting() const { return _snapshot != nullptr; }

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct Snapshot;
  std::unique_ptr<Snapshot> TakeSnapshot() const;
  void Restore(const Snapshot& snapshot) const;
  void ShowEditedWorld() const;

  SharedState<OpenGame> _game;
  SharedState<SelectedInstanceData> _selectedInstance;
  std::unique_ptr<Snapshot> _snapshot;
};

}  // namespace Kelbo
