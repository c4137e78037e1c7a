#pragma once

#include <array>
#include <atomic>
#include <cstdint>

namespace Engine {

class AudioClip;

// What one sound is to do, as the main thread wants it.
struct VoiceOrder {
  uint32_t id = 0;  // grows with each new sound; 0: none
  const AudioClip* clip = nullptr;
  double start = 0;  // the moment of the clip from which it is heard first
  float pitch = 1;
  float left = 1, right = 1;
  bool loop = false;
  bool paused = false;
};

// Mixes sounds into samples. The main thread hands over the whole list of sounds
// and never waits for the audio thread, nor the other way round: a list that was
// not read in time is simply replaced by the next.
class VoiceRenderer {
 public:
  static constexpr int MaxVoices = 64;
  using Orders = std::array<VoiceOrder, MaxVoices>;  // by id

  explicit VoiceRenderer(int rate) : _rate(rate) {}

  // Main thread: fill it, then publish it. It holds old content.
  Orders& Next() { return _buffers[_writing]; }
  void Publish();

  // Audio thread: left and right by turns.
  void Mix(float* samples, int count);

 private:
  struct Voice {
    VoiceOrder order;
    double position = 0;
    float left = 0, right = 0;  // as heard last, so that changes do not click
    bool fresh = true;
    bool ended = false;
  };

  void TakeOrders();
  void MixVoice(Voice& voice, float* samples, int count) const;

  const double _rate;
  std::array<Orders, 3> _buffers;
  int _writing = 0;
  std::atomic<int> _waiting = 1;  // the buffer between both threads, and whether it is new
  int _reading = 2;
  // Twice as many: those that were taken away fade out.
  std::array<Voice, MaxVoices * 2> _voices;
};

}  // namespace Engine
