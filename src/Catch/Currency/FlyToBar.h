#pragma once

#include "Catch/Currency/Cost.h"
#include "Catch/Events/CatchEvents.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

// Shows that it was earned there: it flies to where its balance stands. The balance itself
// changes in the `Bank`.
void FlyToBar(const CostIdleNum& reward, Engine::SceneObject& from,
              float speed = CurrencyParticleEvent::fastSpeed);

}  // namespace Kelbo
