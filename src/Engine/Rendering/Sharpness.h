#pragma once

#include <array>
#include <cstddef>

namespace Engine {

// With how many pixels the processor draws the world where no graphics card does: with as many
// as the time allows while something moves, with all of them once it rests. As long as nobody
// tells it about frames, all are drawn.
class Sharpness {
 public:
  // The share of the screen's width and height that the world is drawn with; the rest is stretched.
  float Scale() const { return _isMoving ? Scales[_step] : 1; }

  // Whether this frame shows another world than the last one. True if it has just come to rest:
  // it has to be drawn once more, with all pixels.
  bool ComesToRest(bool hasMoved);
  // A frame in which the world was drawn at the present scale took so long.
  void Judge(float seconds);

 private:
  void GoDown();

  static constexpr std::array Scales{1.0f, 0.72f, 0.6f, 0.5f};
  static constexpr int ShortPatience = 150, LongPatience = 2400, Soon = 300;  // frames

  size_t _step = 0;
  bool _isMoving = false;
  int _frames = 0;  // in a row that speak against `_isMoving`
  int _slow = 0, _calm = 0;
  int _patience = ShortPatience;  // calm frames before it tries more pixels
  int _framesSinceUp = Soon;
};

}  // namespace Engine
