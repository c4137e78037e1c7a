#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the shapes that players build models of.
void RegisterShapeTypes(Engine::AssetStore& assets);

}  // namespace Kelbo
