#pragma once

#include <memory>

#include "Catch/Core/IdleNum.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

class Currency;

// Currency flies between a place and the currency's bar.
struct CurrencyParticleInfo {
  std::shared_ptr<Currency> currency;
  IdleNum count;
  float speed = 0;  // see CurrencyParticleEvent
  Engine::Ref<Engine::SceneObject> transform;
  bool fromTransform = true;  // to the bar; else from it
};

}  // namespace Kelbo
