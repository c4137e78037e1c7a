#pragma once

namespace Engine {
class App;
}

namespace Kelbo {

// What the catching game's screens know of: popups, quests, dialogues, the shop.
void RegisterCatchInterface(Engine::App& app);

}  // namespace Kelbo
