#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo::TopDownLevelEditor {

// How top-down levels can look. Comes after the sounds and before the kinds of
// properties, one of which chooses among them.
void RegisterThemes(Engine::AssetStore& assets);

}  // namespace Kelbo::TopDownLevelEditor
