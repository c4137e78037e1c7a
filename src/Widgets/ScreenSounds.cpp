/*
 * Gives a scene's buttons a click and plays its music, both through audio sources on one scene
 * object. AddTo builds that object, and OnCreated hooks the click to the app's button taps.
 */
#include "Widgets/ScreenSounds.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/ButtonTaps.h"
#include "Engine/Scene/Scene.h"

namespace Kelbo {

ScreenSounds& ScreenSounds::AddTo(Engine::Scene& scene, std::string_view music) {
  constexpr float musicVolume = 0.35f;  // one reads and talks beside it
  Engine::SceneObject& object = scene.Create("Sounds");
  auto& sounds = object.AddComponent<ScreenSounds>();
  sounds._source = &object.AddComponent<Engine::AudioSource>();
  if (music.empty()) return sounds;
  auto& player = object.AddComponent<Engine::AudioSource>();
  player.clip = Engine::App::Current().assets.Find<Engine::AudioClip>(music);
  player.volume = musicVolume;
  player.loop = player.playsOnStart = player.isBackground = true;
  return sounds;
}

void ScreenSounds::Play(std::string_view clip) {
  // A clip that isn't found stays silent.
  if (auto sound = Engine::App::Current().assets.Find<Engine::AudioClip>(clip))
    Engine::Audio::Current().Start({.clip = std::move(sound)});
}

void ScreenSounds::OnCreated() {
  Engine::App& app = Engine::App::Current();
  auto* taps = app.FindSystem<Engine::ButtonTaps>();
  if (!taps) taps = &app.AddSystem<Engine::ButtonTaps>();
  // The clip is looked up once, but the source at each tap, since AddTo sets it only after the
  // component has been added.
  taps->onTap.Add(*this, [this, click = app.assets.Find<Engine::AudioClip>("Click")] {
    if (_source) _source->PlayOneShot(click);
  });
}

}  // namespace Kelbo
