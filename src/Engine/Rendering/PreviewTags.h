#pragma once

#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Rendering/Camera.h"

// How a model looks in the pictures that `PreviewRenderer` makes of it.
namespace Engine {

// Left out, with all that lies below it.
class IgnoreRuntimePreviewGeneratorTag final : public Component {};

// Turned like this, however it stands in the world.
class RuntimePreviewRotationOverride final : public Component {
 public:
  Vector3 euler;
  Quaternion Rotation() const { return Quaternion::Euler(euler); }
};

class ForceRuntimePreviewPreRender final : public Component {
 public:
  // At once, whatever the frame does.
  void ForceRender(Camera& camera) const { camera.Render(); }
};

}  // namespace Engine
