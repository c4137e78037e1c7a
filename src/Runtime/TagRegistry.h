#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"

namespace Kelbo {

class Instance;
class InstancePropertyTags;
class Tags;

// Finds the running instances that a tag query means.
class TagRegistry final : public Engine::Asset {
 public:
  void Clear() { _registry.clear(); }
  // Once, however often it is called.
  void AddInstance(const InstancePropertyTags& property);
  void RemoveInstance(const InstancePropertyTags& property);
  // Only one that was added moves to its new tags.
  void UpdateInstance(const InstancePropertyTags& property);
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
