#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Engine {

// A sound. It does not change once it has been played.
class AudioClip : public Asset {
 public:
  AudioClip() = default;
  AudioClip(std::string clipName, std::vector<float> clipSamples, int clipRate = 44100, int clipChannels = 1);

  // -1 to 1; the channels of a moment stand together.
  std::vector<float> samples;
  int rate = 44100;  // moments in a second
  int channels = 1;  // 1 or 2

  size_t Length() const { return samples.size() / size_t(channels); }  // in moments
  float Seconds() const { return float(Length()) / float(rate); }
};

}  // namespace Engine
