#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Matrix4.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class IResizable;
class Shape;

// Shows one shape of a model while it is edited.
class ShapeInstance final : public Engine::Component {
 public:
  void Initialize(std::shared_ptr<Shape> shape);

  const std::shared_ptr<Shape>& GetShape() const { return _shape; }
  // After each change of the shape.
  void Validate();
  // Without any scale.
  Engine::Matrix4 GetShapeTransform() const;

 private:
  std::shared_ptr<Shape> _shape;
  Engine::Ref<IResizable> _resizable;
};

}  // namespace Kelbo
