#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Makes the parameter kinds that can be copied known to the app, and declares the
// types that players copy for parameters of their own.
void RegisterStorage(Engine::AssetStore& assets);

}  // namespace Kelbo
