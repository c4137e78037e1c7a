/*
 * Plays the opening as a chain of routines: the landing, the player's own words, the robot's
 * dialogue, then a report and the change to the hub. Enabling starts it with the player down and
 * hidden; disabling puts things in order, whether the chain came to its end or was cut off. The
 * two halves share the player and the camera, fetched once on creation.
 */
#include "Catch/Onboarding/InitialTutorialSequence.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Util/Shortcuts.h"
#include "Database/Analytics.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Core/App.h"
#include "Foundation/Events/Events.h"
#include "Foundation/SceneObjectUtils.h"

namespace Kelbo {

using Engine::Wait;

void InitialTutorialSequence::OnCreated() {
  _camera = CatchCamera::Instance();
  _player = PlayerController::Instance();
}

void InitialTutorialSequence::OnEnabled() {
  _player->Down();
  _player->Show(false);
  bgmEnable();
  StartRoutine(RunSequence());
}

void InitialTutorialSequence::OnDisabled() {
  // Each of these may still be going on if the sequence was cut short, so they are stopped without
  // asking how far it came.
  if (_camera) _camera->ShakeContinuous(false);
  if (auto* dialogue = DialogueController::Instance()) dialogue->Cancel();
  // A dying player is neither shown nor raised here.
  if (!_player || _player->IsDying()) return;
  _player->Show(true);
  _player->Up();
  _player->chatBubble->SetActive(false);
  // After a full run this is the second call, as `Land` has made one; handlers must bear the
  // repetition.
  bgmDisable();
  // Without it the next start would begin anew.
  if (CatchFSM::currentState() == CatchState::Hub) beginTutorialEvent->Invoke();
}

Engine::Routine InitialTutorialSequence::RunSequence() {
  const Engine::Routine landing = StartRoutine(Land());
  co_await landing;
  const Engine::Routine chat = StartRoutine(_player->RunChatSequence(playerChat));
  co_await chat;
  const Engine::Routine talk = StartRoutine(DialogueController::Instance()->RunDialogue(robotDialogue));
  co_await talk;
  // Comes before the change of state, since leaving this state disables the component the routine
  // runs on.
  Report();
  CatchFSM::ChangeState(CatchState::Hub);
}

Engine::Routine InitialTutorialSequence::Land() {
  _camera->ShakeContinuous(true);
  co_await Wait::Frame();
  // What belongs to the hub hides.
  CatchFSM::onExitState()(CatchState::Hub);
  co_await Wait::Seconds(2);

  _camera->ShakeContinuous(false);
  fireballInDarkness->SetActive(false);
  inWorldFireball->SetActive(true);
  bgmDisable();
  co_await Wait::Seconds(1);

  // Stops the flight first, or the fireball would move on during its landing animation.
  inWorldFireball->Require<Translate>().SetEnabled(false);
  inWorldFireballAnimator->SetTrigger("land");
  landingExplosion->SetActive(true);
  cameraShakeEvent->Invoke();
  PlaySound(SFX::OnboardingPlayerImpact);
  // Visible after about 3 seconds but still lying down; the player gets up 1.75 seconds later,
  // when the fireball is long gone.
  _player->Show(true);
  co_await Wait::Seconds(0.25);

  inWorldFireball->SetActive(false);
  co_await Wait::Seconds(1.5);
  _player->Up();
  co_await Wait::Seconds(0.5);
}

void InitialTutorialSequence::Report() const {
  const auto* analytics = Analytics::Instance();
  if (!analytics) return;
  analytics->EventOnboardingEnded();
  // The levels are fixed here, 0 and 1, and not read from the level manager.
  analytics->EventAreaUnlocked(area0->name, 0);
  analytics->EventAreaUnlocked(area1->name, 1);
}

}  // namespace Kelbo
