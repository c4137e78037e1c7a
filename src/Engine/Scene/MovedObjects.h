#pragma once

#include <vector>

namespace Engine {

class SceneObject;

// Here transforms note whose pose changed, for whoever keeps copies of poses. An
// object comes again only after its pose was read, and may be gone by the time
// that it is looked up. Null while nobody listens.
inline std::vector<const SceneObject*>* movedObjects = nullptr;

}  // namespace Engine
