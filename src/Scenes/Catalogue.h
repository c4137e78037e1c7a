#pragma once

namespace Engine {
class App;
}

namespace Kelbo::Scenes {

// Makes every scene of the program known by its path.
void DeclareAll(Engine::App& app);

}  // namespace Kelbo::Scenes
