#include "App/RecordButtons.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void RecordButton::Reset() {
  if (progress) progress->fillAmount = 0;
  stop->SetActive(false);
  start->SetActive(true);
  button->SetInteractable(true);
}

void RecordButton::StartTimer(float seconds, Callback onComplete, bool isCancellable) {
  StopRoutines();
  button->SetInteractable(isCancellable);
  stop->SetActive(isCancellable);
  start->SetActive(!isCancellable);
  StartRoutine(Run(seconds, std::move(onComplete)));
}

void RecordButton::StopTimer(const Callback& onStopped) {
  StopRoutines();
  Reset();
  if (onStopped) onStopped();
}

Engine::Routine RecordButton::Run(float seconds, Callback onComplete) {
  const Engine::Clock& clock = Engine::App::Current().clock;
  const double begin = clock.Time();
  while (clock.Time() - begin < double(seconds)) {
    if (progress) progress->fillAmount = float(clock.Time() - begin) / seconds;
    co_await Engine::Wait::Frame();
  }
  Reset();
  if (onComplete) onComplete();
}

RecordGifButton::State RecordGifButton::RecordActive() const {
  if (buttonImage->sprite == spriteRecordActive) return State::Active;
  return buttonImage->sprite == spriteRecordStopped ? State::Stopped : State::Storing;
}

void RecordGifButton::SetRecordActive(State state) {
  buttonImage->sprite = state == State::Active    ? spriteRecordActive
                        : state == State::Stopped ? spriteRecordStopped
                                                  : spriteRecordStoring;
}

bool RecordGifButton::Interactable() const { return button->IsInteractable(); }
void RecordGifButton::SetInteractable(bool interactable) { button->SetInteractable(interactable); }

}  // namespace Kelbo
