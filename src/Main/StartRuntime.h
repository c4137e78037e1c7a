#pragma once

namespace Engine {
class App;
}

namespace Kelbo {

// Brings up all that games are made of: declares it, reads what designers tuned,
// and makes the runtime library ready. The platform's systems come before.
void StartRuntime(Engine::App& app);

}  // namespace Kelbo
