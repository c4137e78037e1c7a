#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Makes the state of the app and the channels known to data files. Comes first.
void RegisterFoundation(Engine::AssetStore& assets);

}  // namespace Kelbo
