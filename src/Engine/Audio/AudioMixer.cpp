/*
 * Turns decibels into a factor, so that -20 gives 0.1, and hands out one shared group for each
 * name.
 */
#include "Engine/Audio/AudioMixer.h"

#include <cmath>

namespace Engine {

float AudioGroup::Gain() const { return decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20); }

std::shared_ptr<AudioGroup> AudioMixer::Group(const std::string& volumeName) {
  auto& group = _groups[volumeName];
  if (!group) group = std::make_shared<AudioGroup>();
  return group;
}

}  // namespace Engine
