#pragma once

#include "Engine/Assets/Asset.h"

namespace Kelbo {

// State that outlives scenes. Everyone gets the one of its class with
// `app.assets.Get<CurrentGame>()`.
class StatefulObject : public Engine::Asset {
 public:
  using StartsEmpty = void;  // no designer has to declare it

  // Back to the start, for an app reload.
  virtual void Reload() {}
};

namespace StatefulObjectCache {
// Reloads all state, in the order in which it was declared.
void OnAppReload();
}  // namespace StatefulObjectCache

}  // namespace Kelbo
