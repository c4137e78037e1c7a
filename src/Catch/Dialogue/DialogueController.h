#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Routine.h"
#include "Foundation/Singleton.h"

namespace Engine {
class Image;
class Label;
class SceneObject;
class StateMachine;
}  // namespace Engine

namespace Kelbo {

class DialogueData;

// The box in which the catch world's people speak, one dialogue at a time. Whoever
// starts one runs it, and may wait for its end:
//
//   const Engine::Routine talk = StartRoutine(DialogueController::Instance()->RunDialogue(data));
//   co_await talk;
//
// The box closes with whoever runs it.
class DialogueController : public Singleton<DialogueController> {
 public:
  Engine::Ref<Engine::SceneObject> root, tapToContinue;
  Engine::Ref<Engine::StateMachine> characterAnimator;
  Engine::Ref<Engine::Image> portrait;
  Engine::Ref<Engine::Label> characterName, dialogueText;
  float charactersPerSecond = 40;
  float minimumShowTime = 0.3f;  // seconds before a tap shows all of the line
  float restTime = 0.4f;         // seconds in which a tap too many touches nothing

  bool destroyOnReload() const override { return true; }
  bool isRunning() const { return _isRunning; }

  Engine::Routine RunDialogue(std::shared_ptr<DialogueData> data);
  // A tap: shows the whole line, or goes on to the next.
  void Input();
  // Only hides it: whoever runs the dialogue stops it first.
  void Cancel();

 protected:
  void Initialize() override;

 private:
  void ShowSpeaker(const std::string& id, const std::string& emotion, bool isNew) const;
  bool IsLate(float timeout) const;
  void KeepLateTaps() const;

  int _dialogues = 0;  // so far
  bool _isRunning = false;
  bool _awaitingInput = false;
  double _dialogueStartTime = 0;  // of the game's clock
};

}  // namespace Kelbo
