/*
 * Runs tweens and sequences of them. Make wraps a step function in a shared state and hands it to
 * the runner, which advances it in each frame until it has ended; Tween is a handle on that state.
 * Advance adds up time, Sample turns it into a loop and a progress, and Apply eases this and calls
 * the step or, for a sequence, moves its timeline. A timeline samples its tweens by itself, so a
 * tween that is put into a sequence leaves the runner.
 */
#include "Engine/Animation/Tween.h"

#include "Engine/Animation/TweenRunner.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// What a sequence holds: a tween or a callback from `start` to `end`.
struct TimelineItem {
  float start, end;
  std::shared_ptr<TweenState> tween;
  std::function<void()> callback;
};

struct Timeline {
  std::vector<TimelineItem> items;  // by start
  // Before a start of 0, so that what lies there is still ahead on the first run.
  float at = -1;
  float length = 0;
  // Where the last appended tween starts.
  float lastStart = 0;
};

// A dying owner gets no callbacks any more, although it is still there.
struct TweenOwner {
  explicit TweenOwner(const Trackable& owner)
      : life(owner.GetLife()),
        object(dynamic_cast<const SceneObject*>(&owner)),
        component(dynamic_cast<const Component*>(&owner)) {}
  bool IsGone() const {
    return !life.IsAlive() || (object && object->IsDying()) || (component && component->IsDying());
  }

  Life life;
  const SceneObject* object;
  const Component* component;
};

}  // namespace

struct TweenState {
  TweenOwner owner;
  std::function<void(float)> step;
  std::function<void()> onComplete;
  std::unique_ptr<Timeline> timeline;
  std::unique_ptr<Curve> curve;
  float seconds = 0;
  float delay = 0;
  double elapsed = 0;
  int loops = 1;
  int loop = 0;
  LoopMode loopMode = LoopMode::Restart;
  Ease ease = Ease::OutQuad;
  bool fromGiven = false;
  bool unscaled = false;
  bool paused = false;
  bool ended = false;
  bool begun = false;  // its delay is over
  bool complete = false;
  bool inSequence = false;

  bool WasKilled() const { return ended && !complete; }
  // An endless one without length would never leave the frame.
  double LoopSeconds() const { return loops < 0 ? std::max(seconds, 0.001f) : seconds; }
  // How long it takes in a sequence, where it cannot be endless.
  double TotalSeconds() const { return delay + double(seconds) * std::max(loops, 1); }

  void Apply(float progress) {
    if (loopMode == LoopMode::PingPong && loop % 2 == 1) progress = 1 - progress;
    const float eased = curve ? curve->Evaluate(progress) : Evaluate(ease, progress);
    // Turned round after easing: with From it starts at the given value and eases towards the one
    // that was there.
    const float amount = fromGiven ? 1 - eased : eased;
    if (timeline)
      RunTimeline(amount * timeline->length);
    else
      step(amount);
  }

  // Shows what it shows so many seconds after its start, delay included.
  void Sample(double time) {
    time -= delay;
    if (time < 0) {
      // A sequence that runs back has come before its start.
      if (std::exchange(begun, false)) loop = 0, Apply(0);
      return;
    }
    begun = true;
    const double length = LoopSeconds();
    // Whole loops gone by, capped to fit an int. With 3 loops of 2 seconds, a time of 5 is loop 2
    // at 0.5, and a time of 6 stays in loop 2 at 1 instead of opening a fourth.
    const int passed = length > 0 ? int(std::min(time / length, 1e9)) : loops;
    const int last = loops < 0 ? passed : std::min(passed, loops - 1);
    if (timeline) {
      // Each loop's own callbacks count, so none is skipped.
      while (loop < last && !ended) {
        Apply(1);
        // Going back and forth needs no rewind, as the next loop starts where this one stopped.
        if (loopMode == LoopMode::Restart) Rewind();
        ++loop;
      }
    }
    loop = last;
    if (!ended) Apply(length > 0 ? float(std::min(time / length - last, 1.0)) : 1);
  }

  void RunTimeline(float to) {
    // Forward, an item runs if it is reached and was not over before. Backward, in reverse order,
    // it runs if the time was in or past it, and goes no further than its start. An item from 1 to
    // 3 is shown at 3 when the time jumps from 0.5 to 4, and at 1 on the way back. A callback,
    // whose start and end are the same, fires once per crossing.
    const float from = std::exchange(timeline->at, to);
    auto& items = timeline->items;
    if (to >= from) {
      for (size_t i = 0; i < items.size() && !ended; ++i)
        if (to >= items[i].start && from < items[i].end) RunItem(i, to);
    } else {
      for (size_t i = items.size(); i-- > 0 && !ended;)
        if (from >= items[i].start && to < items[i].end) RunItem(i, std::max(to, items[i].start));
    }
  }

  void RunItem(size_t index, float to) {
    const auto& item = timeline->items[index];
    if (!item.tween) return CallBack(item.callback);
    TweenState& tween = *item.tween;
    if (tween.WasKilled() || tween.owner.IsGone()) return;
    const bool finished = to >= item.end;
    // A complete tween is opened again, as the timeline may pass it more than once; a killed one
    // was turned away above. Only Sample is used, so the tween's own pause and choice of clock
    // have no effect here.
    tween.ended = false;
    tween.Sample(std::min(to, item.end) - item.start);
    if (finished && !tween.ended) tween.Finish();
  }

  // Puts back what the timeline changed, before it runs again.
  void Rewind() {
    auto& items = timeline->items;
    // Backwards, so that of several tweens on one value the first one's start is written last and
    // stays.
    for (size_t i = items.size(); i-- > 0;) {
      TweenState* tween = items[i].tween.get();
      if (!tween || tween->WasKilled() || tween->owner.IsGone()) continue;
      if (tween->timeline) tween->Rewind();
      tween->loop = 0;
      tween->begun = false;
      if (!tween->timeline) tween->Apply(0);
    }
    timeline->at = -1;
  }

  // By value: a callback may add to its sequence or replace itself.
  static void CallBack(std::function<void()> callback) {
    try {
      callback();
    } catch (...) {
      Log::CurrentException();
    }
  }

  void Finish() {
    // Marked before the call, so that a callback that completes the tween again does nothing.
    ended = complete = true;
    if (onComplete) CallBack(onComplete);
  }

  void Advance(float delta) {
    if (paused) return;
    elapsed += delta;
    Sample(elapsed);
    if (!ended && loops >= 0 && elapsed >= TotalSeconds()) Finish();
  }

  void CompleteNow() {
    if (ended || owner.IsGone()) return;
    // An endless tween ends with its present loop: in loop 4 the count becomes 5, so Sample lands
    // at the end of loop 4.
    if (loops < 0) loops = loop + 1;
    elapsed = TotalSeconds();
    Sample(elapsed);
    if (!ended) Finish();
  }
};

TweenRunner::TweenRunner(App& app) : _app(app) {
  app.frame.Add(FramePhase::Animate, [this] { Run(); });
}

TweenRunner& TweenRunner::Current() {
  App& app = App::Current();
  TweenRunner* runner = app.FindSystem<TweenRunner>();
  return runner ? *runner : app.AddSystem<TweenRunner>(app);
}

void TweenRunner::Run() {
  // Callbacks may add tweens; those start in the next frame.
  const size_t count = _tweens.size();
  for (size_t i = 0; i < count; ++i) {
    // A copy, since a callback may add tweens and make the list move its entries.
    const std::shared_ptr<TweenState> tween = _tweens[i];
    if (tween->owner.IsGone()) tween->ended = true;
    if (tween->ended || tween->inSequence) continue;
    try {
      tween->Advance(tween->unscaled ? _app.clock.UnscaledDeltaTime() : _app.clock.DeltaTime());
    } catch (...) {
      // It would fail again in every frame.
      tween->ended = true;
      Log::CurrentException();
    }
  }
  std::erase_if(_tweens, [](const auto& tween) { return tween->ended || tween->inSequence; });
}

std::vector<std::shared_ptr<TweenState>> TweenRunner::OwnedBy(const Trackable& owner) const {
  // A list of its own, as completing these may run callbacks that add tweens. Those inside a
  // sequence are left to it.
  std::vector<std::shared_ptr<TweenState>> owned;
  for (const auto& tween : _tweens)
    if (tween->owner.life == owner.GetLife() && !tween->inSequence) owned.push_back(tween);
  return owned;
}

Tween Tween::Make(const Trackable& owner, float seconds, Step step) {
  auto state = std::make_shared<TweenState>(TweenState{.owner = TweenOwner(owner)});
  state->step = std::move(step);
  state->seconds = std::max(seconds, 0.0f);
  TweenRunner::Current().Add(state);
  return Tween(std::move(state));
}

Tween Tween::Number(const Trackable& owner, float from, float to, float seconds,
                    std::function<void(float)> set) {
  return Make(owner, seconds, [from, to, set = std::move(set)](float t) { set(LerpUnclamped(from, to, t)); });
}

Tween Tween::Position(SceneObject& object, const Vector3& to, float seconds) {
  Transform& transform = object.transform;
  return To<Vector3>(
      object, [&transform] { return transform.Position(); },
      [&transform](const Vector3& value) { transform.SetPosition(value); }, to, seconds);
}

Tween Tween::LocalPosition(SceneObject& object, const Vector3& to, float seconds) {
  Transform& transform = object.transform;
  return To<Vector3>(
      object, [&transform] { return transform.LocalPosition(); },
      [&transform](const Vector3& value) { transform.SetLocalPosition(value); }, to, seconds);
}

Tween Tween::Scale(SceneObject& object, const Vector3& to, float seconds) {
  Transform& transform = object.transform;
  return To<Vector3>(
      object, [&transform] { return transform.LocalScale(); },
      [&transform](const Vector3& value) { transform.SetLocalScale(value); }, to, seconds);
}

Tween Tween::Scale(SceneObject& object, float to, float seconds) {
  return Scale(object, Vector3::One * to, seconds);
}

Tween Tween::Rotation(SceneObject& object, const Vector3& degrees, float seconds, TurnMode mode) {
  Transform& transform = object.transform;
  // Reads the rotation at the first step, not when the tween is made, so one that waits in a
  // sequence starts from what the tweens before it left.
  auto start = [&transform, from = Quaternion(), read = false]() mutable {
    if (!read) from = transform.LocalRotation();
    read = true;
    return from;
  };
  // Scales the angles, so turns above 360 degrees are really made: 720 is one full turn at a t of
  // 0.5.
  if (mode == TurnMode::Added)
    return Make(object, seconds, [&transform, start, degrees](float t) mutable {
      transform.SetLocalRotation(start() * Quaternion::Euler(degrees * t));
    });
  if (mode == TurnMode::Full)
    return To<Vector3>(
        object, [&transform] { return transform.LocalEuler(); },
        [&transform](const Vector3& value) { transform.SetLocalEuler(value); }, degrees, seconds);
  return Make(object, seconds, [&transform, start, to = Quaternion::Euler(degrees)](float t) mutable {
    transform.SetLocalRotation(Quaternion::Slerp(start(), to, t));
  });
}

namespace {

// Swings between 1 and -elasticity, ever less, from 0 back to 0.
float Punch(float t, int vibrato, float elasticity) {
  // `vibrato` counts the half swings. With 4 of them and an elasticity of 0.5, a t of 1/8 gives
  // 0.875, and 3/8 gives -0.625, cut to -0.3125.
  const float swing = std::sin(t * Pi * std::max(vibrato, 1)) * (1 - t);
  return swing < 0 ? swing * elasticity : swing;
}

}  // namespace

Tween Tween::PunchScale(SceneObject& object, const Vector3& strength, float seconds, int vibrato,
                        float elasticity) {
  Transform& transform = object.transform;
  Tween tween = Make(object, seconds, [=, &transform, given = Vector3::Zero](float t) mutable {
    const Vector3 now = strength * Punch(t, vibrato, elasticity);
    // Takes back its last share and adds the new one, so other changes to the scale are kept, also
    // those of a second punch. At a t of 1 the share is 0 and nothing remains.
    transform.SetLocalScale(transform.LocalScale() + now - std::exchange(given, now));
  });
  return tween.SetEase(Ease::Linear);
}

Tween Tween::PunchRotation(SceneObject& object, const Vector3& degrees, float seconds, int vibrato,
                           float elasticity) {
  Transform& transform = object.transform;
  Tween tween = Make(object, seconds, [=, &transform, given = Quaternion::Identity](float t) mutable {
    const Quaternion now = Quaternion::Euler(degrees * Punch(t, vibrato, elasticity));
    // The last share was multiplied on the right, so its inverse has to go there too before the
    // new one follows.
    transform.SetLocalRotation(transform.LocalRotation() * std::exchange(given, now).Inverse() * now);
  });
  return tween.SetEase(Ease::Linear);
}

Tween& Tween::SetEase(Ease ease) {
  if (_state) _state->ease = ease, _state->curve = nullptr;
  return *this;
}

Tween& Tween::SetEase(Curve curve) {
  if (_state) _state->curve = std::make_unique<Curve>(std::move(curve));
  return *this;
}

Tween& Tween::SetUnscaled(bool unscaled) {
  if (_state) _state->unscaled = unscaled;
  return *this;
}

// Set this, and the loops, before the tween goes into a sequence: Insert works out its end just
// once.
Tween& Tween::SetDelay(float seconds) {
  if (_state) _state->delay = seconds;
  return *this;
}

Tween& Tween::SetLoops(int count, LoopMode mode) {
  if (_state) _state->loops = count < 0 ? -1 : std::max(count, 1), _state->loopMode = mode;
  return *this;
}

Tween& Tween::From() {
  if (!_state) return *this;
  _state->fromGiven = true;
  // Shows the given value at once, even while a delay is still to run.
  _state->Apply(0);
  return *this;
}

Tween& Tween::OnComplete(std::function<void()> callback) {
  if (_state) _state->onComplete = std::move(callback);
  return *this;
}

void Tween::Play() {
  if (_state) _state->paused = false;
}
void Tween::Pause() {
  if (_state) _state->paused = true;
}
void Tween::Kill() {
  if (_state) _state->ended = true;
}
void Tween::Complete() {
  // Its callback may put another tween into this handle.
  if (const auto state = _state) state->CompleteNow();
}

bool Tween::IsPlaying() const { return IsActive() && !_state->paused; }
bool Tween::IsActive() const { return _state && !_state->ended && !_state->owner.IsGone(); }
bool Tween::IsComplete() const { return _state && _state->complete; }

void Tween::KillAll(const Trackable& owner) {
  for (const auto& tween : TweenRunner::Current().OwnedBy(owner)) tween->ended = true;
}
void Tween::CompleteAll(const Trackable& owner) {
  for (const auto& tween : TweenRunner::Current().OwnedBy(owner)) tween->CompleteNow();
}

Sequence::Sequence(const Trackable& owner) : Tween(Make(owner, 0, {})) {
  _state->timeline = std::make_unique<Timeline>();
  // Progress is plain time this way; another ease warps the timing of all items.
  _state->ease = Ease::Linear;
}

Sequence& Sequence::Insert(float atSeconds, Tween tween) {
  if (!tween._state) return *this;
  Timeline& timeline = *_state->timeline;
  // Delay and loops count: inserted at 1, a tween of 1 second with 2 loops and a delay of 0.5 ends
  // at 3.5. An endless one gets the time of a single loop.
  const float end = atSeconds + float(tween._state->TotalSeconds());
  tween._state->inSequence = true;
  auto after = std::find_if(timeline.items.begin(), timeline.items.end(),
                            [&](const TimelineItem& item) { return item.start > atSeconds; });
  timeline.items.insert(after, {atSeconds, end, std::move(tween._state), {}});
  timeline.lastStart = atSeconds;
  // Both must stay equal, as Apply multiplies a progress over `seconds` by the length to get the
  // timeline's time.
  timeline.length = _state->seconds = std::max(timeline.length, end);
  return *this;
}

Sequence& Sequence::Append(Tween tween) { return Insert(_state->timeline->length, std::move(tween)); }
Sequence& Sequence::Join(Tween tween) { return Insert(_state->timeline->lastStart, std::move(tween)); }

Sequence& Sequence::AppendInterval(float seconds) {
  Timeline& timeline = *_state->timeline;
  // A Join after this starts with the interval, not with the tween before it.
  timeline.lastStart = timeline.length;
  timeline.length = _state->seconds = timeline.length + seconds;
  return *this;
}

Sequence& Sequence::AppendCallback(std::function<void()> callback) {
  Timeline& timeline = *_state->timeline;
  // While delays and intervals are not negative, nothing starts later than the length, so the
  // order by start holds. `lastStart` is left alone, so a Join still goes with the last tween.
  timeline.items.push_back({timeline.length, timeline.length, {}, std::move(callback)});
  return *this;
}

}  // namespace Engine
