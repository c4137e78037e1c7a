#pragma once

namespace Engine {
class AssetStore;
class Scene;
class Ui;
}  // namespace Engine

// The weather of the catch world: what shows of it, and its screens.
namespace Kelbo::Scenes {

void DeclareWeatherLooks(Engine::AssetStore& assets);
// Needs the scene's camera.
void AddWeather(Engine::Scene& scene);
void AddWeatherHud(const Engine::Ui& hud);
void AddWeatherPanels(const Engine::Ui& canvas);

}  // namespace Kelbo::Scenes
