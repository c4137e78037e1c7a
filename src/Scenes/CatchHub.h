#pragma once

#include "Engine/Math/Color.h"

namespace Engine {
class Scene;
}

namespace Kelbo {
class LoadingUI;
}

namespace Kelbo::Scenes {

// The warm, dark ground of the catching game's screens.
inline constexpr Engine::Color CatchNight{0.21f, 0.12f, 0.18f};

// What shows over the catch world: the balances, the way to each screen, and the
// screens, each in its state.
// Gives the overlay for what takes time.
LoadingUI& AddCatchHub(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
