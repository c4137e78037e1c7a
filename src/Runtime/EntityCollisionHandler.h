#pragma once

#include <string_view>
#include <vector>

#include "Engine/Core/Ref.h"

namespace Kelbo {

class Instance;

// Notes who touched whom, and answers in that order. Instances that are gone do not count.
class EntityCollisionHandler {
 public:
  // Each pair once; the other way round it is another one.
  void RecordCollision(Instance* instance, Instance* other);
  void Clear() { _collisions.clear(); }

  // Whether any touched an instance of the entity with this GUID; those who did join the collection.
  bool FindCollidingInstances(std::string_view target, std::vector<Instance*>* collection = nullptr) const;
  bool CollidesWithPlayer(const Instance& instance) const;
  // What it touched, behind what the list holds; with null, what anybody touched.
  std::vector<Instance*> GetCollidingWith(const Instance* instance, std::vector<Instance*> list = {}) const;
  std::vector<Instance*> GetCollidingInstances(std::vector<Instance*> list = {}) const;

 private:
  struct InstanceCollision {
    Engine::Ref<Instance> instance, other;
  };
  std::vector<InstanceCollision> _collisions;
};

}  // namespace Kelbo
