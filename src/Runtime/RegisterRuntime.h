#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares what the play runtime has one of, or a fixed number.
void RegisterRuntime(Engine::AssetStore& assets);

}  // namespace Kelbo
