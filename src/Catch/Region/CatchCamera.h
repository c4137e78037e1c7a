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

// Switches between the rig that follows the player and the one that shows
// something else, and shakes both.
class CatchCamera : public Engine::Component {
 public:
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

// What someone says while the camera shows it. Its task ends when it is over.
class ICameraDialogue {
 public:
  virtual ~ICameraDialogue() = default;
  virtual Engine::Task<> Run() = 0;
};

class CameraControllerBase : public Engine::Component, public Engine::ContactListener2D {
 public:
  Engine::Ref<Engine::SceneObject> targetTransform;
  Engine::Ref<ICameraDialogue> dialogue;  // optional

  void OnCreated() override;
  static bool IsPlayer(const Engine::Collider2D& collider);

 protected:
  void GoToTarget() const;
  static void ReturnToPlayer();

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
  Engine::Routine MoveCamera() const;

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
  Engine::Routine RunDialogue() const;
};

}  // namespace Kelbo
