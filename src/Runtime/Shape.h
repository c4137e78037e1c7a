#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Vector3.h"
#include "Foundation/RuntimeBase.h"

namespace Engine {
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class ColorData;
class RuntimeLibrary;
class Shape;
struct ShapeData;

// Which sizes the workshop allows for a type of shape.
class ShapeScaleConstraint : public Engine::Asset {
 public:
  // May change the size after the player edited one axis of it, x being 0.
  virtual void Validate(Shape& shape, int editedAxisIndex) const = 0;
};

// A primitive that models are built of.
class ShapeType : public RuntimeBase {
 public:
  static void Describe(Engine::Fields<ShapeType>& f);

  std::string displayName;
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<Engine::Template> model;
  Engine::Vector3 defaultSize = Engine::Vector3::One;
  std::vector<std::shared_ptr<ShapeScaleConstraint>> scaleConstraints;  // applied in order
};

// One placed primitive of a model.
class Shape final : public RuntimeBase {
 public:
  std::shared_ptr<ShapeType> shapeType;
  std::shared_ptr<ColorData> color;
  Engine::Vector3 position;
  Engine::Vector3 size;
  Engine::Vector3 scale;
  Engine::Vector3 rotation;

  // With a new GUID.
  std::shared_ptr<Shape> Clone() const;

  // The stored form, in two phases.
  void Initialize(const ShapeData& data);
  void ReadFrom(const ShapeData& data, RuntimeLibrary& library);
  void WriteTo(ShapeData& data) const;
};

}  // namespace Kelbo
