#pragma once

#include "Engine/Animation/Clip.h"

namespace Engine {

// One clip on one object. It stays with its player: playing the clip again
// gives back the same state, with the time at which it was left.
class ClipState {
 public:
  float speed = 1;
  // Called when it reaches its end; a looping one never does.
  std::function<void()> onEnd;

  const std::shared_ptr<const Clip>& GetClip() const { return _clip; }
  int Layer() const { return _layer; }
  // 0 at the start, 1 at the end; grows by 1 with each loop.
  float NormalizedTime() const { return _clip->seconds > 0 ? float(_time / _clip->seconds) : 1; }
  void SetNormalizedTime(float time);
  float Weight() const { return _weight; }

  // Shows no more at once; it keeps its time.
  void Stop();
  // Stopped, or at its end, where it may still show its last moment.
  bool IsStopped() const { return !_playing; }

 private:
  friend class ClipMixer;
  struct Binding {
    size_t track, channel;
  };
  struct StepBinding {
    size_t track;
    Ref<SceneObject> object;
    int applied = -1;
  };

  std::shared_ptr<const Clip> _clip;
  int _layer = 0;
  double _time = 0;
  double _eventTime = 0;  // events up to here have been called
  float _weight = 0;
  float _targetWeight = 0;
  float _fadeSpeed = 0;
  bool _playing = false;
  std::vector<Binding> _bindings;
  std::vector<StepBinding> _steps;
};

// Blends clips on one object: those of a layer with each other, higher layers
// over lower ones. What no clip moves any more returns to where it was before.
class ClipMixer {
 public:
  static constexpr float DefaultFade = 0.25f;

  explicit ClipMixer(SceneObject& object) : _object(object) {}
  ClipMixer(const ClipMixer&) = delete;

  // Fades out what the layer played, and brings the layer's weight back to 1.
  std::shared_ptr<ClipState> Play(std::shared_ptr<const Clip> clip, int layer = 0, float fade = DefaultFade);
  // Fades out all clips of a layer.
  void StopLayer(int layer, float fade = DefaultFade);
  void SetMask(int layer, std::shared_ptr<const ClipMask> mask);
  void FadeLayer(int layer, float weight, float seconds = DefaultFade);

  // Moves on, shows the result, then calls events and ends.
  void Advance(float seconds);
  // Stops everything and puts all back.
  void Reset();

 private:
  struct Layer {
    float weight = 1, target = 1, fadeSpeed = 0;
    std::shared_ptr<const ClipMask> mask;
    std::vector<std::shared_ptr<ClipState>> states;
  };
  // One value that clips move.
  struct Channel {
    ClipTarget target;
    bool isRotation;
    Vector4 rest;    // what it was before
    Vector4 result;  // of the layers so far
    Vector4 layerResult;
    float layerWeight = 0;
    bool moved = false;
    bool wasMoved = false;
  };
  struct DueEvent {
    std::shared_ptr<ClipState> state;
    const Clip::Event* event;  // null: the end
  };

  Layer& GetLayer(int layer);
  void Bind(ClipState& state, bool warn);
  bool IsBound(const ClipState& state) const;
  size_t FindChannel(ClipTarget target, bool isRotation);
  void AdvanceState(const std::shared_ptr<ClipState>& state, float seconds);
  void CollectEvents(const std::shared_ptr<ClipState>& state);
  void ShowLayer(const Layer& layer);
  void ShowState(ClipState& state);
  void Write();
  void CallDueEvents();

  SceneObject& _object;
  std::vector<Layer> _layers;
  std::vector<Channel> _channels;
  std::vector<DueEvent> _due;
};

}  // namespace Engine
