/*
 * Puts the values of a shape onto the scene object that shows it; Initialize has to come first,
 * since the other methods read the shape it keeps.
 */
#include "Runtime/ShapeInstance.h"

#include "Engine/Scene/SceneObject.h"
#include "Foundation/SceneObjectUtils.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/Shape.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {

void ShapeInstance::Initialize(std::shared_ptr<Shape> shape) {
  _shape = std::move(shape);
  _resizable = Object().GetInChildren<IResizable>(true);
}

void ShapeInstance::Validate() {
  GetTransform().SetLocalPosition(_shape->position);
  GetTransform().SetLocalEuler(_shape->rotation);
  // Scale goes to the resizable together with the size, not onto the transform.
  _resizable->SetSize(_shape->size, _shape->scale, _shape->guid);
  SetColor(Object(), _shape->color->color);
}

Engine::Matrix4 ShapeInstance::GetShapeTransform() const {
  return Engine::Matrix4::TRS(_shape->position, Engine::Quaternion::Euler(_shape->rotation),
                              Engine::Vector3::One);
}

}  // namespace Kelbo
