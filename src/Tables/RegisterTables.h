#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Makes the designer's tables and their entries known to data files.
void RegisterTables(Engine::AssetStore& assets);

}  // namespace Kelbo
