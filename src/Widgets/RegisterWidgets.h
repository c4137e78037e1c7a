#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Makes what screens share known to data files.
void RegisterWidgets(Engine::AssetStore& assets);

}  // namespace Kelbo
