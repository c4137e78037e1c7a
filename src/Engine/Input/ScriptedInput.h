#pragma once

#include <string>
#include <string_view>

#include "Engine/Input/Input.h"

namespace Engine {

// Plays a player: each call follows the one before it in time, and all of them
// pass through the input's queue like real touches. Points are pixels, y up.
class ScriptedInput {
 public:
  explicit ScriptedInput(Input& input) : _input(input) {}

  ScriptedInput& Wait(float seconds);
  ScriptedInput& Down(int finger, const Vector2& point);
  ScriptedInput& Move(int finger, const Vector2& point);
  ScriptedInput& Up(int finger);
  ScriptedInput& Tap(const Vector2& point);
  ScriptedInput& Drag(const Vector2& from, const Vector2& to, float seconds = 0.5f);
  // Two fingers around a centre, whose spread and angle change.
  ScriptedInput& Pinch(const Vector2& center, float fromSpread, float toSpread, float seconds = 0.5f,
                       float twistDegrees = 0);
  ScriptedInput& Press(Key key, float seconds = 0.05f);
  ScriptedInput& Type(std::string text);
  ScriptedInput& Scroll(const Vector2& notches);

  // One command a line, with a "#" before comments; a number in front waits so
  // many seconds first:
  //   0.5 down 1 200 300     move 1 250 300      up 1
  //   tap 200 300            drag 200 300 400 300 [seconds]
  //   pinch 200 300 100 180 [seconds] [degrees]
  //   key W [seconds]        text Hello there    wheel 0 -1      wait 2
  // Throws FormatError, with the line's number, before anything is played.
  ScriptedInput& Play(std::string_view script);

  // Runs frames of the current app until all of it has been played.
  void Finish();

 private:
  void Push(InputEvent event);

  Input& _input;
  // When the next call happens, in unscaled seconds.
  double _time = 0;
  Vector2 _points[16];  // where each finger is
};

}  // namespace Engine
