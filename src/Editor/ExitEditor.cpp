#include "Editor/ExitEditor.h"

#include "Database/CurrentGame.h"
#include "Editor/EditorLoader.h"
#include "Editor/EditorState.h"
#include "Editor/OpenGame.h"
#include "Editor/PlayController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

Engine::Task<> ExitEditor::PrepareForExit() {
  // What a test changed is not to be kept.
  if (playController && playController->IsPlaytesting()) _editorState->SetState(GameEditorStateType::World);
  const Engine::Task<> saving = _openGame->Save();
  co_await saving;
  // Who changed nothing leaves the pictures as they are, too.
  if (!pictures || !_openGame->WasSaved()) co_return;
  pictures->CaptureWorld();
  if (_currentGame->GetGameData()->isPublished) co_return;
  const Engine::Task<> picture = pictures->CaptureDraft(_currentGame->Guid());
  picture.Detach();
  const Engine::TaskEnd end{picture.State()};
  co_await end;
}

void ExitEditor::Exit() { GoTo(Scenes::EditorTitle); }
void ExitEditor::GoToEmailLogin() { GoTo(Scenes::EmailLogin); }

void ExitEditor::GoTo(std::string scene) {
  if (!Engine::App::Current().scenes.IsDeclared(scene)) Engine::ThrowMissingKey(scene);
  if (std::exchange(_isLeaving, true)) return;
  _target = std::move(scene);
  SaveAndLeave().Detach();
}

Engine::Task<> ExitEditor::SaveAndLeave() {
  LoadingBlock block;
  if (loadingUI) block = loadingUI->CreateLoadingBlock("Saving...");
  try {
    const Engine::Task<> preparing = PrepareForExit();
    co_await preparing;
    _isLeaving = false;
    if (_openGame->WasSaved() && _currentGame->GetGameData()->isPublished)
      StateOf<NewsForHome>()->sentence = "Only you see what you changed. Share the game again!";
    LeaveWithoutSaving();
  } catch (const ShutOutError&) {
    _isLeaving = false;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Engine::Log::CurrentException(this);
    _isLeaving = false;
    onSaveFailed();
  }
}

void ExitEditor::LeaveWithoutSaving() {
  // Nor does the end of the scene save.
  _openGame->Close();
  Engine::App::Current().scenes.Load(_target).Detach();
}

void ExitEditor::GoToBlockCreator() { _editorLoader->LoadScene(Scenes::BlockCreator); }
void ExitEditor::GoToSpriteCreator() { _editorLoader->LoadScene(Scenes::SpriteCreator); }

}  // namespace Kelbo
