#pragma once

#include <memory>
#include <string>

namespace Engine {
class AudioGroup;
}

// What the settings turn down: the world's sounds, and those of machines' games.
namespace Kelbo::CatchMixers {

std::shared_ptr<Engine::AudioGroup> Music();
std::shared_ptr<Engine::AudioGroup> Sounds();
// "Volume_Music", "Volume_Ambience" or "Volume_FX".
std::shared_ptr<Engine::AudioGroup> MiniGame(const std::string& volumeName);

}  // namespace Kelbo::CatchMixers
