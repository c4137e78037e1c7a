#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// How the player sees and moves in the catch world: the camera that follows, the
// stick, and what happens to the world by itself in some states: a level-up, a new
// look of the ship, the player's end.
void AddCatchView(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
