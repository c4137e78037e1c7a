/*
 * Blends animation clips onto the values of one scene object. Play picks a clip's state in a layer
 * and hands out the weights to fade to. Advance then moves weights and clocks, gathers each
 * layer's samples in channels, folds the layers from low to high, writes the channels to their
 * targets and calls the collected events last. A channel stands for one moved value and is shared
 * by clips and layers alike. States refer to channels by index, so that list may grow but must not
 * be reordered.
 */
#include "Engine/Animation/ClipMixer.h"

#include "Engine/Core/Log.h"

namespace Engine {
namespace {

Vector4 Blend(const Vector4& from, Vector4 to, float weight, bool isRotation) {
  if (!isRotation) return from + (to - from) * weight;
  // The shorter way round.
  if (Vector4::Dot(from, to) < 0) to = -to;
  return (from + (to - from) * weight).Normalized();
}

// Events at this very moment are still to come.
double JustBefore(double time) { return std::nextafter(time, -1.0); }

}  // namespace

// Loops count into the time: 2.5 on a clip of 2 seconds gives 5, the middle of the third run.
// Events that the jump passes over are not called.
void ClipState::SetNormalizedTime(float time) {
  _time = double(time) * _clip->seconds;
  _eventTime = JustBefore(_time);
}

void ClipState::Stop() {
  _playing = false;
  _weight = _targetWeight = 0;
}

ClipMixer::Layer& ClipMixer::GetLayer(int layer) {
  if (layer < 0 || layer > 31) throw IndexError("There is no clip layer " + std::to_string(layer) + ".");
  if (_layers.size() <= size_t(layer)) _layers.resize(size_t(layer) + 1);
  return _layers[size_t(layer)];
}

std::shared_ptr<ClipState> ClipMixer::Play(std::shared_ptr<const Clip> clip, int layerIndex, float fade) {
  if (!clip) throw MissingObjectError("There is no clip to play.");
  Layer& layer = GetLayer(layerIndex);
  auto& states = layer.states;
  // One state per clip and layer, told apart by the clip's address. As it keeps its time, a
  // non-looping clip that was over ends again in the next Advance unless the caller sets the time.
  const auto known =
      std::find_if(states.begin(), states.end(), [&](const auto& s) { return s->_clip == clip; });
  std::shared_ptr<ClipState> state = known != states.end() ? *known : std::make_shared<ClipState>();
  if (known == states.end()) {
    state->_clip = std::move(clip);
    state->_layer = layerIndex;
    state->_eventTime = JustBefore(0);
    states.push_back(state);
  }
  // Machines come back to their states all the time.
  if (IsBound(*state))
    for (ClipState::StepBinding& step : state->_steps) step.applied = -1;
  else
    Bind(*state, known == states.end());

  // Over nothing there is nothing to fade from, except over lower layers.
  const bool shown = layer.weight > 0 &&
                     std::any_of(states.begin(), states.end(), [](const auto& s) { return s->_weight > 0; });
  // On layer 0 a first clip jumps to full weight, or it would blend in from the rest values.
  // Higher layers do fade in over what lies below.
  const bool atOnce = fade <= 0 || (!shown && layerIndex == 0);
  for (const auto& other : states) {
    other->_targetWeight = other == state ? 1 : 0;
    other->_fadeSpeed = fade > 0 ? 1 / fade : 0;
    if (atOnce) other->_weight = other->_targetWeight;
  }
  layer.target = 1;
  layer.fadeSpeed = fade > 0 ? 1 / fade : 0;
  if (atOnce) layer.weight = 1;
  state->_playing = true;
  return state;
}

void ClipMixer::StopLayer(int layer, float fade) {
  for (const auto& state : GetLayer(layer).states) {
    state->_targetWeight = 0;
    state->_fadeSpeed = fade > 0 ? 1 / fade : 0;
    if (fade <= 0) state->Stop();
  }
}

void ClipMixer::SetMask(int layerIndex, std::shared_ptr<const ClipMask> mask) {
  Layer& layer = GetLayer(layerIndex);
  layer.mask = std::move(mask);
  // The mask is only looked at while binding, so all states of the layer are bound again. Values
  // that nothing moves any more go back to rest in the next Write.
  for (const auto& state : layer.states) Bind(*state, false);
}

void ClipMixer::FadeLayer(int layerIndex, float weight, float seconds) {
  Layer& layer = GetLayer(layerIndex);
  layer.target = weight;
  // Unlike in Play, the speed fits the distance, so the fade takes the given time: from 1 to 0.25
  // in 0.5 seconds is 1.5 per second.
  layer.fadeSpeed = seconds > 0 ? std::abs(weight - layer.weight) / seconds : 0;
  if (seconds <= 0) layer.weight = weight;
}

// To all that it moves, and that all is still there.
bool ClipMixer::IsBound(const ClipState& state) const {
  const Clip& clip = *state._clip;
  // A state with masked or missing targets has fewer bindings than tracks, so it does not count as
  // bound and is searched anew at each Play, which finds objects added since.
  return state._bindings.size() == clip._tracks.size() && state._steps.size() == clip._steps.size() &&
         std::ranges::all_of(
             state._bindings,
             [this](const auto& binding) { return _channels[binding.channel].target.owner.IsAlive(); }) &&
         std::ranges::all_of(state._steps, [](const auto& step) { return bool(step.object); });
}

void ClipMixer::Bind(ClipState& state, bool warn) {
  const Clip& clip = *state._clip;
  const ClipMask* mask = GetLayer(state._layer).mask.get();
  const auto find = [&](const std::string& path) -> SceneObject* {
    if (mask && !mask->Holds(path)) return nullptr;
    SceneObject* object = path.empty() ? &_object : _object.FindChild(path);
    if (!object && warn)
      Log::Warning("Clip \"" + clip.name + "\" finds no \"" + path + "\" in " + _object.name + ".", &_object);
    return object;
  };
  state._bindings.clear();
  for (size_t i = 0; i < clip._tracks.size(); ++i) {
    SceneObject* object = find(clip._tracks[i].path);
    ClipTarget target = object ? clip._tracks[i].bind(*object) : ClipTarget();
    if (target.owner.IsAlive())
      state._bindings.push_back({i, FindChannel(std::move(target), clip._tracks[i].isRotation)});
    else if (object && warn)
      Log::Warning("Clip \"" + clip.name + "\" finds no component for a track on " + object->name + ".",
                   object);
  }
  state._steps.clear();
  for (size_t i = 0; i < clip._steps.size(); ++i)
    if (SceneObject* object = find(clip._steps[i].path)) state._steps.push_back({i, object});
}

size_t ClipMixer::FindChannel(ClipTarget target, bool isRotation) {
  for (size_t i = 0; i < _channels.size(); ++i) {
    const ClipTarget& known = _channels[i].target;
    if (known.owner == target.owner && known.place == target.place && known.part == target.part) return i;
  }
  _channels.push_back({.target = std::move(target), .isRotation = isRotation});
  return _channels.size() - 1;
}

void ClipMixer::Advance(float seconds) {
  for (Layer& layer : _layers) {
    layer.weight = MoveTowards(layer.weight, layer.target, layer.fadeSpeed * seconds);
    for (const auto& state : layer.states) AdvanceState(state, seconds);
    ShowLayer(layer);
  }
  Write();
  CallDueEvents();
}

void ClipMixer::AdvanceState(const std::shared_ptr<ClipState>& state, float seconds) {
  state->_weight = MoveTowards(state->_weight, state->_targetWeight, state->_fadeSpeed * seconds);
  if (state->_weight == 0 && state->_targetWeight == 0) state->_playing = false;
  if (!state->_playing) return;
  const Clip& clip = *state->_clip;
  state->_time += double(seconds) * std::max(state->speed, 0.0f);
  const bool ends = !clip.loops && state->_time >= clip.seconds;
  if (ends) state->_time = clip.seconds;
  // What fades out is not heard any more.
  if (state->_targetWeight > 0) CollectEvents(state);
  // Moved on even when nothing was collected, or a clip that is played again would call what it
  // passed while fading out.
  state->_eventTime = state->_time;
  if (!ends) return;
  state->_playing = false;
  if (state->_targetWeight > 0) _due.push_back({state, nullptr});
}

void ClipMixer::CollectEvents(const std::shared_ptr<ClipState>& state) {
  const Clip& clip = *state->_clip;
  if (clip._events.empty()) return;
  const bool loops = clip.loops && clip.seconds > 0;
  const double from = state->_eventTime, to = state->_time;
  // Begins with the run in which `from` lies. On a loop of 2 seconds with an event at 0.5, going
  // from 3.9 to 4.6 starts at 2: 2.5 is past, 4.5 is due, and 6 ends the search. The bound of 0
  // catches a time just before 0.
  double start = loops ? std::floor(std::max(from, 0.0) / clip.seconds) * clip.seconds : 0;
  do {
    for (const Clip::Event& event : clip._events)
      if (start + event.time > from && start + event.time <= to) _due.push_back({state, &event});
    start += clip.seconds;
  } while (loops && start <= to);
}

void ClipMixer::ShowLayer(const Layer& layer) {
  for (const auto& state : layer.states)
    if (state->_weight > 0) ShowState(*state);
  for (Channel& channel : _channels) {
    if (channel.layerWeight == 0) continue;
    // Clips that are only partly faded in let lower layers through: a lone clip at 0.3 in a layer
    // at 0.5 counts 0.15.
    const float weight = std::min(channel.layerWeight, 1.0f) * layer.weight;
    channel.result = Blend(channel.result, channel.layerResult, weight, channel.isRotation);
    channel.layerWeight = 0;
  }
}

void ClipMixer::ShowState(ClipState& state) {
  const Clip& clip = *state._clip;
  const float time = clip.loops && clip.seconds > 0 ? float(std::fmod(state._time, double(clip.seconds)))
                                                    : float(state._time);
  for (const ClipState::Binding& binding : state._bindings) {
    Channel& channel = _channels[binding.channel];
    if (!channel.target.owner.IsAlive()) continue;
    if (!channel.moved) {
      // Read only when the mixer did not move this value in the last frame; otherwise it would
      // take its own output for the rest value.
      if (!channel.wasMoved) channel.rest = channel.target.get();
      channel.result = channel.rest;
      channel.moved = true;
    }
    const Vector4 value = clip._tracks[binding.track].Sample(time);
    // A running average: for weights 0.2, 0.3 and 0.5 the second value is blended in by 0.6 and
    // the third by 0.5, which leaves shares of 0.2, 0.3 and 0.5.
    channel.layerWeight += state._weight;
    channel.layerResult =
        channel.layerWeight == state._weight
            ? value
            : Blend(channel.layerResult, value, state._weight / channel.layerWeight, channel.isRotation);
  }
  if (state._targetWeight == 0) return;
  for (ClipState::StepBinding& step : state._steps) {
    const Clip::StepTrack& track = clip._steps[step.track];
    // The last key at or before `time`, so the times must ascend: with keys at 0, 0.5 and 1, a
    // time of 0.7 gives 1, and a time before the first key gives -1.
    const int index =
        int(std::upper_bound(track.times.begin(), track.times.end(), time) - track.times.begin()) - 1;
    if (index < 0 || index == step.applied || !step.object) continue;
    step.applied = index;
    track.apply(*step.object, size_t(index));
  }
}

void ClipMixer::Write() {
  for (Channel& channel : _channels) {
    // A value that has just lost its last clip is put back to rest once; after that it is left
    // alone for others to set.
    if ((channel.moved || channel.wasMoved) && channel.target.owner.IsAlive())
      channel.target.set(channel.moved ? channel.result : channel.rest);
    channel.wasMoved = std::exchange(channel.moved, false);
  }
}

void ClipMixer::CallDueEvents() {
  // By index: a callback may make this mixer advance again.
  for (size_t i = 0; i < _due.size() && !_object.IsDying(); ++i) {
    // A copy, as the list may grow or be cleared during the call. It also keeps the state alive,
    // and with it the clip that holds the event.
    const DueEvent due = _due[i];
    if (due.state->_targetWeight == 0) continue;
    try {
      if (due.event) {
        due.event->call(_object);
      } else if (const auto onEnd = due.state->onEnd) {
        onEnd();
      }
    } catch (...) {
      Log::CurrentException(&_object);
    }
  }
  _due.clear();
}

void ClipMixer::Reset() {
  for (Layer& layer : _layers) {
    for (const auto& state : layer.states) {
      state->Stop();
      state->SetNormalizedTime(0);
    }
  }
  // With no channel marked as moved, this writes the rest values to what was moved last.
  Write();
}

}  // namespace Engine
