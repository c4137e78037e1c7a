#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Sorts what makers add to their games into the shelves of the libraries, gives it
// pictures, and sets the views of special values.
void RegisterEditorUI(Engine::AssetStore& assets);

}  // namespace Kelbo
