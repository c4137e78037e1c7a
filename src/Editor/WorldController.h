#pragma once

#include "Editor/GestureController.h"
#include "Editor/PaintModeController.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class WorldPaletteData;

// Builds the level, piece by piece or in strokes and boxes.
class WorldController final : public GestureController, public IPaintModeState {
 public:
  // ---- Set by the scene
  std::shared_ptr<Engine::Template> fillPreviewTemplate;  // a cube of one unit
  // On top of the size, so that it does not lie in the faces of the level.
  Engine::Vector3 fillPreviewZFightPadding{0.04f, 0.04f, 0.04f};

  void OnEnabled() override;
  void OnDisabled() override;
  void ProcessGestureInPaintModeFree(const Gesture& gesture) override;
  void ProcessGestureInPaintModeFill(const Gesture& gesture) override;
  void ProcessGestureInPaintModeReplace(const Gesture& gesture) override;

 private:
  void Process(const Gesture& gesture) override;
  void PlacePiece(const Gesture& gesture) const;
  void StartPainting(const Gesture& gesture);
  void StopPainting() const;
  void ShowDragPreview() const;
  void EndFill() const;

  SharedState<WorldPaletteData> _worldPaletteData;
  Engine::Ref<Engine::SceneObject> _previewObject;
  Engine::Vector2 _fillStartPosition, _fillEndPosition;
};

}  // namespace Kelbo
