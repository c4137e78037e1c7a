#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the worlds that players can begin with, and what the editor offers. The
// editor's scene does it the first time that it opens: nothing else needs them.
void RegisterEditor(Engine::AssetStore& assets);

}  // namespace Kelbo
