#pragma once

#include <concepts>
#include <memory>

#include "Engine/Assets/AssetStore.h"

namespace Kelbo {

// State that outlives scenes. Everyone gets the one of its class with `StateOf<CurrentGame>()`;
// what a designer declares is asked for with `assets.Get<ColorLibrary>()`.
class StatefulObject : public Engine::Asset {
 public:
  using StartsEmpty = void;  // no designer has to declare it

  // Back to the start, for an app reload.
  virtual void Reload() {}
};

// What designers declare, and all state: `Assets().Get<ColorLibrary>()`.
Engine::AssetStore& Assets();

template <std::derived_from<StatefulObject> T>
std::shared_ptr<T> StateOf() {
  return Assets().Get<T>();
}

// The same as a member, found when it is first used: `SharedState<Bank> _bank;`.
template <class T>
class SharedState {
 public:
  const std::shared_ptr<T>& Pointer() const {
    if (!_state) _state = StateOf<T>();
    return _state;
  }
  T& operator*() const { return *Pointer(); }
  T* operator->() const { return Pointer().get(); }
  operator const std::shared_ptr<T>&() const { return Pointer(); }

 private:
  mutable std::shared_ptr<T> _state;
};

namespace StatefulObjectCache {
// Reloads all state, in the order in which it was declared.
void OnAppReload();
}  // namespace StatefulObjectCache

}  // namespace Kelbo
