#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// `Editor/EditorParts.h` says how a further part joins.
void BuildEditor(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
