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

Engine::AssetStore& KeptState();

template <std::derived_from<StatefulObject> T>
std::shared_ptr<T> StateOf() {
  return KeptState().Get<T>();
}

namespace StatefulObjectCache {
// Reloads all state, in the order in which it was declared.
void OnAppReload();
}  // namespace StatefulObjectCache

}  // namespace Kelbo
