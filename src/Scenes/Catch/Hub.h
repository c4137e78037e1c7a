#pragma once

#include "Engine/Math/Color.h"

namespace Engine {
class App;
class Scene;
}  // namespace Engine

namespace Kelbo {
class LoadingUI;
}

namespace Kelbo::Scenes {

// The warm, dark ground of the catching game's screens.
inline constexpr Engine::Color CatchNight{0.21f, 0.12f, 0.18f};
inline constexpr Engine::Color CatchGold{0.95f, 0.69f, 0.18f};

// What the data of the screens refers to. Before the data is loaded.
void DeclareCatchScreens(Engine::App& app);
// The look, and the player's copy in the cloud. After it.
void PrepareCatchScreens(Engine::App& app);

// Popups and dialogues, which stay through all scenes.
void AddCatchLayers(Engine::Scene& scene);

// What shows over the catch world: the balances, the way to each screen, and the
// screens, each in its state.
// Gives the overlay for what takes time.
LoadingUI& AddCatchHub(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
