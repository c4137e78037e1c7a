#include "Content/ModelEntityController.h"

#include "Content/CustomColliderBuilder.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Model.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

std::shared_ptr<Model> Find(const std::string& guid) {
  return StateOf<RuntimeLibrary>()->GetRuntimeWithoutException<Model>(guid);
}

}  // namespace

void ModelEntityController::ShowModel(const std::string& guid) {
  auto model = Find(guid);
  if (!model) {
    Engine::Log::Error("There is no model " + guid, this);
    model = std::make_shared<Model>();
  }
  _modelGuid = guid;
  _shapeInstances = ModelFactory::Render(*model, *shapeContainer);
  _tint = Engine::Color::White;
  placeholder->SetActive(_shapeInstances.empty());
}

void ModelEntityController::SetTint(const Engine::Color& tint) {
  if (_shapeInstances.empty() || Engine::Approximately(tint, _tint)) return;
  _tint = tint;
  if (const auto model = Find(_modelGuid)) ModelFactory::SetTint(tint, *model, _shapeInstances);
}

bool ModelEntityController::UpdateBounds(DynamicBounds bounds, Engine::Vector3 size, Engine::Vector3 offset,
                                         IColliderProvider* provider) {
  switch (bounds) {
    case DynamicBounds::Tight:
    case DynamicBounds::None:
      return false;
    case DynamicBounds::Box:
      CustomColliderBuilder::ValidateBoxColliderEnvelope(_shapeInstances, *shapeContainer, provider);
      return true;
    case DynamicBounds::Boxes: {
      bool isChanged = false;
      for (const auto& shape : _shapeInstances)
        isChanged |= CustomColliderBuilder::ValidateBoxCollider(*shape, provider);
      return isChanged;
    }
    default:
      CustomColliderBuilder::ClearColliders(_shapeInstances, *shapeContainer, provider);
      return CustomColliderBuilder::SetOverrideCollider(*shapeContainer, bounds, size, offset, nullptr);
  }
}

}  // namespace Kelbo
