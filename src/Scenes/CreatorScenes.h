#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Players paint their own blocks and sprites here, above the editor.
void BuildBlockCreator(Engine::Scene& scene);
void BuildSpriteCreator(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
