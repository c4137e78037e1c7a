#pragma once

#include "Catch/Core/Ids.h"
#include "Engine/Math/Color.h"

namespace Engine {
class AudioSource;
class Scene;
class Ui;
}  // namespace Engine

namespace Kelbo::Scenes {

inline constexpr Engine::Color CatchSea{0.33f, 0.66f, 0.8f};

// How the player sees and moves in the catch world: the camera that follows, the
// stick, and what happens to the world by itself in some states: a level-up, a new
// look of the ship, the player's end.
void AddCatchView(Engine::Scene& scene);

// The first two alone, for other places where the player walks.
void AddWorldCamera(Engine::Scene& scene, const Engine::Color& background);
void AddWorldStick(const Engine::Ui& canvas, CatchState state);

// What the player is sent to is moved out from behind this element, which lies over the world.
void KeepViewFreeOf(const Engine::Ui& element);

// Silent while the player has switched music off. It plays from the start if a clip is named.
Engine::AudioSource& AddWorldMusic(Engine::Scene& scene, const char* clip = nullptr);

}  // namespace Kelbo::Scenes
