#pragma once

#include <memory>
#include <vector>

namespace Engine {
class AudioClip;
struct Note;
}  // namespace Engine

// All sounds are made when the program starts, which takes a moment.
namespace Kelbo {

// Stored games hold the clips' names: they may not change.
using ToySounds = std::vector<std::shared_ptr<Engine::AudioClip>>;

ToySounds MakeToySounds();
// These loop without a seam.
ToySounds MakeToyMusic();
ToySounds MakeToyAmbience();

// Long sounds are made twice as high and fast, and then played at half the rate,
// which is enough for soft voices and takes half the time.
Engine::Note AtHalfRate(Engine::Note note);

// How loud its loudest moment is to the ear through a phone's speaker, in LUFS of one
// channel.
float LoudnessOf(const Engine::AudioClip& clip);
// Makes it that loud, but never so that it clips.
void SetLoudness(Engine::AudioClip& clip, float loudness);

}  // namespace Kelbo
