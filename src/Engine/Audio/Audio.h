#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioMixer.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"

namespace Engine {

class App;
class AudioSource;
class VoiceRenderer;

// Everything that sounds. An app system, silent unless it was added with a
// device. What plays and how far it is goes by the frame clock alone, so a run
// without a device behaves like one with it.
class Audio {
 public:
  enum class Output : uint8_t { None, Device };

  // Stays silent, and says so in the log, if there is no device.
  explicit Audio(App& app, Output output = Output::None);
  ~Audio();
  // A silent one is added where there is none.
  static Audio& Current();

  // Once, from a place in the world; it ends by itself. No clip: nothing.
  void PlayAt(std::shared_ptr<const AudioClip> clip, const Vector3& point, float volume = 1,
              std::shared_ptr<AudioGroup> group = nullptr);

  float volume = 1;
  // Of all that name none.
  std::shared_ptr<AudioGroup> commonGroup;
  // Up to here from the main camera, sounds at a point keep their volume.
  float nearDistance = 10;

  // Music and ambience step back for so many seconds, for a sound that needs room.
  void HushBackground(float seconds) { _hushedFor = std::max(_hushedFor, seconds); }
  // Where a background sound goes on: where it was left a short while ago, else 0.
  double PlaceOf(const AudioClip& clip) const;

  // How many sounds play now, paused ones included.
  int PlayingCount() const;
  // The next seconds as they would be heard, left and right by turns, 48,000 a
  // second. Only without a device.
  std::vector<float> Render(float seconds);

  // One sound that plays; sources keep theirs.
  struct Voice {
    uint32_t id = 0;
    std::shared_ptr<const AudioClip> clip;
    std::shared_ptr<AudioGroup> group;
    double start = 0;
    double position = 0;  // in moments of the clip
    float pitch = 1;
    float volume = 1;
    bool loop = false;
    bool paused = false;
    bool isBackground = false;
    std::optional<Vector3> point;
    // Whose settings it follows while it plays.
    Ref<AudioSource> source;
    float age = 0;  // in seconds
    // How many started it: equal short sounds at the same time are one.
    int claims = 1;
    // For a short time after its end: the device may still be playing it, and a loop
    // fades.
    float overSince = -1;
    bool IsOver() const { return overSince >= 0; }
  };
  // Gives it its id. A short sound waits for itself: if the same one has only just
  // begun, that one is as loud as the louder of both.
  uint32_t Start(Voice voice);
  // Null once it is over.
  Voice* Find(uint32_t id);
  // Loops fade. A short sound ends when all who started it have stopped it.
  void Stop(uint32_t id);

 private:
  Voice* FindTwin(const Voice& voice);
  void MakeRoomFor(const Voice& voice);
  void End(Voice& voice);
  void Advance(float seconds);
  void AdvanceBackground(float seconds);
  float GainOf(const Voice& voice) const;
  float CrowdLevel() const;
  void FollowSources();
  void Publish();

  struct Device;
  std::unique_ptr<VoiceRenderer> _renderer;
  std::unique_ptr<Device> _device;
  std::vector<Voice> _voices;
  uint32_t _lastId = 0;
  double _time = 0;
  float _hushedFor = 0;
  float _backgroundLevel = 1;
  struct Place {
    double position, leftAt;
  };
  std::unordered_map<const AudioClip*, Place> _places;  // of background sounds
  // The audio thread may read any of them until it ends.
  std::unordered_set<std::shared_ptr<const AudioClip>> _played;
};

}  // namespace Engine
