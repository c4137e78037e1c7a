#pragma once

namespace Engine {
class AssetStore;
class Scene;
}  // namespace Engine

namespace Kelbo::Scenes {

// How the portraits of those who speak move.
void DeclareSpeakers(Engine::AssetStore& assets);

// The box at the lower edge in which they speak, in every scene.
void AddDialogueBox(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
