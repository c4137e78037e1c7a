/*
 * Moves the view between the player and a highlighted target, and shakes it. Triggers and zones do
 * not switch the rigs themselves: they raise events found in the asset store, and CatchCamera
 * answers them by enabling or disabling the highlight rig. MoveCamera asks the camera directly
 * only whether a blend is still running. The game is in the CameraMove state during such a trip,
 * and EndCameraMove leaves that state.
 */
#include "Catch/Region/CatchCamera.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

// ---- The rigs

CatchCamera* CatchCamera::Instance() { return Engine::App::Current().scenes.FindFirst<CatchCamera>(); }

void CatchCamera::OnCreated() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  assets.Get<TransformEvent>(CatchChannels::CameraGoToTransform)
      ->AddListener(*this, [this](const auto& target) { GoToTransform(target); });
  assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->AddListener(*this, [this] {
    ReturnToPlayer();
  });
}

void CatchCamera::GoToTransform(const Engine::Ref<Engine::SceneObject>& target) {
  // The target is set first, so that the rig does not come on while it still follows the previous
  // one.
  highlightCamera->follow = target;
  highlightCamera->SetEnabled(true);
}

void CatchCamera::ReturnToPlayer() { highlightCamera->SetEnabled(false); }
void CatchCamera::Shake() { _lastShakeTime = TimeUtility::GetTime(); }

bool CatchCamera::IsShown(const Engine::Ref<Engine::CameraRig>& rig) {
  const auto* brain = Engine::App::Current().scenes.FindFirst<Engine::CameraBrain>();
  // Without a brain no rig counts as shown, so the waits in MoveCamera end instead of hanging.
  return brain && brain->IsShown(*rig);
}

void CatchCamera::OnUpdate() {
  // Continuous shaking overrides the curve. Otherwise the curve is read at the age of the last
  // shake: one at 12.0 seconds, seen at 12.25, gives its value at 0.25. The subtraction is done in
  // double and only the small result becomes a float, which keeps it exact late in a long game.
  const float gain = _isShakingContinuous
                         ? continuousShakeAmount
                         : shakeCurve.Evaluate(float(TimeUtility::GetTime() - _lastShakeTime));
  for (const auto& rig : {highlightCamera, playerCam})
    if (rig && rig->noise) rig->noise->amplitudeGain = rig->noise->frequencyGain = gain;
}

// ---- What moves them

bool CameraControllerBase::IsPlayer(const Engine::Collider2D& collider) {
  return collider.Object().GetComponent<PlayerController>();
}

void CameraControllerBase::OnCreated() { _cameraManager = CatchCamera::Instance(); }

void CameraControllerBase::GoToTarget() const {
  Engine::App::Current()
      .assets.Get<TransformEvent>(CatchChannels::CameraGoToTransform)
      ->Invoke(targetTransform);
}

void CameraControllerBase::ReturnToPlayer() {
  Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
}

Engine::Wait CameraControllerBase::Speak() {
  auto* speakers = DialogueController::Instance();
  const bool canSpeak = dialogue && speakers && !speakers->isRunning();
  const Engine::Routine talk = canSpeak ? StartRoutine(speakers->RunDialogue(dialogue)) : Engine::Routine();
  // The wait holds its own copy of the routine's handle, since the local one is gone when Speak
  // returns.
  return Engine::Wait::Until([talk] { return talk.IsDone(); });
}

void CameraControllerBase::EndCameraMove(CatchState next) {
  // A zone's exit can also change the state while its dialogue runs; that newer state is kept.
  if (CatchFSM::currentState() == CatchState::CameraMove) CatchFSM::ChangeState(next);
}

Engine::Routine CameraControllerBase::MoveCamera(float delayAtTarget) {
  CatchFSM::ChangeState(CatchState::CameraMove);
  GoToTarget();
  // The trip there is over when the player's rig has left the blend, and the trip back when the
  // highlight rig has. Without a camera both waits end at once.
  const auto arrived =
      Engine::Wait::Until([this] { return !_cameraManager || !_cameraManager->IsCameraMovingToTarget(); });
  co_await arrived;
  if (dialogue) {
    const Engine::Wait said = Speak();
    co_await said;
  }
  // The delay counts from the end of the dialogue, not from the arrival.
  co_await Engine::Wait::Seconds(double(delayAtTarget));
  ReturnToPlayer();
  const auto returned =
      Engine::Wait::Until([this] { return !_cameraManager || !_cameraManager->IsCameraMovingToPlayer(); });
  co_await returned;
  EndCameraMove(CatchState::Hub);
}

void CameraTrigger::OnCreated() {
  // The base finds the camera; without this call MoveCamera would not wait for the blends.
  CameraControllerBase::OnCreated();
  _triggered = Contains(SaveLoadController::Get<GeneralPlayerData>()->triggeredCameras, guid);
}

void CameraTrigger::OnContactEnter(const Engine::Contact2D& contact) {
  if (_triggered || !IsPlayer(contact.other)) return;
  // Marked and saved before the camera moves, so a second contact during the show starts nothing,
  // and a show cut short is not repeated.
  _triggered = true;
  AddUnique(SaveLoadController::Get<GeneralPlayerData>()->Edit()->triggeredCameras, guid);
  StartRoutine(MoveCamera(delayAtTarget));
}

void CameraZone::OnContactEnter(const Engine::Contact2D& contact) {
  if (!IsPlayer(contact.other)) return;
  GoToTarget();
  for (const auto& object : setActiveOnEnter)
    if (object) object->SetActive(true);
  if (dialogue) StartRoutine(RunDialogue());
}

Engine::Routine CameraZone::RunDialogue() {
  CatchFSM::ChangeState(CatchState::CameraMove);
  const Engine::Wait said = Speak();
  co_await said;
  EndCameraMove(targetState);
}

void CameraZone::OnContactExit(const Engine::Contact2D& contact) {
  // With canExit off, leaving changes neither the state nor the view, so the camera stays on the
  // target.
  if (!canExit || !IsPlayer(contact.other)) return;
  if (CatchFSM::currentState() != CatchState::Dead) CatchFSM::ChangeState(exitState);
  ReturnToPlayer();
}

}  // namespace Kelbo
