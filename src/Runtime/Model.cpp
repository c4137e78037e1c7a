#include "Runtime/Model.h"

namespace Kelbo {

void Model::RemoveShape(const Shape& shape) {
  std::erase_if(_shapes, [&](const auto& own) { return own.get() == &shape; });
}

void Model::RemixFrom(const Model& source) {
  std::vector<std::shared_ptr<Shape>> copies;
  for (const auto& shape : source._shapes) copies.push_back(shape->Clone());
  _shapes = std::move(copies);
  _unread.clear();
}

void Model::Initialize(const ModelData& data) {
  guid = data.guid;
  StorageHelper::Initialize(_shapes, data.shapes);
}

void Model::ReadFrom(const ModelData& data, RuntimeLibrary& library) {
  StorageHelper::ReadFromData(_shapes, data.shapes, library, _unread);
}

void Model::WriteTo(ModelData& data) const {
  data.guid = guid;
  StorageHelper::WriteToData(_shapes, data.shapes, _unread);
}

}  // namespace Kelbo
