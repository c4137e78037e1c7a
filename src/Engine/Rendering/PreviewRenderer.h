#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Rect.h"
#include "Engine/Math/Vector3.h"

namespace Engine {

class QuadBatch;
class RenderTarget;
class Renderer;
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
  // Off: the light of the scene, which may have night.
  bool daylight = true;

  // The object must be active; the picture frames what shows of it.
  std::shared_ptr<Texture> Render(SceneObject& object, int size) { return Render({&object}, size); }
  // Several together; the first one says how they are turned.
  std::shared_ptr<Texture> Render(const std::vector<SceneObject*>& objects, int size);
  // The same for an interface element, which draws itself; the picture frames the
  // area in the coordinates that it draws in.
  std::shared_ptr<Texture> Render(const std::function<void(QuadBatch&)>& draw, const Rect& area, int size);

 private:
  std::shared_ptr<Texture> Paint(int size, const std::function<void(Renderer&, RenderTarget&)>& paint) const;
};

}  // namespace Engine
