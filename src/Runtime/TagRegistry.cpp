#include "Runtime/TagRegistry.h"

#include <algorithm>

#include "Engine/Scene/SceneObject.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

bool TagRegistry::AreTagsEqual(const Tags& a, const Tags& b) { return a.GetTags() == b.GetTags(); }

void TagRegistry::UpdateInstance(const InstancePropertyTags& property) {
  Instance& instance = property.GetInstance();
  RemoveInstance(instance);
  const auto tags = property.GetTags();
  auto entry = std::ranges::find_if(_registry, [&](const Entry& e) { return AreTagsEqual(*e.tags, *tags); });
  // A copy: rules may change the instance's own tags.
  if (entry == _registry.end()) entry = _registry.insert(entry, {std::make_shared<Tags>(*tags), {}});
  entry->instances.emplace_back(&instance);
}

void TagRegistry::RemoveInstance(const Instance& instance) {
  for (Entry& entry : _registry)
    std::erase_if(entry.instances, [&](const auto& each) { return !each || each.Get() == &instance; });
  std::erase_if(_registry, [](const Entry& entry) { return entry.instances.empty(); });
}

std::vector<Engine::Ref<Instance>> TagRegistry::GetAllTaggedInstances(const Tags& query) const {
  std::vector<Engine::Ref<Instance>> found;
  for (const Entry& entry : _registry) {
    if (!query.Evaluate(entry.tags->GetTags())) continue;
    for (const auto& instance : entry.instances)
      if (instance && !instance->Object().IsDying()) found.push_back(instance);
  }
  return found;
}

}  // namespace Kelbo
