#pragma once

namespace Engine {
class AssetStore;
class Scene;
class SceneObject;
class Ui;
}  // namespace Engine

// Where the player fights a boss or raids a burrow, and the ways there.
namespace Kelbo {
class LoadingUI;
}

namespace Kelbo::Scenes {

void DeclareCatchArenas(Engine::AssetStore& assets);
void BuildCatchBoss(Engine::Scene& scene);
void BuildCatchRaid(Engine::Scene& scene);

// On the screens of the catch world, above which the overlay shows.
void AddArenaPanels(const Engine::Ui& canvas, LoadingUI& loadingUI);

}  // namespace Kelbo::Scenes
