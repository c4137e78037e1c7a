#include "Runtime/EntityCollisionHandler.h"

#include <algorithm>
#include <utility>

#include "Foundation/Collections.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

void EntityCollisionHandler::RecordCollision(Instance* instance, Instance* other) {
  if (instance && other && !Contains(GetCollidingWith(instance), other))
    _collisions.push_back({instance, other});
}

bool EntityCollisionHandler::FindCollidingInstances(std::string_view target,
                                                    std::vector<Instance*>* collection) const {
  bool isFound = false;
  for (const auto& [instance, other] : _collisions) {
    if (!instance || !other || other->GetEntity().guid != target) continue;
    isFound = true;
    if (collection) collection->push_back(instance.Get());
  }
  return isFound;
}

bool EntityCollisionHandler::CollidesWithPlayer(const Instance& instance) const {
  return std::ranges::any_of(GetCollidingWith(&instance), [](const Instance* other) {
    return other->GetEntity().HasProperty<PropertyTagPlayer>();
  });
}

std::vector<Instance*> EntityCollisionHandler::GetCollidingWith(const Instance* instance,
                                                                std::vector<Instance*> list) const {
  for (const auto& [one, other] : _collisions)
    if (one && other && (!instance || one.Get() == instance)) list.push_back(other.Get());
  return list;
}

std::vector<Instance*> EntityCollisionHandler::GetCollidingInstances(std::vector<Instance*> list) const {
  return GetCollidingWith(nullptr, std::move(list));
}

}  // namespace Kelbo
