#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Every piece that screens are made of, with something in it to try out.
void BuildGallery(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
