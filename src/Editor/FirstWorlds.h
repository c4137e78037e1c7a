#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the worlds that players can begin with: at least one for each kind of level.
void RegisterFirstWorlds(Engine::AssetStore& assets);

}  // namespace Kelbo
