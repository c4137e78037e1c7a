#include "Engine/Rendering/Sharpness.h"

#include <algorithm>

namespace Engine {

// What changes only now and then, such as a clock, is drawn with all pixels each time: it would
// flicker otherwise.
bool Sharpness::ComesToRest(bool hasMoved) {
  constexpr int FramesOfRest = 8, FramesOfMotion = 3;
  _frames = hasMoved == _isMoving ? 0 : _frames + 1;
  if (_frames < (_isMoving ? FramesOfRest : FramesOfMotion)) return false;
  const bool wasCoarse = Scale() < 1;
  _isMoving = hasMoved;
  _frames = 0;
  return wasCoarse;
}

void Sharpness::Judge(float seconds) {
  // Of a 60th of a second, bringing the picture to the window takes some.
  constexpr float Limit = 0.0150f;
  if (!_isMoving) return;
  ++_framesSinceUp;
  // Single frames are long for other reasons, such as loading.
  constexpr int SlowWeight = 2, Slow = 8;
  _slow = std::max(_slow + (seconds > Limit ? SlowWeight : -1), 0);
  if (_slow >= Slow) return GoDown();
  if (_step == 0) return;
  // About half of a frame goes with its pixels.
  const float growth = Scales[_step - 1] / Scales[_step];
  const bool hasRoom = seconds * (1 + growth * growth) / 2 < Limit;
  _calm = hasRoom ? _calm + 1 : std::max(_calm - 5, 0);
  if (_calm < _patience) return;
  --_step;
  _slow = _calm = _framesSinceUp = 0;
}

void Sharpness::GoDown() {
  // Where more pixels were too many, it would flicker.
  const bool hasFailed = _framesSinceUp < Soon;
  if (_step + 1 < Scales.size()) {
    ++_step;
    _patience = hasFailed ? std::min(_patience * 4, LongPatience) : ShortPatience;
  }
  _slow = _calm = 0;
}

}  // namespace Engine
