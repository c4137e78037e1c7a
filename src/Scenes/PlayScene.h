#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Plays the current game.
void BuildPlay(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
