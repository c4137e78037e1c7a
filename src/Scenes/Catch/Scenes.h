#pragma once

namespace Engine {
class App;
}

namespace Kelbo::Scenes {

// The catching game's kinds, data, templates and scenes. After `StartRuntime`.
void DeclareCatch(Engine::App& app);

}  // namespace Kelbo::Scenes
