#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the kinds of levels. A kind is a folder beside this file, a record in
// `Storage/LevelData.h` and a line here.
void RegisterLevelTypes(Engine::AssetStore& assets);

// With what they are built of. Comes after the sounds and before the kinds of properties, one
// of which chooses among the themes.
void RegisterLevels(Engine::AssetStore& assets);

}  // namespace Kelbo
