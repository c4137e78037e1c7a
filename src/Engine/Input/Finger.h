#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Math/Vector3.h"

namespace Engine {

class Camera;

// One touch, as it is in this frame. Positions are pixels, y up. A mouse button
// or pen that is down is a finger, too.
struct Finger {
  int64_t id = 0;
  Vector2 position;
  Vector2 startPosition;
  Vector2 delta;  // since the last frame
  // Lengths as they would be on a screen with 200 pixels per inch.
  Vector2 scaledDelta;
  Vector2 scaledMove;    // since the start
  float age = 0;         // unscaled seconds
  double startTime = 0;  // by the unscaled clock

  bool isNew = false;        // went down in this frame
  bool isLifting = false;    // went up in this frame, the last one that lists it
  bool isCancelled = false;  // taken away by the system; then neither tap nor swipe
  bool startedOverInterface = false;
  bool isOverInterface = false;

  bool isTap = false;    // lifted soon and near where it started
  int tapCount = 0;      // quick taps in a row at this place, with this one
  bool isSwipe = false;  // lifted soon and far from where it started
};

// Fingers of one frame and what they do together. No finger: no movement.
class FingerList : public std::vector<Finger> {
 public:
  Vector2 Center() const;
  Vector2 StartCenter() const;
  Vector2 CenterDelta() const;
  Vector2 ScaledDelta() const;
  // Their spread now by that of the last frame; above 1 while they part. 1 for
  // fewer than two.
  float PinchScale() const;
  // The other way round.
  float PinchRatio() const { return 1 / PinchScale(); }
  // How far they turned since the last frame, anticlockwise.
  float TwistDegrees() const;
  // How far the world under them moved since the last frame, at this distance
  // from the camera (by default the main one).
  Vector3 WorldDelta(float distance, const Camera* camera = nullptr) const;
};

}  // namespace Engine
