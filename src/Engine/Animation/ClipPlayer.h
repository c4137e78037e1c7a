/*
 * Drives one ClipMixer from the object's animation call and makes that mixer at its first use.
 */
#pragma once

#include <optional>

#include "Engine/Animation/Animated.h"
#include "Engine/Animation/ClipMixer.h"

namespace Engine {

// Plays clips on its object, on demand.
class ClipPlayer : public Animated {
 public:
  float speed = 1;

  // See `ClipMixer`.
  std::shared_ptr<ClipState> Play(std::shared_ptr<const Clip> clip, int layer = 0,
                                  float fade = ClipMixer::DefaultFade) {
    return Mixer().Play(std::move(clip), layer, fade);
  }
  ClipMixer& Mixer() { return _mixer ? *_mixer : _mixer.emplace(Object()); }

  // The speed scales fades too: at 0.5 a fade of 0.25 seconds takes 0.5.
  void OnAnimate(float seconds) override { Mixer().Advance(seconds * speed); }

 private:
  std::optional<ClipMixer> _mixer;
};

}  // namespace Engine
