#pragma once

namespace Engine {
class App;
}

namespace Kelbo {

// Makes the catching game's kinds of data and saves and its channels known.
void RegisterCatch(Engine::App& app);
// Reads what its designers tuned. After `StartRuntime`, whose sounds and pictures
// it uses.
void LoadCatchData(Engine::App& app);

}  // namespace Kelbo
