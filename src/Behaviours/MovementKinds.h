#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares all kinds by which instances move.
void RegisterMovementKinds(Engine::AssetStore& assets);

}  // namespace Kelbo
