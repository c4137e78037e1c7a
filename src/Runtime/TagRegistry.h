#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class Instance;
class InstancePropertyTags;
class Tags;

// Finds the running instances that a tag query means.
class TagRegistry final : public StatefulObject {
 public:
  void Clear() { _registry.clear(); }
  // Under its present tags; it stands nowhere else then.
  void UpdateInstance(const InstancePropertyTags& property);
  void RemoveInstance(const Instance& instance);
  std::vector<Engine::Ref<Instance>> GetAllTaggedInstances(const Tags& query) const;

  // The same texts in the same order.
  static bool AreTagsEqual(const Tags& a, const Tags& b);

 private:
  struct Entry {
    std::shared_ptr<const Tags> tags;
    std::vector<Engine::Ref<Instance>> instances;
  };
  std::vector<Entry> _registry;
};

}  // namespace Kelbo
