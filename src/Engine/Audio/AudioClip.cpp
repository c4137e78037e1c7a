/*
 * Builds a clip from finished samples and refuses rates and channel counts with which Length or
 * Seconds would divide by zero.
 */
#include "Engine/Audio/AudioClip.h"

#include "Engine/Core/Errors.h"

namespace Engine {
AudioClip::AudioClip(std::string clipName, std::vector<float> clipSamples, int clipRate, int clipChannels)
    : samples(std::move(clipSamples)), rate(clipRate), channels(clipChannels) {
  if (rate < 1 || channels < 1 || channels > 2)
    throw ArgumentError("A sound has one or two channels and a rate.");
  name = std::move(clipName);
}

}  // namespace Engine
