#pragma once

#include <memory>

#include "Engine/Math/Bounds.h"
#include "Engine/Math/Color.h"

namespace Engine {

class SceneObject;
class Texture;

// Makes square pictures of live objects, at once and without the rest of the
// scene. Its settings hold for the whole run.
class PreviewRenderer {
 public:
  // The one of the running app; made when first used.
  static PreviewRenderer& Get();

  Color background{0, 0, 0, 0};
  bool orthographic = false;
  // From the viewer to the object.
  Vector3 direction{-1, -0.8f, 1};
  // Free room on each side, as a share of the picture.
  float margin = 0.06f;

  // The object must be active; the picture frames what shows of it.
  std::shared_ptr<Texture> Render(SceneObject& object, int size);
  // What `Render` frames.
  static Bounds VisibleBounds(const SceneObject& object);
};

}  // namespace Engine
