#pragma once

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"

namespace Engine {

// Sounds whose volume is set together.
struct AudioGroup {
  float decibels = 0;
  // 0 at -80 dB and below.
  float Gain() const;
};

// The groups of one part of the program, by the names under which their volumes
// are set.
class AudioMixer : public Asset {
 public:
  // Made when it is first asked for.
  std::shared_ptr<AudioGroup> Group(const std::string& volumeName);
  // Throws MissingKeyError for a name that no group has.
  void SetVolume(const std::string& volumeName, float decibels) {
    _groups.At(volumeName)->decibels = decibels;
  }

 private:
  OrderedMap<std::string, std::shared_ptr<AudioGroup>> _groups;
};

}  // namespace Engine
