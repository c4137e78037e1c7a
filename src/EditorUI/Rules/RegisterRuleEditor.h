#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// In which order words are offered, and how their values are set. Comes after the
// palettes of the editor.
void RegisterRuleEditor(Engine::AssetStore& assets);

}  // namespace Kelbo
