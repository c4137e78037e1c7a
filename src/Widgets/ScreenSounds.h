#pragma once

#include <string_view>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class AudioSource;
class Scene;
}  // namespace Engine

namespace Kelbo {

// What is heard of a scene's screens: a soft click for each button, and maybe music.
class ScreenSounds final : public Engine::Component {
 public:
  static ScreenSounds& AddTo(Engine::Scene& scene, std::string_view music = "");

  // Once, from no place; it outlasts the scene.
  static void Play(std::string_view clip);

  void OnCreated() override;

 private:
  Engine::Ref<Engine::AudioSource> _source;
};

}  // namespace Kelbo
