/*
 * Runs a dialogue as a coroutine that types out a line, waits for a tap or the timeout, and goes
 * on to the next. Taps come in through Input, which only changes the visible character count or a
 * flag; the coroutine notices after its next frame. A running number tells dialogues apart, so
 * that an older run which finds a newer number leaves without touching the box.
 */
#include "Catch/Dialogue/DialogueController.h"

#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void DialogueController::Initialize() { root->SetActive(false); }

// A player may walk on in the middle of one, and begin the next: that one takes the box over.
Engine::Routine DialogueController::RunDialogue(std::shared_ptr<DialogueData> data) {
  // Also when whoever runs it ends in the middle, as with a scene.
  struct Closing {
    Engine::Ref<DialogueController> box;
    int dialogue;
    // Runs on every way out, also when the routine is destroyed while it waits. The number must
    // still match, or an old run would close the box that a newer one has taken over.
    ~Closing() {
      if (box && box->_dialogues == dialogue) box->Cancel();
    }
  };
  // Raising the counter is what makes an earlier run stale: if run 1 still waits when run 2
  // begins, the counter is 2, and run 1 returns after its next frame.
  const Closing closing{this, ++_dialogues};
  _dialogueStartTime = TimeUtility::GetTime();
  _isRunning = true;
  _awaitingInput = false;
  root->SetActive(true);
  // Both outlive the single entry. An emotion therefore also passes to a new speaker whose entry
  // names none.
  std::string speaker, emotion = "idle";
  for (const DialogueEntry& entry : data->entries) {
    tapToContinue->SetActive(false);
    const std::string previous = speaker;
    if (!entry.characterID.empty()) speaker = entry.characterID;
    if (!entry.characterEmotion.empty()) emotion = entry.characterEmotion;
    ShowSpeaker(speaker, emotion, speaker != previous);

    dialogueText->SetText(entry.dialogueText);
    dialogueText->maxVisibleCharacters = 0;
    const int length = dialogueText->CharacterCount();
    float due = 0;
    while (dialogueText->maxVisibleCharacters < length) {
      due += Engine::App::Current().clock.DeltaTime() * charactersPerSecond;
      dialogueText->maxVisibleCharacters += int(due);
      // The fraction is carried over, since int drops it: at 40 characters a second and frames of
      // 0.016 s, due is 0.64, then 1.28, which shows one character and leaves 0.28.
      due -= float(int(due));
      co_await Engine::Wait::Frame();
      if (_dialogues != closing.dialogue) co_return;
    }
    // From here a tap means going on. Before this the flag is unset, and Input fills in the line
    // instead.
    _awaitingInput = true;
    while (_awaitingInput && !IsLate(data->timeout)) {
      tapToContinue->SetActive(true);
      co_await Engine::Wait::Frame();
      if (_dialogues != closing.dialogue) co_return;
    }
    _awaitingInput = false;
  }
  // The box closes before the event goes out, so listeners find isRunning false and can begin
  // another dialogue.
  Cancel();
  KeepLateTaps();
  if (data->onFinishEvent) data->onFinishEvent->Invoke();
}

// What shows again where the words were is not meant.
void DialogueController::KeepLateTaps() const {
  // A clear panel with the same parent, anchors and offsets takes the place of the hidden box for
  // restTime seconds. It lives on unscaled time, so a slowed or halted game does not keep it there
  // longer.
  const Engine::RectTransform* box = Engine::RectTransform::Of(*root);
  if (!box || !root->Parent()) return;
  const Engine::Ui rest = Engine::Ui(*root->Parent()).AddPanel("Rest").Background(Engine::Color::Clear);
  rest.Element().SetAnchors(box->AnchorMin(), box->AnchorMax());
  rest.Element().SetOffsets(box->OffsetMin(), box->OffsetMax());
  rest.Object().AddComponentWith<Lifetime>([this](Lifetime& life) {
    life.lifetime = restTime;
    life.scaledTime = false;
  });
}

bool DialogueController::IsLate(float timeout) const {
  // Counted from the start of the dialogue, not of the line: once a timeout of 5 has passed, the
  // remaining lines still type out in full but no longer wait for a tap.
  return timeout > 0 && TimeUtility::GetTime() - _dialogueStartTime > timeout;
}

void DialogueController::ShowSpeaker(const std::string& id, const std::string& emotion, bool isNew) const {
  const auto people = Engine::App::Current().assets.Get<DialogueCharacterDatabase>();
  const DialogueCharacter* character = people->GetCharacter(id);
  // An id that the database lacks is shown as the name itself, without a portrait, and the
  // animator is left alone.
  characterName->SetText(character ? character->displayName : id);
  portrait->Object().SetActive(character && character->portrait);
  if (!character) return;
  portrait->sprite = character->portrait;
  portrait->color = character->color;
  // The new speaker's controller goes in before the trigger is set, so that the emotion reaches
  // the right one.
  if (isNew && character->controller) characterAnimator->SetController(character->controller);
  characterAnimator->SetTrigger(emotion);
  if (isNew && character->audioClip) AudioManager::Instance()->PlayOneShot(character->audioClip);
}

void DialogueController::Input() {
  if (_awaitingInput)
    _awaitingInput = false;
  else if (TimeUtility::GetTime() - _dialogueStartTime > minimumShowTime)
    dialogueText->maxVisibleCharacters = dialogueText->CharacterCount();
}

void DialogueController::Cancel() {
  if (!_isRunning) return;
  root->SetActive(false);
  _awaitingInput = _isRunning = false;
}

}  // namespace Kelbo
