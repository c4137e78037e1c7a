#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the worlds that players can begin with, and what the editor offers.
// Comes after the prototypes and the blocks.
void RegisterEditor(Engine::AssetStore& assets);

}  // namespace Kelbo
