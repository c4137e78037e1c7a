#include "Runtime/EffectsPool.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Runtime/PlayLimits.h"
#include "Tables/EffectsLibrary.h"

namespace Kelbo {

void EffectsPool::OnCreated() { _reference->Initialize(this); }

void EffectsPool::OnDestroyed() {
  Clear();
  _reference->Clear();
}

Engine::SceneObject& EffectsPool::Get(const EffectAsset& asset) {
  if (_active.size() >= PlayLimits::effects) {
    if (_active.front().object) Release(_active.front());
    _active.erase(_active.begin());
  }
  auto& idle = _idle[asset.guid];
  Engine::Ref<Engine::SceneObject> copy;
  while (!copy && !idle.empty()) {
    copy = idle.back();
    idle.pop_back();
  }
  if (copy) {
    copy->SetParent(&Object());
    copy->SetActive(true);
  } else {
    copy = &asset.effectTemplate->Instantiate(&Object());
  }
  _active.push_back({copy, asset.guid, Engine::App::Current().clock.Time() + asset.lifetime});
  return *copy;
}

void EffectsPool::Clear() {
  for (const auto& [guid, idle] : _idle)
    for (const auto& copy : idle)
      if (copy) copy->Destroy();
  _idle.Clear();
}

void EffectsPool::OnUpdate() {
  const double now = Engine::App::Current().clock.Time();
  std::erase_if(_active, [&](const Copy& copy) {
    if (copy.object && now < copy.endTime) return false;
    if (copy.object) Release(copy);
    return true;
  });
}

void EffectsPool::Release(const Copy& copy) {
  auto& idle = _idle[copy.guid];
  if (int(idle.size()) >= maxPoolSize) return copy.object->Destroy();
  copy.object->SetActive(false);
  copy.object->transform.SetLocalScale(Engine::Vector3::One);
  copy.object->transform.SetRotation({});
  copy.object->SetParent(poolParent.Get());
  idle.push_back(copy.object);
}

void EffectReference::SetSize(Number size) const {
  if (_effectObject) _effectObject->transform.SetLocalScale(Engine::Vector3(size, size, size));
}

void EffectReference::SetRotation(Engine::Vector3 degrees) const {
  if (_effectObject) _effectObject->transform.SetEuler(degrees);
}

}  // namespace Kelbo
