/*
 * Keeps the list of playing voices and turns it into orders for a VoiceRenderer, which mixes the
 * samples, either in the SDL callback or in Render. Advance moves the voices on in the Input
 * phase, and Publish sends their gains at the end of the frame, so a started or stopped voice is
 * heard only after the next Publish. A voice that has ended stays listed for a moment, so that it
 * can ring out.
 */
#include "Engine/Audio/Audio.h"

#include <SDL2/SDL.h>

#include "Engine/Audio/AudioSource.h"
#include "Engine/Audio/VoiceRenderer.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Transform.h"

namespace Engine {
namespace {

constexpr int Rate = 48000;
// Longer than any device lags behind.
constexpr float RingOutSeconds = 0.5f;
constexpr float FadeInSeconds = 0.3f;  // of loops
// Short sounds: the same one not sooner than this again, nor more often at a time.
constexpr float PauseSeconds = 0.12f;
constexpr int MostEqual = 3;
// As many at full volume are heard as they are; of more, each is softer.
constexpr float FullCrowd = 3;
// Background sounds: how long their place is kept, and how they step back.
constexpr double PlaceSeconds = 300;
constexpr float HushedLevel = 0.15f, HushSeconds = 0.2f, ReturnSeconds = 1;

struct Gains {
  float left = 1, right = 1;
};

// Quieter with the distance from the camera, and louder on its side.
Gains GainsAt(const Vector3& point, float nearDistance) {
  const Camera* camera = Camera::Main();
  // Without a camera, sounds play at full level on both sides.
  if (!camera) return {};
  const Transform& ear = camera->GetTransform();
  const Vector3 way = ear.InverseTransformDirection(point - ear.Position());
  const float distance = way.Length();
  // Full level up to `nearDistance`, then falling with the distance: 5 near and 10 away give 0.5.
  const float gain = distance > nearDistance ? nearDistance / distance : 1;
  // Near the ear there is no side.
  const float side = way.x / std::max(distance, std::max(nearDistance, 1e-3f)) / 2;
  // `side` lies between -0.5 and 0.5 and only lowers the far ear, by half at most. With 5 near and
  // a point 10 away along x, the gain is 0.5: left gets 0.25, right 0.5.
  return {gain * (1 - std::max(side, 0.0f)), gain * (1 + std::min(side, 0.0f))};
}

}  // namespace

struct Audio::Device {
  const bool ready = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
  SDL_AudioDeviceID id = 0;

  explicit Device(VoiceRenderer& renderer) {
    if (!ready) return;
    SDL_AudioSpec wanted{};
    wanted.freq = Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.userdata = &renderer;
    wanted.callback = [](void* user, Uint8* bytes, int size) {
      // The size is in bytes, and a stereo pair of floats takes 8: 4096 bytes are 512 pairs.
      static_cast<VoiceRenderer*>(user)->Mix(reinterpret_cast<float*>(bytes), size / int(2 * sizeof(float)));
    };
    // The 0 allows no change of format, so SDL converts for the device and the callback can count
    // on stereo floats.
    id = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    // SDL opens devices paused.
    if (id) SDL_PauseAudioDevice(id, 0);
  }
  // Waits for the callback.
  ~Device() {
    if (id) SDL_CloseAudioDevice(id);
    if (ready) SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }
};

Audio::Audio(App& app, Output output) : _renderer(std::make_unique<VoiceRenderer>(Rate)) {
  if (output == Output::Device) {
    _device = std::make_unique<Device>(*_renderer);
    // The id is 0 if either the subsystem or the device failed. The game then runs on silently,
    // and Render may be used.
    if (!_device->id) {
      Log::Info(std::string("There is no sound: ") + SDL_GetError());
      _device = nullptr;
    }
  }
  // Unscaled, so that sounds keep their pace when game time is slowed or stopped.
  app.frame.Add(FramePhase::Input, [this, &app] { Advance(app.clock.UnscaledDeltaTime()); });
  app.frame.Add(FramePhase::EndOfFrame, [this] { Publish(); });
}

// The callback reads from the renderer, so the device has to close before any other member goes.
Audio::~Audio() { _device = nullptr; }

Audio& Audio::Current() {
  App& app = App::Current();
  Audio* audio = app.FindSystem<Audio>();
  return audio ? *audio : app.AddSystem<Audio>(app);
}

void Audio::PlayAt(std::shared_ptr<const AudioClip> clip, const Vector3& point, float clipVolume,
                   std::shared_ptr<AudioGroup> group) {
  if (clip) Start({.clip = std::move(clip), .group = std::move(group), .volume = clipVolume, .point = point});
}

int Audio::PlayingCount() const {
  return int(
      std::count_if(_voices.begin(), _voices.end(), [](const Voice& voice) { return !voice.IsOver(); }));
}

uint32_t Audio::Start(Voice voice) {
  // A short sound started again at once joins the voice already playing and shares its id. The
  // louder start gives volume, place and group; pitch and start stay those of the first.
  if (Voice* twin = FindTwin(voice)) {
    ++twin->claims;
    const auto heard = [&](const Voice& each) {
      const Gains gains = each.point ? GainsAt(*each.point, nearDistance) : Gains();
      return GainOf(each) * std::max(gains.left, gains.right);
    };
    if (heard(voice) > heard(*twin)) {
      twin->volume = voice.volume;
      twin->point = voice.point;
      twin->group = std::move(voice.group);
    }
    return twin->id;
  }
  MakeRoomFor(voice);
  _played.insert(voice.clip);
  voice.id = ++_lastId;
  voice.position = voice.start;
  _voices.push_back(std::move(voice));
  return _lastId;
}

// What a source plays as its own clip is no short sound: it can be paused and moved.
static bool IsShort(const Audio::Voice& voice) { return !voice.source && !voice.loop; }

Audio::Voice* Audio::FindTwin(const Voice& voice) {
  if (!IsShort(voice)) return nullptr;
  const auto twin = std::ranges::find_if(_voices, [&](const Voice& each) {
    // Joining does not reset the age: of starts at 0, 0.05 and 0.15 s, the first two share a voice
    // and the third gets its own.
    return IsShort(each) && !each.IsOver() && each.clip == voice.clip && each.age < PauseSeconds;
  });
  return twin == _voices.end() ? nullptr : &*twin;
}

// The oldest short sound gives way; music and ambience do not.
void Audio::MakeRoomFor(const Voice& voice) {
  // New voices go to the end of the list, so the first match is the oldest. A fourth equal sound
  // pushes out the first of three.
  const auto isEqual = [&](const Voice& each) {
    return IsShort(each) && !each.IsOver() && each.clip == voice.clip;
  };
  if (IsShort(voice) && std::ranges::count_if(_voices, isEqual) >= MostEqual)
    _voices.erase(std::ranges::find_if(_voices, isEqual));
  // Keeps the list within what the renderer takes. If all voices loop, the oldest loop has to go.
  if (_voices.size() < size_t(VoiceRenderer::MaxVoices)) return;
  const auto oldest = std::ranges::find_if(_voices, [](const Voice& each) { return !each.loop; });
  _voices.erase(oldest == _voices.end() ? _voices.begin() : oldest);
}

double Audio::PlaceOf(const AudioClip& clip) const {
  for (const Voice& voice : _voices)
    if (voice.isBackground && !voice.IsOver() && voice.clip.get() == &clip) return voice.position;
  const auto place = _places.find(&clip);
  // A background clip goes on where it was left, if that was under 300 s ago, and otherwise starts
  // anew.
  return place != _places.end() && _time - place->second.leftAt < PlaceSeconds ? place->second.position : 0;
}

Audio::Voice* Audio::Find(uint32_t id) {
  const auto found =
      std::find_if(_voices.begin(), _voices.end(), [&](const Voice& voice) { return voice.id == id; });
  return found == _voices.end() || found->IsOver() ? nullptr : &*found;
}

void Audio::Stop(uint32_t id) {
  Voice* voice = Find(id);
  // Each start that joined this voice added a claim; it sounds on until the last is given back.
  // Ids of voices already over are ignored.
  if (!voice || --voice->claims > 0) return;
  if (voice->loop)
    End(*voice);
  else
    _voices.erase(_voices.begin() + (voice - _voices.data()));
}

void Audio::End(Voice& voice) {
  // The place is noted here, as an ended voice no longer moves. Without its source, FollowSources
  // leaves it alone while it fades.
  if (voice.isBackground) _places[voice.clip.get()] = {voice.position, _time};
  voice.source = nullptr;
  voice.overSince = 0;
}

void Audio::AdvanceBackground(float seconds) {
  _time += seconds;
  // Scaled by the whole span of 0.85, so that the full way down takes HushSeconds and the way back
  // ReturnSeconds. After 0.1 s of hush, the level goes from 1 to 0.575.
  const float way = seconds * (1 - HushedLevel);
  _backgroundLevel = _hushedFor > 0 ? std::max(_backgroundLevel - way / HushSeconds, HushedLevel)
                                    : std::min(_backgroundLevel + way / ReturnSeconds, 1.0f);
  _hushedFor = std::max(_hushedFor - seconds, 0.0f);
}

void Audio::Advance(float seconds) {
  AdvanceBackground(seconds);
  for (Voice& voice : _voices) {
    voice.age += seconds;
    if (voice.IsOver()) voice.overSince += seconds;
    // A paused voice keeps its position, but its age still grows.
    if (voice.IsOver() || voice.paused) continue;
    const auto length = double(voice.clip->Length());
    voice.position += double(seconds) * voice.clip->rate * std::max(voice.pitch, 0.0f);
    if (voice.position < length) continue;
    // The surplus is carried over, so a loop keeps time: position 1030 of 1000 becomes 30. An
    // empty clip ends instead, as fmod by 0 gives no number.
    if (voice.loop && length > 0)
      voice.position = std::fmod(voice.position, length);
    else
      voice.overSince = 0;
  }
  std::erase_if(_voices, [](const Voice& voice) { return voice.overSince > RingOutSeconds; });
}

void Audio::FollowSources() {
  const auto isLeft = [](const Voice& voice) { return voice.source && voice.source->clip != voice.clip; };
  // When a source has changed its clip, a single sound is cut off, while a loop fades out through
  // End below.
  std::erase_if(_voices, [&](const Voice& voice) { return isLeft(voice) && !voice.loop; });
  for (Voice& voice : _voices) {
    if (isLeft(voice)) End(voice);
    if (!voice.source) continue;
    voice.volume = voice.source->volume;
    voice.pitch = voice.source->pitch;
    voice.loop = voice.source->loop;
    voice.group = voice.source->group;
  }
}

float Audio::GainOf(const Voice& voice) const {
  // The voice's own group comes first, then the common one; with neither, the level is 1.
  const auto& group = voice.group ? voice.group : commonGroup;
  float gain = voice.volume * volume * (group ? group->Gain() : 1);
  if (voice.isBackground) gain *= _backgroundLevel;
  if (!voice.loop) return gain;
  // Loops fade in and out, so they do not start or stop abruptly. One that ended 0.25 s ago is at
  // half level.
  const float fadeOut = voice.IsOver() ? std::max(1 - voice.overSince / RingOutSeconds, 0.0f) : 1;
  return gain * fadeOut * std::min(voice.age / FadeInSeconds, 1.0f);
}

// For short sounds, so that a busy scene is no louder than a lively one.
float Audio::CrowdLevel() const {
  float power = 0;
  for (const Voice& voice : _voices)
    if (IsShort(voice) && !voice.IsOver()) power += GainOf(voice) * GainOf(voice);
  // Sums squares, as unrelated sounds add up by power. Twelve voices at gain 1 give sqrt(3 / 12) =
  // 0.5 each, which brings the sum back to 3. Distance is not counted.
  return power > FullCrowd ? std::sqrt(FullCrowd / power) : 1;
}

void Audio::Publish() {
  // Has to come first, as the gains below use what the sources say now.
  FollowSources();
  VoiceRenderer::Orders& orders = _renderer->Next();
  size_t count = 0;
  const float crowdLevel = CrowdLevel();
  for (const Voice& voice : _voices) {
    const Gains gains = voice.point ? GainsAt(*voice.point, nearDistance) : Gains();
    const float gain = GainOf(voice) * (IsShort(voice) ? crowdLevel : 1);
    // The order holds where the voice began, not where it is; `position` serves only the
    // bookkeeping here.
    orders[count++] = {voice.id,          voice.clip.get(),   voice.start, std::max(voice.pitch, 0.0f),
                       gain * gains.left, gain * gains.right, voice.loop,  voice.paused};
  }
  // An id of 0 ends the list; a full one needs no end mark.
  if (count < orders.size()) orders[count].id = 0;
  _renderer->Publish();
}

std::vector<float> Audio::Render(float seconds) {
  // With a device open, its callback and this call would both draw samples from the same renderer.
  if (_device) throw Error("The sound device reads the samples itself.");
  Publish();
  const int count = RoundToInt(seconds * Rate);
  // Two floats for each moment: 0.5 s are 24000 pairs, so 48000 values. Time does not advance
  // here; that is left to the frame.
  std::vector<float> samples(size_t(count) * 2);
  _renderer->Mix(samples.data(), count);
  return samples;
}

}  // namespace Engine
