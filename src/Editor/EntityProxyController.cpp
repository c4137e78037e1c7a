#include "Editor/EntityProxyController.h"

#include <algorithm>

#include "Behaviours/InstanceSkin.h"
#include "Builders/WalkableGround.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

void EntityProxyController::OnCreated() {
  _entityPaletteData->onEditEntity.Add(*this, [this] { Edit(_entityPaletteData->SelectedEntity()); });
  _selectedInstance->onInstanceSelected.Add(*this, [this] { OnInstanceSelected(); });
}

void EntityProxyController::Edit(const std::shared_ptr<Entity>& entity) {
  Clear();
  _entity = entity;
  const auto& world = StateOf<RoomManagerReference>()->Reference()->CurrentWorld();
  _proxyInstance =
      &instanceFactory->CreateInstance(entity, WalkableGround(*world->Level()).FindNear({}), *proxyContainer);
  Select(_proxyInstance).Detach();
}

Engine::Task<> EntityProxyController::Select(Engine::Ref<Instance> proxy) {
  const auto* skin = proxy->GetProperty<InstanceSkin>();
  if (const Engine::Task<> loading = skin ? skin->ReloadTask() : Engine::Task<>(); loading.IsSet()) {
    const Engine::TaskEnd end{loading.State()};
    co_await end;
  }
  if (proxy && proxy == _proxyInstance) _selectedInstance->SetInstance(*proxy, true, true);
}

void EntityProxyController::OnInstanceSelected() {
  if (_selectedInstance->GetInstance() != _proxyInstance.Get()) Clear();
}

void EntityProxyController::OnPageChanged(const std::shared_ptr<ObjectID>& page) {
  if (!IsProxyActive()) return;
  if (std::ranges::find(proxyAllowedPages, page) == proxyAllowedPages.end()) Clear();
  proxyContainer->SetActive(std::ranges::find(proxyStageHiddenPages, page) == proxyStageHiddenPages.end());
}

void EntityProxyController::Clear() {
  if (_proxyInstance) instanceFactory->DestroyInstance(_proxyInstance.Get());
  _proxyInstance = nullptr;
  _entity = nullptr;
}

}  // namespace Kelbo
