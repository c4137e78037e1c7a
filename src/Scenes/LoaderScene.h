#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Where the creation app starts.
void BuildLoader(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
