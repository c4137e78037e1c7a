/*
 * Builds a sound in one mono buffer at 44,100 samples a second. Add mixes notes in, while LowPass,
 * Echo and CloseLoop change what the buffer holds at that moment, so the order of calls matters:
 * notes added later are not touched by them. Make copies the buffer into a clip and leaves it as
 * it was.
 */
#include "Engine/Audio/SoundMaker.h"

#include "Engine/Math/Functions.h"
#include "Engine/Math/Random.h"

namespace Engine {
namespace {

constexpr int Rate = 44100;

size_t CountOf(float seconds) { return size_t(std::max(0, RoundToInt(seconds * Rate))); }

// `phase` runs from 0 to 1 in each swing.
float Swing(Wave wave, float phase, Random& random) {
  switch (wave) {
    case Wave::Sine:
      return std::sin(phase * 2 * Pi);
    case Wave::Triangle:
      return 1 - 4 * std::abs(phase - 0.5f);
    case Wave::Square:
      return phase < 0.5f ? 1 : -1;
    case Wave::Saw:
      return 2 * phase - 1;
    default:
      return random.Range(-1.0f, 1.0f);
  }
}

float Loudness(const Note& note, float time) {
  constexpr float release = 0.01f;
  // Ramps to 0 over the last 0.01 seconds whatever the sustain: a note of 0.2 seconds is at half
  // by 0.195.
  const float end = Clamp01((note.seconds - time) / release);
  if (time < note.attack) return time / note.attack * end;
  const float fallen = Clamp01((time - note.attack) / std::max(note.seconds - note.attack, 1e-4f));
  // Falls along a square: halfway through the decay, with sustain 0, a quarter is left.
  return Lerp((1 - fallen) * (1 - fallen), 1, note.sustain) * end;
}

}  // namespace

SoundMaker& SoundMaker::Add(const Note& note) {
  const size_t first = CountOf(note.start), count = CountOf(note.seconds);
  _samples.resize(std::max(_samples.size(), first + count));
  // Seeded by where the note ends, so the same note gives the same noise each time.
  Random random(first + count);
  const float endFrequency = note.endFrequency > 0 ? note.endFrequency : note.frequency;
  double phase = 0;
  for (size_t i = 0; i < count; ++i) {
    const float time = float(i) / Rate;
    _samples[first + i] += Swing(note.wave, float(phase), random) * Loudness(note, time) * note.volume;
    // The phase is summed step by step, so a glide bends the pitch without a jump in the wave.
    phase += Lerp(note.frequency, endFrequency, float(i) / float(count)) / Rate;
    phase -= std::floor(phase);
  }
  return *this;
}

SoundMaker& SoundMaker::LowPass(float frequency) {
  const float part = 1 - std::exp(-2 * Pi * frequency / Rate);
  float level = 0;
  for (float& sample : _samples) sample = level += (sample - level) * part;
  return *this;
}

SoundMaker& SoundMaker::Echo(float seconds, float strength) {
  const size_t delay = std::max<size_t>(CountOf(seconds), 1);
  // Below 1, so that each echo is quieter than the last. At 0.5 there are 7 repeats, as 0.5 to the
  // 7th is the first below 0.01.
  strength = Clamp(strength, 0, 0.9f);
  // Until it is too quiet to hear.
  const int repeats = strength > 0 ? CeilToInt(std::log(0.01f) / std::log(strength)) : 0;
  _samples.resize(_samples.size() + delay * size_t(repeats));
  // Runs forward over samples that already hold echoes, so one pass makes all repeats.
  for (size_t i = delay; i < _samples.size(); ++i) _samples[i] += _samples[i - delay] * strength;
  return *this;
}

SoundMaker& SoundMaker::CloseLoop(float seconds) {
  // At most half, so the faded start and the cut end do not overlap. The new first sample is the
  // one that used to follow the new last one, which closes the loop without a jump.
  const size_t count = std::min(CountOf(seconds), _samples.size() / 2);
  const size_t kept = _samples.size() - count;
  for (size_t i = 0; i < count; ++i)
    _samples[i] = Lerp(_samples[kept + i], _samples[i], float(i) / float(count));
  _samples.resize(kept);
  return *this;
}

std::shared_ptr<AudioClip> SoundMaker::Make(std::string name) const {
  // Starts at 1, so quiet sounds are not made louder.
  float peak = 1;
  for (float sample : _samples) peak = std::max(peak, std::abs(sample));
  std::vector<float> samples = _samples;
  for (float& sample : samples) sample /= peak;
  return std::make_shared<AudioClip>(std::move(name), std::move(samples), Rate);
}

}  // namespace Engine
