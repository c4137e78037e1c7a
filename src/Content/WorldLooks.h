#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares what worlds look like: MaterialData "sky/…" and "horizon/…", the filters
// of the camera, and the screen effects that rules show.
void RegisterWorldLooks(Engine::AssetStore& assets);

}  // namespace Kelbo
