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
  // Single frames are long for other reasons, such as loading.
  constexpr int Patience = 8, SlowWeight = 2, CalmFrames = 150;
  if (!_isMoving) return;
  _slow = std::max(_slow + (seconds > Limit ? SlowWeight : -1), 0);
  if (_slow >= Patience) {
    _step = std::min(_step + 1, Scales.size() - 1);
    _slow = _calm = 0;
    return;
  }
  if (_step == 0) return;
  // Not all of a frame goes with its pixels, so that the next step will take less than this.
  const float growth = Scales[_step - 1] / Scales[_step];
  _calm = seconds * growth * growth < Limit ? _calm + 1 : std::max(_calm - 5, 0);
  if (_calm < CalmFrames) return;
  --_step;
  _slow = _calm = 0;
}

}  // namespace Engine
