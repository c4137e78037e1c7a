#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares all kinds of properties.
void RegisterEntity(Engine::AssetStore& assets);

}  // namespace Kelbo
