#pragma once

namespace Engine {
class AssetStore;
class Scene;
class Ui;
}  // namespace Engine

// A new player's way into the game: a fight that is lost, a fall into the first world,
// and the first steps there.
namespace Kelbo::Scenes {

void BuildCatchOnboarding(Engine::Scene& scene);

// In the catch world. The screens are those of the hub.
void AddLanding(Engine::Scene& scene);
void AddFirstSteps(const Engine::Ui& canvas);

}  // namespace Kelbo::Scenes
