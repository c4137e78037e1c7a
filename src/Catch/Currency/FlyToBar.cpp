/*
 * Packs a reward, its starting object and a speed into one event, and leaves the flight to whoever
 * listens to that channel.
 */
#include "Catch/Currency/FlyToBar.h"

#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Engine/Assets/AssetStore.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

void FlyToBar(const CostIdleNum& reward, Engine::SceneObject& from, float speed) {
  Assets().Get<CurrencyParticleEvent>()->Invoke({reward.currency, reward.amount, speed, &from, true});
}

}  // namespace Kelbo
