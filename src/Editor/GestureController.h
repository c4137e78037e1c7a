#pragma once

#include <memory>

#include "Editor/GameEditor.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/InputListener.h"

namespace Kelbo {

class CurrentEditorState;
class PaintModeController;
class SelectedInstanceData;

// Whoever gets the player's gestures while its state is on.
class IGestureProcessor {
 public:
  virtual ~IGestureProcessor() = default;
  virtual void ProcessGesture(const Gesture& gesture) = 0;
};

// Base of the editor's controllers that answer gestures. `OnEnabled` and `OnDisabled`
// are the beginning and the end of its state.
class GestureController : public Engine::Component, public IGestureProcessor {
 public:
  // ---- Set by the scene
  Engine::Ref<GameEditor> editor;
  Engine::Ref<PaintModeController> paintModeController;

  // Nothing while it is switched off.
  void ProcessGesture(const Gesture& gesture) final;

 protected:
  // A drag that only moves the view disappoints whoever wanted something else. Says so at
  // the first ones; afterwards the player knows.
  void ExplainDrag(const Gesture& gesture, const char* betterWay);
  virtual void Process(const Gesture& gesture) = 0;

  void HideTooltip() const;
  // What is pressed begins to be selected, until the finger moves or lifts.
  void SelectPressed(const Gesture& gesture) const;
  // That of the instance under the point, if there is one.
  void ShowTooltip(Engine::Vector2 point, bool startSelection) const;
  Stage& GetStage() const { return *editor->stage; }
  SharedState<CurrentEditorState> _editorState;
  SharedState<SelectedInstanceData> _selectedInstance;

 private:
  int _explanationsLeft = 3;
  bool _isExplained = false;  // this drag was
  bool _isForView = false;    // two fingers have moved the view since the last press
};

}  // namespace Kelbo
