#pragma once

#include <vector>

#include "Engine/Core/Log.h"
#include "Engine/Core/Ref.h"

namespace Engine {

// Components that a system calls in each frame, in the order in which they were
// made.
template <class T>
class LiveList {
 public:
  void Add(T& component) { _components.emplace_back(&component); }

  // Leaves out what is off; an error is logged and stops nothing else.
  template <class Call>
  void ForEach(Call call) {
    // By index: callbacks may add more.
    for (size_t i = 0; i < _components.size(); ++i) {
      T* component = _components[i].Get();
      if (!component || !component->IsLive()) continue;
      try {
        call(*component);
      } catch (...) {
        Log::CurrentException(component);
      }
    }
    std::erase_if(_components, [](const Ref<T>& component) { return !component; });
  }

 private:
  std::vector<Ref<T>> _components;
};

}  // namespace Engine
