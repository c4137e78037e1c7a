#pragma once

#include "Engine/Audio/AudioClip.h"

namespace Engine {

enum class Wave : uint8_t { Sine, Triangle, Square, Saw, Noise };

// One tone of a sound that is made by numbers.
struct Note {
  Wave wave = Wave::Sine;
  float frequency = 440;
  // Glides there until its end; 0: stays.
  float endFrequency = 0;
  float start = 0;
  float seconds = 0.2f;
  float volume = 0.5f;
  // Grows loud, then dies away until its end. With sustain 1 it stays loud up to
  // a short release.
  float attack = 0.005f;
  float sustain = 0;
};

// Makes sounds out of notes, the same on every machine.
class SoundMaker {
 public:
  SoundMaker& Add(const Note& note);
  // Takes away what is higher.
  SoundMaker& LowPass(float frequency);
  // Comes again so much later, ever quieter.
  SoundMaker& Echo(float seconds, float strength);
  // Fades the last seconds into the first ones, for sounds that loop.
  SoundMaker& CloseLoop(float seconds);

  // Quieter as a whole if it would be too loud.
  std::shared_ptr<AudioClip> Make(std::string name) const;

 private:
  std::vector<float> _samples;
};

}  // namespace Engine
