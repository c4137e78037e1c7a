#pragma once

namespace Engine {
class AssetStore;
class Scene;
}  // namespace Engine

// The weather of the catch world.
namespace Kelbo::Scenes {

void DeclareWeatherLooks(Engine::AssetStore& assets);
// Needs the scene's camera.
void AddWeather(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
