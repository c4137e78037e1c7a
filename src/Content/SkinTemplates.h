#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// The templates of skins that show something which games bring themselves:
// "skin/image", "skin/text", "skin/sprite", "skin/model"; of what only makers see: "skin/helper",
// "skin/marker"; and "skin/placeholder", for all that has no look.
void DeclareSkinTemplates(Engine::AssetStore& assets);

}  // namespace Kelbo
