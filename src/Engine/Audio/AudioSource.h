#pragma once

#include "Engine/Audio/Audio.h"
#include "Engine/Scene/Component.h"

namespace Engine {

// Plays one clip at a time, and any number of short sounds over it. It falls
// silent when it is switched off.
class AudioSource : public Component {
 public:
  // Another clip ends the one that plays; `Play` starts it.
  std::shared_ptr<const AudioClip> clip;
  float volume = 1;
  float pitch = 1;
  bool loop = false;
  // Music and ambience: they go on where they were left a short while ago, by whatever
  // source, and step back for a sound that needs room.
  bool isBackground = false;
  // Whenever it is switched on.
  bool playsOnStart = false;
  std::shared_ptr<AudioGroup> group;

  // From the beginning, if it is not in the background. Without a clip it only stops the old one.
  void Play();
  void Stop();
  void Pause();
  // Only after a pause.
  void Unpause();
  // Neither paused nor at its end. Short sounds do not count.
  bool IsPlaying() const;

  // In moments of the clip; 0 while nothing plays.
  int64_t Position() const;
  void SetPosition(int64_t moment);

  // With the present volume and pitch. No clip: nothing.
  void PlayOneShot(std::shared_ptr<const AudioClip> sound, float volumeScale = 1);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  // Null while nothing plays.
  Audio::Voice* FindVoice() const;
  void Start(double position);

  uint32_t _voice = 0;
  std::vector<uint32_t> _oneShots;
};

}  // namespace Engine
