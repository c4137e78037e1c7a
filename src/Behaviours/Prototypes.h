#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares what players and our own games make their entities from, and lists it in
// the runtime library. Comes after the kinds and the content.
void RegisterPrototypes(Engine::AssetStore& assets);

}  // namespace Kelbo
