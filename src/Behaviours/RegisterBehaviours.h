#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares all kinds of properties.
void RegisterBehaviours(Engine::AssetStore& assets);

}  // namespace Kelbo
