#pragma once

#include <functional>
#include <memory>
#include <type_traits>

#include "Engine/Animation/Ease.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Vector3.h"

namespace Engine {

class SceneObject;
class Trackable;
struct TweenState;

enum class LoopMode : uint8_t { Restart, PingPong };
// Shortest: the shorter way round. Full: by the angles as given, also beyond 360.
// Added: turns by the angles, about the object's own axes.
enum class TurnMode : uint8_t { Shortest, Full, Added };

// A change that runs by itself, and a handle to it: copies mean the same run.
// It starts in the frame in which it is made, reads its start value when it
// starts, and ends silently with its owner. By default it eases out
// quadratically, in game time.
class Tween {
 public:
  // An empty handle: nothing plays, and every call is allowed.
  Tween() = default;

  // Anything that has a value to read and to write: float, vector or colour.
  template <class T, class Get, class Set>
  static Tween To(const Trackable& owner, Get get, Set set, std::type_identity_t<T> to, float seconds) {
    return Make(owner, seconds, [get, set, to, from = T(), read = false](float t) mutable {
      if (!read) from = get();
      read = true;
      set(from + (to - from) * t);
    });
  }
  // The same for a public field of the owner.
  template <class Owner, class Base, class T>
  static Tween Field(Owner& owner, T Base::*field, std::type_identity_t<T> to, float seconds) {
    return To<T>(
        owner, [&owner, field] { return owner.*field; },
        [&owner, field](const T& value) { owner.*field = value; }, to, seconds);
  }
  // Calls back with numbers from `from` to `to`.
  static Tween Number(const Trackable& owner, float from, float to, float seconds,
                      std::function<void(float)> set);

  static Tween Position(SceneObject& object, const Vector3& to, float seconds);
  static Tween LocalPosition(SceneObject& object, const Vector3& to, float seconds);
  static Tween Scale(SceneObject& object, const Vector3& to, float seconds);
  static Tween Scale(SceneObject& object, float to, float seconds);
  static Tween Rotation(SceneObject& object, const Vector3& degrees, float seconds,
                        TurnMode mode = TurnMode::Shortest);
  // Swings out by `strength` and back, so many times, ever less. Elasticity 0
  // never swings to the other side, 1 as far as to the first.
  static Tween PunchScale(SceneObject& object, const Vector3& strength, float seconds, int vibrato = 10,
                          float elasticity = 1);
  static Tween PunchRotation(SceneObject& object, const Vector3& degrees, float seconds, int vibrato = 10,
                             float elasticity = 1);

  Tween& SetEase(Ease ease);
  Tween& SetEase(Curve curve);
  // Runs on while the game stands still.
  Tween& SetUnscaled(bool unscaled = true);
  Tween& SetDelay(float seconds);
  // How often it runs in all; -1 is endless.
  Tween& SetLoops(int count, LoopMode mode = LoopMode::Restart);
  // Runs from the given value to the present one, and shows the given one at once.
  Tween& From();
  // Not called after a kill.
  Tween& OnComplete(std::function<void()> callback);

  // Goes on from where it stood.
  void Play();
  void Pause();
  // Stops where it is.
  void Kill();
  // Jumps to the end and calls back. An endless one ends its present loop.
  void Complete();

  // Neither paused nor ended.
  bool IsPlaying() const;
  // Not ended yet, maybe paused.
  bool IsActive() const;
  // Ran to its end, by itself or through `Complete`.
  bool IsComplete() const;

  static void KillAll(const Trackable& owner);
  static void CompleteAll(const Trackable& owner);

 protected:
  using Step = std::function<void(float progress)>;
  static Tween Make(const Trackable& owner, float seconds, Step step);
  explicit Tween(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}

  friend class Sequence;
  std::shared_ptr<TweenState> _state;
};

// Tweens, waits and callbacks on one time line. It is a tween itself: it loops,
// completes and can stand in another sequence. What is added to it runs by the
// sequence's clock.
class Sequence : public Tween {
 public:
  explicit Sequence(const Trackable& owner);

  Sequence& Append(Tween tween);
  // Beside what was appended last, from the same moment.
  Sequence& Join(Tween tween);
  Sequence& Insert(float atSeconds, Tween tween);
  Sequence& AppendInterval(float seconds);
  Sequence& AppendCallback(std::function<void()> callback);
};

}  // namespace Engine
