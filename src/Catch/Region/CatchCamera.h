#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/Ids.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Curve.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class CameraRig;
}

// How the view of the catch world goes to where something happens.
namespace Kelbo {

class DialogueData;

// Switches between the rig that follows the player and the one that shows
// something else, and shakes both.
class CatchCamera : public Engine::Component {
 public:
  static CatchCamera* Instance();
  Engine::Ref<Engine::CameraRig> playerCam, highlightCamera;
  Engine::Curve shakeCurve;  // by seconds since the last shake
  float continuousShakeAmount = 0.5f;

  void GoToTransform(const Engine::Ref<Engine::SceneObject>& target);
  void ReturnToPlayer();
  void Shake();
  void ShakeContinuous(bool isShaking) { _isShakingContinuous = isShaking; }

  bool IsCameraMovingToTarget() const { return IsShown(playerCam); }
  bool IsCameraMovingToPlayer() const { return IsShown(highlightCamera); }

  void OnCreated() override;
  void OnUpdate() override;

 private:
  // Active or still part of a blend.
  static bool IsShown(const Engine::Ref<Engine::CameraRig>& rig);

  double _lastShakeTime = 0;
  bool _isShakingContinuous = false;
};

class CameraControllerBase : public Engine::Component, public Engine::ContactListener2D {
 public:
  Engine::Ref<Engine::SceneObject> targetTransform;
  std::shared_ptr<DialogueData> dialogue;  // optional

  void OnCreated() override;
  static bool IsPlayer(const Engine::Collider2D& collider);

 protected:
  void GoToTarget() const;
  static void ReturnToPlayer();
  // Says it, unless somebody else is speaking.
  Engine::Wait Speak();
  // There, what is to be said, a while, and back; in the state of its own.
  Engine::Routine MoveCamera(float delayAtTarget);
  // Who died meanwhile is dead.
  static void EndCameraMove(CatchState next);

  Engine::Ref<CatchCamera> _cameraManager;
};

// Shows a place when the player first comes here, and never again.
class CameraTrigger : public CameraControllerBase {
 public:
  std::string guid;
  float delayAtTarget = 1;  // seconds

  void OnCreated() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;

 private:
  bool _triggered = false;
};

// Shows a place while the player stands here.
class CameraZone : public CameraControllerBase {
 public:
  std::vector<Engine::Ref<Engine::SceneObject>> setActiveOnEnter;
  bool canExit = true;
  CatchState targetState = CatchState::Hub;  // after the dialogue
  CatchState exitState = CatchState::Hub;

  void OnContactEnter(const Engine::Contact2D& contact) override;
  void OnContactExit(const Engine::Contact2D& contact) override;

 private:
  Engine::Routine RunDialogue();
};

}  // namespace Kelbo
