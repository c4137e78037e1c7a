#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo {
class GamePlayUI;
struct PlayObjects;
}  // namespace Kelbo

namespace Kelbo::Scenes {

// What surrounds a played game, joined with the objects that play it: the pause
// button, the panels of its pause and its end, messages, and the way home.
GamePlayUI& AddPlayPanels(Engine::Scene& scene, const PlayObjects& play);

}  // namespace Kelbo::Scenes
