#pragma once

#include <vector>

#include "Editor/GestureController.h"
#include "Editor/PaintModeController.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// Places things, and takes them away with the eraser.
class ObjectsController final : public GestureController, public IPaintModeState {
 public:
  // ---- Set by the scene
  float paintRadius = 1;  // how near to each other things of one entity are painted

  void OnEnabled() override { paintModeController->SetFillToggleInteractable(false); }
  void ProcessGestureInPaintModeFree(const Gesture& gesture) override { Paint(gesture); }
  void ProcessGestureInPaintModeFill(const Gesture& gesture) override { Paint(gesture); }
  void ProcessGestureInPaintModeReplace(const Gesture& gesture) override { Paint(gesture); }

 private:
  void Process(const Gesture& gesture) override;
  void Paint(const Gesture& gesture) const;
  void PaintAt(Engine::Vector2 point) const;
  // Each says whether it did anything.
  bool TryDeleteInstance(Engine::Vector2 point) const;
  bool SpawnInstance(Engine::Vector2 point) const;
  void SpawnInstanceOnGrid(Engine::Vector2 point) const;

  SharedState<EntityPaletteData> _entityPalette;
  bool _isThingPressed = false;
};

}  // namespace Kelbo
