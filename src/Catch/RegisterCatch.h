#pragma once

namespace Engine {
class App;
}

namespace Kelbo {

// Makes the catching game's kinds, channels and designer data known. After
// `StartRuntime`, whose sounds and pictures the data uses.
void RegisterCatch(Engine::App& app);

}  // namespace Kelbo
