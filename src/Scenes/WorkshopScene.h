#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Where players build models of shapes. It opens above the editor.
void BuildWorkshop(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
