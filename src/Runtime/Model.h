#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Foundation/RuntimeBase.h"
#include "Runtime/Shape.h"
#include "Storage/KitData.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {

// What a player built of shapes, in drawing order.
class Model final : public RuntimeBase, public IDataProvider {
 public:
  const std::vector<std::shared_ptr<Shape>>& Shapes() const { return _shapes; }
  void AddShape(std::shared_ptr<Shape> shape) { _shapes.push_back(std::move(shape)); }
  void RemoveShape(const Shape& shape);
  // Becomes a copy of the other, but stays the model that it is.
  void RemixFrom(const Model& source);

  ThumbnailData Icon() const override { return ThumbnailData(guid, "Model", ThumbnailType::Model); }
  std::string Title() const override { return {}; }

  // The stored form, in two phases.
  void Initialize(const ModelData& data);
  void ReadFrom(const ModelData& data, RuntimeLibrary& library);
  void WriteTo(ModelData& data) const;

 private:
  std::vector<std::shared_ptr<Shape>> _shapes;
  StorageHelper::Unread<ShapeData> _unread;
};

}  // namespace Kelbo
