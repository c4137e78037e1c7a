/*
 * Passes lists of sounds from the main thread to the audio thread through three buffers and mixes
 * what they ask for. Publish swaps the filled buffer for the waiting one, and TakeOrders swaps the
 * one it has read for the waiting one, so each thread has a buffer to itself. Mix takes a new list
 * if there is one, adds up the voices and limits the sum.
 */
#include "Engine/Audio/VoiceRenderer.h"

#include "Engine/Audio/AudioClip.h"
#include "Engine/Math/Functions.h"

namespace Engine {
namespace {

// Shares one atomic with the buffer index, 0 to 2, so that both change in a single step.
constexpr int NewFlag = 4;

// Leaves quiet sounds as they are and bends loud ones below 1.
float Limit(float sample) {
  // Up to here nothing changes; above, a sample of 1 becomes about 0.95.
  constexpr float knee = 0.8f;
  const float size = std::abs(sample);
  return size <= knee ? sample
                      : std::copysign(knee + (1 - knee) * std::tanh((size - knee) / (1 - knee)), sample);
}

}  // namespace

void VoiceRenderer::Publish() { _writing = _waiting.exchange(_writing | NewFlag) & ~NewFlag; }

void VoiceRenderer::TakeOrders() {
  if (!(_waiting.load() & NewFlag)) return;
  _reading = _waiting.exchange(_reading) & ~NewFlag;
  for (Voice& voice : _voices) {
    if (!voice.order.id) continue;
    // Without an order it fades out.
    voice.order.left = voice.order.right = 0;
    // Each voice counts as ended until the new list names it again below.
    voice.ended = true;
  }
  for (const VoiceOrder& order : _buffers[size_t(_reading)]) {
    // The first empty order ends the list, so orders must stand without gaps.
    if (!order.id) break;
    auto voice =
        std::find_if(_voices.begin(), _voices.end(), [&](const Voice& v) { return v.order.id == order.id; });
    if (voice == _voices.end()) {
      voice = std::find_if(_voices.begin(), _voices.end(), [](const Voice& v) { return !v.order.id; });
      if (voice == _voices.end()) continue;
      *voice = Voice();
      voice->position = order.start;
    }
    voice->order = order;
    voice->ended = false;
  }
}

void VoiceRenderer::Mix(float* samples, int count) {
  TakeOrders();
  std::fill(samples, samples + count * 2, 0.0f);
  for (Voice& voice : _voices) {
    if (!voice.order.id) continue;
    MixVoice(voice, samples, count);
    // The block just mixed faded it to 0, so its place can be given away.
    if (voice.ended) voice.order.id = 0;
  }
  for (int i = 0; i < count * 2; ++i) samples[i] = Limit(samples[i]);
}

void VoiceRenderer::MixVoice(Voice& voice, float* samples, int count) const {
  const VoiceOrder& order = voice.order;
  const AudioClip& clip = *order.clip;
  const auto length = double(clip.Length());
  const float left = order.paused ? 0 : order.left, right = order.paused ? 0 : order.right;
  if (std::exchange(voice.fresh, false)) voice.left = left, voice.right = right;
  const bool silent = left == 0 && right == 0 && voice.left == 0 && voice.right == 0;
  // A pause first fades over one block; after that the position stands still.
  if (order.paused && silent) return;
  // Moments of the clip for each output sample: 44,100 played at 48,000 with pitch 1 gives
  // 0.91875.
  const double step = clip.rate * double(order.pitch) / _rate;
  const auto last = int64_t(clip.Length()) - 1;
  for (int i = 0; i < count; ++i, voice.position += step) {
    if (voice.position >= length) {
      if (!order.loop || length == 0) break;
      voice.position = std::fmod(voice.position, length);
    }
    const auto at = int64_t(voice.position);
    // The last moment blends into the first in a loop, otherwise into itself, so nothing is read
    // past the end.
    const int64_t next = at < last ? at + 1 : order.loop ? 0 : last;
    const auto part = float(voice.position - double(at));
    const auto read = [&](int channel) {
      const float* data = clip.samples.data() + channel;
      return LerpUnclamped(data[at * clip.channels], data[next * clip.channels], part);
    };
    const float way = float(i + 1) / float(count);
    samples[i * 2] += read(0) * LerpUnclamped(voice.left, left, way);
    samples[i * 2 + 1] += read(clip.channels - 1) * LerpUnclamped(voice.right, right, way);
  }
  voice.left = left;
  voice.right = right;
}

}  // namespace Engine
