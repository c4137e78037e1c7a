#pragma once

#include <vector>

#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"

namespace Kelbo {

// Other instances may stand below an instance: their parts are not its own.
template <class T>
void FindOwn(const Engine::SceneObject& object, std::vector<T*>& found) {
  for (T* part : object.GetComponents<T>()) found.push_back(part);
  for (const Engine::SceneObject* child : object.Children())
    if (child->IsLive() && !child->GetComponent<Instance>()) FindOwn(*child, found);
}
template <class T>
std::vector<T*> FindOwn(const Instance& instance) {
  std::vector<T*> found;
  FindOwn(instance.Object(), found);
  return found;
}
template <class T>
T* FindFirstOwn(const Instance& instance) {
  const std::vector<T*> found = FindOwn<T>(instance);
  return found.empty() ? nullptr : found.front();
}

}  // namespace Kelbo
