#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// For the boot scene: covers the app, wherever the player is, while it cannot be used or has
// to be replaced.
void AddAppNotices(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
