#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo::EdificeLevelEditor {

// Fills the `ModuleCollection`: cottages, castles and open halls on a lawn. Comes after
// the sounds.
void RegisterBuildingSet(Engine::AssetStore& assets);

}  // namespace Kelbo::EdificeLevelEditor
