#include "Editor/RenderInstances.h"

#include "Engine/Core/App.h"
#include "Engine/Math/Random.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/Stage.h"

namespace Kelbo {

// ---- InstancePass

InstancePass::InstancePass(std::shared_ptr<Engine::Material> material, bool allSubMeshes)
    : _pass(std::make_shared<Engine::ExtraPass>()) {
  _pass->material = std::move(material);
  _pass->allSubMeshes = allSubMeshes;
  Engine::RenderWorld::Get().extraPasses.push_back(_pass);
}

InstancePass::~InstancePass() { std::erase(Engine::RenderWorld::Get().extraPasses, _pass); }

// ---- RenderInstancesWithMaterial

void RenderInstancesWithMaterial::RenderInstance(Instance& instance) {
  _instances[&instance] = &instance;
  _isStale = true;
}

void RenderInstancesWithMaterial::RemoveInstance(const Instance& instance) {
  if (_instances.erase(&instance)) _isStale = true;
}

void RenderInstancesWithMaterial::Clear() {
  _instances.clear();
  _isStale = true;
}

void RenderInstancesWithMaterial::Update() {
  if (!std::exchange(_isStale, false)) return;
  _pass->visuals.clear();
  std::erase_if(_instances, [](const auto& each) { return !each.second; });
  for (const auto& [key, instance] : _instances) {
    const auto visuals = instance->Object().AllInChildren<Engine::Visual>(true);
    _pass->visuals.insert(_pass->visuals.end(), visuals.begin(), visuals.end());
    // Its look is still on its way.
    if (visuals.empty()) _isStale = true;
  }
}

// ---- RenderColouredInstances

Engine::Color UniqueColorPicker::GetColor(const std::string& guid) {
  const auto found = _colorMap.find(guid);
  if (found != _colorMap.end()) return found->second;
  return _colorMap[guid] = Engine::Color::FromHsv({Engine::App::Current().random.Value(), 1, 1});
}

void RenderColouredInstances::SetInstances(const std::vector<Engine::Ref<Instance>>& instances,
                                           UniqueColorPicker& colors) {
  Clear();
  for (const auto& instance : instances) {
    if (!instance) continue;
    const Engine::Color color = colors.GetColor(instance->GetEntity().guid);
    for (Engine::Visual* visual : instance->Object().AllInChildren<Engine::Visual>(true)) {
      visual->overrides.Set(colorName, color);
      _pass->visuals.emplace_back(visual);
    }
  }
}

void RenderColouredInstances::Clear() { _pass->visuals.clear(); }

// ---- InstanceVisibilityManager

void InstanceVisibilityManager::OnCreated() {
  stage->onInstanceCreated.Add(*this, [this](Instance& instance) { OnInstanceCreated(instance); });
  stage->onInstanceDestroyed.Add(*this, [this](Instance& instance) { OnInstanceDestroyed(instance); });
}

void InstanceVisibilityManager::OnInstanceCreated(Instance& instance) {
  instance.onDataUpdated.Add(*this, [this](Instance& changed) { OnInstanceDataUpdated(changed); });
  OnInstanceDataUpdated(instance);
}

void InstanceVisibilityManager::OnInstanceDataUpdated(Instance& instance) {
  if (instance.IsInstanceEnabled())
    _renderFeature.RemoveInstance(instance);
  else
    _renderFeature.RenderInstance(instance);
}

void InstanceVisibilityManager::OnInstanceDestroyed(Instance& instance) {
  instance.onDataUpdated.Remove(*this);
  _renderFeature.RemoveInstance(instance);
}

}  // namespace Kelbo
