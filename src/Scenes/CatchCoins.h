#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo::Scenes {

// What flies between places and balances, a template for each currency's picture.
void DeclareFlyingCurrencies(Engine::AssetStore& assets);

}  // namespace Kelbo::Scenes
