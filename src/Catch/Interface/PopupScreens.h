#pragma once

namespace Engine {
class AssetStore;
class Scene;
}  // namespace Engine

namespace Kelbo::Scenes {

// The templates of the catching game's popups, which its data refers to.
void DeclareCatchPopups(Engine::AssetStore& assets);

// The layer that shows them, over every scene.
void AddCatchPopupLayer(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
