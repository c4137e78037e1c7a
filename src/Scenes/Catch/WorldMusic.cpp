#include "Catch/Core/Audio/CatchMixers.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Scenes/Catch/View.h"

namespace Kelbo::Scenes {
Engine::AudioSource& AddWorldMusic(Engine::Scene& scene, const char* clip) {
  auto& music = scene.Create("Music").AddComponent<Engine::AudioSource>();
  music.loop = music.isBackground = true;
  music.group = CatchMixers::Music();
  music.volume = 0.5f;
  if (clip) music.clip = Engine::App::Current().assets.Get<Engine::AudioClip>(clip);
  music.playsOnStart = clip != nullptr;
  return music;
}

}  // namespace Kelbo::Scenes
