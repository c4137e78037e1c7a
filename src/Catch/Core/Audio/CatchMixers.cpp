/*
 * Hands out the mixer group that goes with a volume name, from one mixer for the world and another
 * for the mini games.
 */
#include "Catch/Core/Audio/CatchMixers.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioMixer.h"
#include "Engine/Core/App.h"

namespace Kelbo {

static std::shared_ptr<Engine::AudioGroup> Group(const char* mixer, const std::string& volumeName) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  // Declares the mixer if it is not there yet, so it does not matter which caller asks first.
  const auto known = assets.Find<Engine::AudioMixer>(mixer);
  return (known ? known : assets.Declare<Engine::AudioMixer>(mixer))->Group(volumeName);
}

std::shared_ptr<Engine::AudioGroup> CatchMixers::Music() { return Group("Catch", "Volume_BGMusic"); }
std::shared_ptr<Engine::AudioGroup> CatchMixers::Sounds() { return Group("Catch", "Volume_SFX"); }
std::shared_ptr<Engine::AudioGroup> CatchMixers::MiniGame(const std::string& volumeName) {
  return Group("Mini game", volumeName);
}

}  // namespace Kelbo
