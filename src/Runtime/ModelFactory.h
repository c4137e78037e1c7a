#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Task.h"
#include "Engine/Math/Vector3.h"

namespace Engine {
class SceneObject;
struct Color;
}  // namespace Engine

// What players built of shapes, as scene objects and in the library of all players.
namespace Kelbo {

class Model;
class Shape;
class ShapeInstance;

// A shape whose size is more than a scale: its edges stay as they are.
class IResizable {
 public:
  virtual ~IResizable() = default;
  virtual void SetSize(Engine::Vector3 size, Engine::Vector3 scale, const std::string& shapeGuid) = 0;
};

namespace ModelFactory {
using Objects = std::vector<Engine::Ref<Engine::SceneObject>>;

// In place of all that the container holds; one object for each shape, in order.
Objects Render(const Model& model, Engine::SceneObject& container);
Engine::SceneObject& RenderShape(const Shape& shape, Engine::SceneObject& container);
// For models that are being edited: the object follows its shape.
ShapeInstance& AddShapeInstance(Engine::SceneObject& object, std::shared_ptr<Shape> shape);
ShapeInstance& RenderShapeInstance(const std::shared_ptr<Shape>& shape, Engine::SceneObject& container);
// Takes what `Render` gave for the same model. White: the shapes' own colours.
void SetTint(const Engine::Color& tint, const Model& model, const Objects& objects);
}  // namespace ModelFactory

// The public library. Failures fail the task.
namespace ModelSaveLoadManager {
// Throws MissingKeyError where there is none.
Engine::Task<std::shared_ptr<Model>> Load(std::string guid);
Engine::Task<std::vector<std::shared_ptr<Model>>> GetLibrary();
// Gives the GUID under which all find it. A model of somebody else's game stays theirs:
// what the player made of it stands beside it, always in the same place.
Engine::Task<std::string> Save(const Model& model);
}  // namespace ModelSaveLoadManager

}  // namespace Kelbo
