#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// The vocabulary and all that makes, reads and compiles rules, joined to the runtime
// library. Comes after `RegisterStorage`.
void RegisterRuleSystem(Engine::AssetStore& assets);

}  // namespace Kelbo
