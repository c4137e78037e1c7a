/*
 * Copies a placed shape and carries it to and from its stored form. Loading takes two calls:
 * Initialize sets only the GUID, then ReadFrom fills in the rest, finding the type and the colour
 * through the library. WriteTo does the reverse in one call.
 */
#include "Runtime/Shape.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Guid.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/KitData.h"
#include "Tables/ColorLibrary.h"
#include "Tables/ColorUtils.h"

namespace Kelbo {

void ShapeType::Describe(Engine::Fields<ShapeType>& f) {
  f.Base<RuntimeBase>()
      .Field("displayName", &ShapeType::displayName)
      .Field("icon", &ShapeType::icon)
      .Field("model", &ShapeType::model)
      .Field("defaultSize", &ShapeType::defaultSize)
      .Field("scaleConstraints", &ShapeType::scaleConstraints);
}

// The copy shares the type and colour objects with the original; its position, size, scale and
// rotation are its own.
std::shared_ptr<Shape> Shape::Clone() const {
  auto copy = std::make_shared<Shape>();
  copy->guid = Engine::NewGuid();
  copy->shapeType = shapeType;
  copy->color = color;
  copy->position = position;
  copy->size = size;
  copy->scale = scale;
  copy->rotation = rotation;
  return copy;
}

void Shape::Initialize(const ShapeData& data) { guid = data.guid; }

void Shape::ReadFrom(const ShapeData& data, RuntimeLibrary& library) {
  shapeType = library.GetRuntime<ShapeType>(data.shape);
  color = ColorUtils::ParseGuidOrHtml(data.color, *library.colorLibrary);
  position = data.position;
  size = data.size;
  scale = data.scale;
  rotation = data.rotation;
  // Older documents have no scale.
  if (Engine::Approximately(scale, Engine::Vector3::Zero)) scale = Engine::Vector3::One;
}

// Both the type and the colour must be set by now. A scale that was read as zero is written as
// one.
void Shape::WriteTo(ShapeData& data) const {
  data.guid = guid;
  data.shape = shapeType->guid;
  data.color = ColorUtils::SerializeColorData(*color);
  data.position = position;
  data.size = size;
  data.scale = scale;
  data.rotation = rotation;
}

}  // namespace Kelbo
