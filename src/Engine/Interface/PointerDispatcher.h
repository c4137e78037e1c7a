#pragma once

#include <functional>
#include <vector>

#include "Engine/Interface/Pointer.h"

namespace Engine {

class Input;
struct Finger;
class SceneObject;

// Turns fingers into the events of elements.
class PointerDispatcher {
 public:
  // Finds what a finger touches at a screen point; null if there is nothing.
  // The interface is asked first, then the others in this order.
  using HitTester = std::function<SceneObject*(const Vector2& screenPoint)>;
  void AddHitTester(const Trackable& owner, HitTester tester);

  void RunFrame(const Input& input);

  // How far a finger moves before it drags, on a screen with 200 pixels per inch.
  float dragLength = 8;

 private:
  struct Track {
    Pointer pointer;
    Ref<SceneObject> pressTarget, clickTarget, dragTarget;
    std::vector<Ref<SceneObject>> entered;
    bool canClick = true;
  };
  struct Tester {
    Life owner;
    HitTester test;
  };

  SceneObject* FindAt(const Vector2& point);
  void Press(Track& track);
  void Move(Track& track, const Finger& finger);
  void PressSuccessor(Track& track);
  void Lift(Track& track, bool isCancelled);
  void Enter(Track& track, SceneObject* over);
  void CancelPress(Track& track);
  void TurnWheel(const Input& input);

  std::vector<Tester> _testers;
  std::vector<Track> _tracks;
};

}  // namespace Engine
