#include "Foundation/Singleton.h"

#include <unordered_map>

#include "Engine/Core/App.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

namespace {

struct Registry {
  std::unordered_map<Engine::Class, Engine::Ref<SingletonBase>> instances;
};

auto& Instances() {
  Engine::App& app = Engine::App::Current();
  Registry* registry = app.FindSystem<Registry>();
  return (registry ? *registry : app.AddSystem<Registry>()).instances;
}

}  // namespace

SingletonBase* SingletonBase::Find(Engine::Class type) {
  auto found = Instances().find(type);
  if (found == Instances().end() || !found->second || found->second->IsDying()) return nullptr;
  return found->second.Get();
}

void SingletonBase::OnCreated() {
  const Engine::Class type = Engine::Class::Of(*this);
  if (Find(type)) return Object().Destroy();
  Instances()[type] = this;
  Object().SurviveLoads();
  Initialize();
}

void SingletonBase::ForceDestroy() {
  Instances().erase(Engine::Class::Of(*this));
  Object().Destroy();
}

}  // namespace Kelbo
