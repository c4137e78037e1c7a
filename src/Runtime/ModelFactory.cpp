#include "Runtime/ModelFactory.h"

#include "Database/AssetDocuments.h"
#include "Database/CurrentUser.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Foundation/SceneObjectUtils.h"
#include "Runtime/Model.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ShapeInstance.h"
#include "Services/ServiceError.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {

using Engine::SceneObject;

// ---- ModelFactory

ModelFactory::Objects ModelFactory::Render(const Model& model, SceneObject& container) {
  container.DestroyChildren();
  Objects objects;
  for (const auto& shape : model.Shapes()) objects.emplace_back(&RenderShape(*shape, container));
  return objects;
}

SceneObject& ModelFactory::RenderShape(const Shape& shape, SceneObject& container) {
  SceneObject& object = shape.shapeType->model->Instantiate(&container);
  object.transform.SetLocalPosition(shape.position);
  object.transform.SetLocalEuler(shape.rotation);
  const Engine::Ref<IResizable> resizable = object.GetInChildren<IResizable>(true);
  resizable->SetSize(shape.size, shape.scale, shape.guid);
  SetColor(object, shape.color->color);
  return object;
}

ShapeInstance& ModelFactory::AddShapeInstance(SceneObject& object, std::shared_ptr<Shape> shape) {
  auto& instance = object.AddComponent<ShapeInstance>();
  instance.Initialize(std::move(shape));
  return instance;
}

ShapeInstance& ModelFactory::RenderShapeInstance(const std::shared_ptr<Shape>& shape,
                                                 SceneObject& container) {
  return AddShapeInstance(RenderShape(*shape, container), shape);
}

void ModelFactory::SetTint(const Engine::Color& tint, const Model& model, const Objects& objects) {
  for (size_t i = 0; i < objects.size(); ++i)
    SetColor(*objects[i], tint * model.Shapes().at(i)->color->color);
}

// ---- ModelSaveLoadManager

static std::shared_ptr<Model> Read(const ModelData& data) {
  auto model = std::make_shared<Model>();
  model->Initialize(data);
  model->ReadFrom(data, *StateOf<RuntimeLibrary>());
  return model;
}

Engine::Task<std::shared_ptr<Model>> ModelSaveLoadManager::Load(std::string guid) {
  const auto reading = ModelDb::GetModel(guid);
  const std::optional<ModelData> data = co_await reading;
  if (!data) throw Engine::MissingKeyError("There is no public model " + guid);
  co_return Read(*data);
}

Engine::Task<std::vector<std::shared_ptr<Model>>> ModelSaveLoadManager::GetLibrary() {
  const auto reading = ModelDb::GetPublicModels();
  const std::vector<ModelData> records = co_await reading;
  std::vector<std::shared_ptr<Model>> models;
  for (const ModelData& data : records) models.push_back(Read(data));
  co_return models;
}

static Engine::Task<std::string> SaveOwn(ModelData data) {
  try {
    const Engine::Task<> saving = ModelDb::SaveModel(data);
    co_await saving;
    co_return data.guid;
  } catch (const Services::ServiceError& error) {
    if (error.kind != Services::ServiceError::Kind::Denied) throw;
  }
  const auto user = StateOf<CurrentUser>();
  data.guid = RuntimeBase::DeriveGuid(data.guid, user->user.guid);
  const Engine::Task<> saving = ModelDb::SaveModel(data);
  co_await saving;
  co_return data.guid;
}

Engine::Task<std::string> ModelSaveLoadManager::Save(const Model& model) {
  ModelData data;
  model.WriteTo(data);
  return SaveOwn(std::move(data));
}

}  // namespace Kelbo
