#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo::Scenes {

// The templates of the catching game's worlds, which its data refers to.
void DeclareCatchWorlds(Engine::AssetStore& assets);

}  // namespace Kelbo::Scenes
