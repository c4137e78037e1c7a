#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ObjectID.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/Instance.h"

namespace Kelbo {

class EntityPaletteData;
class InstanceFactory;
class SelectedInstanceData;

// Lets an entity without a placed instance be edited: an instance that is stored
// nowhere stands for it.
class EntityProxyController final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<InstanceFactory> instanceFactory;
  Engine::Ref<Engine::SceneObject> proxyContainer;
  // On all other pages the proxy goes.
  std::vector<std::shared_ptr<ObjectID>> proxyAllowedPages;
  // On these it stays, but does not show.
  std::vector<std::shared_ptr<ObjectID>> proxyStageHiddenPages;

  void Edit(const std::shared_ptr<Entity>& entity);
  bool IsProxyActive() const { return bool(_proxyInstance); }
  // Whenever another page of the editor opens.
  void OnPageChanged(const std::shared_ptr<ObjectID>& page);

  void OnCreated() override;

 private:
  Engine::Task<> Select(Engine::Ref<Instance> proxy);
  void OnInstanceSelected();
  void Clear();

  SharedState<EntityPaletteData> _entityPaletteData;
  SharedState<SelectedInstanceData> _selectedInstance;
  std::shared_ptr<Entity> _entity;
  Engine::Ref<Instance> _proxyInstance;
};

}  // namespace Kelbo
