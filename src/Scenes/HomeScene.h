#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Until there is a home to choose games in, it opens one.
void BuildHome(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
