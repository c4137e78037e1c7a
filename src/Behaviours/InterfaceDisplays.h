#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the kinds by which elements of a game's interface show something: "UIBar",
// "UIHealthBar", "UIImageBar", "UINumber", "UIText", "UIGameScore", "UIGameTimer",
// "UIIcon", "UIEntityIcon" and "UISprite".
void RegisterInterfaceDisplays(Engine::AssetStore& assets);

}  // namespace Kelbo
