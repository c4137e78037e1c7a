#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Makes accounts, caches, feeds, experiments and questionnaires known to data files.
void RegisterDatabase(Engine::AssetStore& assets);

}  // namespace Kelbo
