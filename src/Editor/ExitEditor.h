#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrentEditorState;
class CurrentGame;
class EditorLoader;
class LoadingUI;
class OpenGame;
class PlayController;

// Takes the pictures by which players find the game again.
class IEditorPictures {
 public:
  virtual ~IEditorPictures() = default;
  // Of the current world; nobody waits for it.
  virtual void CaptureWorld() = 0;
  // Of the editor's view, for the draft.
  virtual Engine::Task<> CaptureDraft(std::string gameGuid) = 0;
};

// The ways out of the editor. Nobody leaves by accident without a saved game.
class ExitEditor final : public Engine::Component {
 public:
  // ---- Set by the scene; pictures and overlay may be absent
  Engine::Ref<PlayController> playController;
  Engine::Ref<IEditorPictures> pictures;
  Engine::Ref<LoadingUI> loadingUI;

  // The editor stays open. The player can `TryAgain`, `Stay`, or `LeaveWithoutSaving`. Where one
  // draft has become two, the open game tells itself, and the editor stays open, too.
  Engine::Event<> onSaveFailed;

  // Fails if the game could not be saved. Missing pictures stop nobody.
  Engine::Task<> PrepareForExit();

  void Exit();
  void GoToEmailLogin();
  void TryAgain() { GoTo(_target); }
  void Stay() { _target.clear(); }
  void LeaveWithoutSaving();

  // These open above the editor, which stays as it is.
  void GoToBlockCreator();
  void GoToSpriteCreator();

 private:
  void GoTo(std::string scene);
  Engine::Task<> SaveAndLeave();

  SharedState<OpenGame> _openGame;
  SharedState<CurrentGame> _currentGame;
  SharedState<CurrentEditorState> _editorState;
  SharedState<EditorLoader> _editorLoader;
  std::string _target;
  bool _isLeaving = false;
};

}  // namespace Kelbo
