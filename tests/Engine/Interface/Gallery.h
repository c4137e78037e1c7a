#pragma once

namespace Engine {
class Scene;
}

namespace Engine::Gallery {

// A scene that shows every control, in one column on a narrow screen and in two
// on a wide one.
void Build(Scene& scene);

}  // namespace Engine::Gallery
