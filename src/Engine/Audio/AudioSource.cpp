/*
 * Drives one main voice and a list of short ones in the current Audio, and holds only their ids.
 * Each use looks the id up again, so a voice that is over simply counts as nothing playing. Play
 * and SetPosition both go through Start, which stops the old voice before it asks for a new one.
 */
#include "Engine/Audio/AudioSource.h"

namespace Engine {

Audio::Voice* AudioSource::FindVoice() const {
  Audio::Voice* voice = _voice ? Audio::Current().Find(_voice) : nullptr;
  // Once `clip` has been swapped, the old voice no longer counts, though its id is kept until
  // Stop.
  return voice && voice->clip == clip ? voice : nullptr;
}

void AudioSource::Start(double position) {
  Stop();
  if (!clip || !IsLive()) return;
  _voice = Audio::Current().Start({.clip = clip,
                                   .group = group,
                                   .start = position,
                                   .pitch = pitch,
                                   .volume = volume,
                                   .loop = loop,
                                   .isBackground = isBackground,
                                   .source = this});
}

void AudioSource::Play() { Start(clip && isBackground ? Audio::Current().PlaceOf(*clip) : 0); }

void AudioSource::Stop() {
  if (_voice) Audio::Current().Stop(std::exchange(_voice, 0));
}

void AudioSource::Pause() {
  if (Audio::Voice* voice = FindVoice()) voice->paused = true;
}

void AudioSource::Unpause() {
  if (Audio::Voice* voice = FindVoice()) voice->paused = false;
}

bool AudioSource::IsPlaying() const {
  const Audio::Voice* voice = FindVoice();
  return voice && !voice->paused;
}

int64_t AudioSource::Position() const {
  const Audio::Voice* voice = FindVoice();
  return voice ? int64_t(voice->position) : 0;
}

void AudioSource::SetPosition(int64_t moment) {
  const Audio::Voice* voice = FindVoice();
  if (!voice) return;
  // Read before Start, which ends this voice and begins an unpaused one.
  const bool paused = voice->paused;
  Start(double(Clamp(moment, 0, int64_t(clip->Length()))));
  if (paused) Pause();
}

void AudioSource::PlayOneShot(std::shared_ptr<const AudioClip> sound, float volumeScale) {
  if (!sound || !IsLive()) return;
  Audio& audio = Audio::Current();
  // Ids of sounds that are over are dropped here, or the list would grow with every shot.
  std::erase_if(_oneShots, [&](uint32_t id) { return !audio.Find(id); });
  _oneShots.push_back(audio.Start(
      {.clip = std::move(sound), .group = group, .pitch = pitch, .volume = volume * volumeScale}));
}

void AudioSource::OnEnabled() {
  if (playsOnStart) Play();
}

void AudioSource::OnDisabled() {
  Stop();
  for (uint32_t id : std::exchange(_oneShots, {})) Audio::Current().Stop(id);
}

}  // namespace Engine
