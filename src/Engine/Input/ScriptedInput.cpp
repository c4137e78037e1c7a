/*
 * Plays scripted fingers, keys, text and wheel by pushing events into `Input` with a delay. A
 * cursor, `_time`, stands at the moment of the next call: `Wait` moves it on, and the private
 * `Push` turns it into a delay from the current clock. `Play` parses the whole script into
 * closures and then runs them against the same public methods that code calls. `Finish` runs
 * frames until the queue is empty and the clock has caught up with the cursor.
 */
#include "Engine/Input/ScriptedInput.h"

#include <sstream>

#include "Engine/Core/App.h"

namespace Engine {
namespace {

constexpr double SampleSeconds = 1.0 / 60;
constexpr int PointerCount = 16;

// Guards `_points`, which has 16 places. Callers check before they store or push, so a bad number
// changes nothing.
int Checked(int finger) {
  if (finger < 0 || finger >= PointerCount)
    throw ArgumentError("Scripted fingers have numbers from 0 to 15.");
  return finger;
}

// The words of one command.
class Words {
 public:
  explicit Words(const std::string& line) : _words(line) {}

  std::string Word() {
    std::string word;
    if (!(_words >> word)) throw FormatError("something is missing");
    return word;
  }
  float Number() {
    float number;
    if (!(_words >> number) || !std::isfinite(number)) throw FormatError("a number is missing");
    return number;
  }
  float Seconds() {
    const float seconds = Number();
    if (seconds < 0 || seconds > 86400) throw FormatError("a time is out of range");
    return seconds;
  }
  Vector2 Point() {
    const float x = Number();
    return {x, Number()};
  }
  int Finger() {
    const float number = Number();
    // Checked while still a float, as converting one that does not fit an int is undefined.
    if (!(number >= 0 && number < PointerCount)) throw FormatError("fingers have numbers from 0 to 15");
    return int(number);
  }
  bool HasMore() { return !(_words >> std::ws).eof(); }
  std::string Rest() {
    std::string rest;
    std::getline(_words >> std::ws, rest);
    return rest;
  }

 private:
  std::istringstream _words;
};

using Command = std::function<void(ScriptedInput&)>;

// Takes the arguments off the stream now and keeps their values in the closure. The reads must
// stay in the order of the script's words.
Command Parse(const std::string& name, Words& words) {
  if (name == "wait") return [s = words.Seconds()](ScriptedInput& input) { input.Wait(s); };
  if (name == "down" || name == "move") {
    const int finger = words.Finger();
    const Vector2 point = words.Point();
    if (name == "down") return [=](ScriptedInput& input) { input.Down(finger, point); };
    return [=](ScriptedInput& input) { input.Move(finger, point); };
  }
  if (name == "up") return [finger = words.Finger()](ScriptedInput& input) { input.Up(finger); };
  if (name == "tap") return [point = words.Point()](ScriptedInput& input) { input.Tap(point); };
  if (name == "drag") {
    const Vector2 from = words.Point(), to = words.Point();
    const float seconds = words.HasMore() ? words.Seconds() : 0.5f;
    return [=](ScriptedInput& input) { input.Drag(from, to, seconds); };
  }
  if (name == "pinch") {
    const Vector2 center = words.Point();
    const float from = words.Number(), to = words.Number();
    const float seconds = words.HasMore() ? words.Seconds() : 0.5f;
    const float degrees = words.HasMore() ? words.Number() : 0;
    return [=](ScriptedInput& input) { input.Pinch(center, from, to, seconds, degrees); };
  }
  if (name == "key") {
    const Key key = KeyNamed(words.Word());
    if (key == Key::None) throw FormatError("there is no such key");
    const float seconds = words.HasMore() ? words.Seconds() : 0.05f;
    return [=](ScriptedInput& input) { input.Press(key, seconds); };
  }
  // Takes the rest of the line as it stands, so a "#" in it is typed too.
  if (name == "text") return [text = words.Rest()](ScriptedInput& input) { input.Type(text); };
  if (name == "wheel") return [notches = words.Point()](ScriptedInput& input) { input.Scroll(notches); };
  throw FormatError("there is no command \"" + name + "\"");
}

void ParseLine(const std::string& line, std::vector<Command>& commands) {
  Words words(line);
  if (!words.HasMore()) return;
  std::string name = words.Word();
  if (name[0] == '#') return;
  // A number in front becomes a command of its own: "0.5 up 1" gives a wait of 0.5 and then the
  // up. A number alone is just a wait.
  if (std::isdigit(static_cast<unsigned char>(name[0])) || name[0] == '.') {
    commands.push_back(Parse("wait", *std::make_unique<Words>(name)));
    if (!words.HasMore()) return;
    name = words.Word();
  }
  commands.push_back(Parse(name, words));
  if (words.HasMore() && words.Word()[0] != '#') throw FormatError("there is too much in it");
}

}  // namespace

void ScriptedInput::Push(InputEvent event) {
  const double now = App::Current().clock.UnscaledTime();
  // If frames have run past the cursor, it jumps to now, so the delay is not negative: cursor 2
  // and clock 5 give 0, cursor 2 and clock 1.5 give 0.5.
  _time = std::max(_time, now);
  _input.Push(std::move(event), _time - now);
}

ScriptedInput& ScriptedInput::Wait(float seconds) {
  _time = std::max(_time, App::Current().clock.UnscaledTime()) + seconds;
  return *this;
}

ScriptedInput& ScriptedInput::Down(int finger, const Vector2& point) {
  _points[Checked(finger)] = point;
  Push(PointerEvent{finger, PointerPhase::Down, point});
  return *this;
}

ScriptedInput& ScriptedInput::Move(int finger, const Vector2& point) {
  _points[Checked(finger)] = point;
  Push(PointerEvent{finger, PointerPhase::Move, point});
  return *this;
}

ScriptedInput& ScriptedInput::Up(int finger) {
  Push(PointerEvent{finger, PointerPhase::Up, _points[Checked(finger)]});
  return *this;
}

// Both times lie below the default `tapSeconds` of 0.3, so that taps in a row can count together.
ScriptedInput& ScriptedInput::Tap(const Vector2& point) {
  return Down(0, point).Wait(0.05f).Up(0).Wait(0.05f);
}

ScriptedInput& ScriptedInput::Drag(const Vector2& from, const Vector2& to, float seconds) {
  Down(0, from);
  // One move per 1/60 s or so: 0.5 s give 30. At least one, so that zero seconds neither divide by
  // zero nor leave the finger short of `to`.
  const int steps = std::max(1, RoundToInt(seconds / SampleSeconds));
  for (int i = 1; i <= steps; ++i)
    Wait(seconds / float(steps)).Move(0, Vector2::Lerp(from, to, float(i) / float(steps)));
  return Up(0).Wait(0.05f);
}

ScriptedInput& ScriptedInput::Pinch(const Vector2& center, float fromSpread, float toSpread, float seconds,
                                    float twistDegrees) {
  // From the centre to finger 1; finger 0 stands opposite, hence half the spread. Around x 200, a
  // spread from 100 to 180 without a twist starts at 150 and 250 and ends at 110 and 290.
  const auto arm = [&](float t) {
    const float angle = twistDegrees * t * RadiansPerDegree;
    return Vector2(std::cos(angle), std::sin(angle)) * (Lerp(fromSpread, toSpread, t) / 2);
  };
  Down(0, center - arm(0)).Down(1, center + arm(0));
  const int steps = std::max(1, RoundToInt(seconds / SampleSeconds));
  for (int i = 1; i <= steps; ++i) {
    const Vector2 reach = arm(float(i) / float(steps));
    Wait(seconds / float(steps)).Move(0, center - reach).Move(1, center + reach);
  }
  return Up(0).Up(1).Wait(0.05f);
}

ScriptedInput& ScriptedInput::Press(Key key, float seconds) {
  Push(KeyEvent{key, true});
  Wait(seconds);
  Push(KeyEvent{key, false});
  return *this;
}

ScriptedInput& ScriptedInput::Type(std::string text) {
  Push(TextEvent{std::move(text)});
  return *this;
}

ScriptedInput& ScriptedInput::Scroll(const Vector2& notches) {
  Push(WheelEvent{notches});
  return *this;
}

ScriptedInput& ScriptedInput::Play(std::string_view script) {
  std::vector<Command> commands;
  std::istringstream lines{std::string(script)};
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    try {
      ParseLine(line, commands);
    } catch (const FormatError& error) {
      throw FormatError("Input script, line " + std::to_string(number) + ": " + error.what() + ".");
    }
  }
  for (const Command& command : commands) command(*this);
  return *this;
}

// An empty queue is not enough: a `Wait` at the end, like the one after a tap, pushes nothing and
// only moves `_time`.
void ScriptedInput::Finish() {
  App& app = App::Current();
  while (!_input.IsIdle() || app.clock.UnscaledTime() < _time) app.RunFrame();
}

}  // namespace Engine
