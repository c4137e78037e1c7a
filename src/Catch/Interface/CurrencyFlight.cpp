/*
 * Turns a currency event into a limited number of particles that fly to or from the counter.
 */
#include "Catch/Interface/CurrencyFlight.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Engine/Scene/Template.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo {

void ShowCurrencyFlight(const CurrencyParticleInfo& info, ParticleMover& mover,
                        Engine::SceneObject& counter) {
  if (!info.transform || !info.currency->particlePrefab) return;
  constexpr int most = 20;
  // A count of 7 gives 7 particles; 20, 5000 or a negative count gives 20. ToInt therefore only
  // sees small numbers.
  const bool isFew = info.count >= 0 && info.count < most;
  mover.SetSpeed(info.speed);
  mover.SetParticleCount(isFew ? info.count.ToInt() : most);
  Engine::SceneObject& place = *info.transform;
  // With fromTransform the place is the start, otherwise the counter is.
  mover.CreateParticles(info.fromTransform ? place : counter, info.fromTransform ? counter : place, counter,
                        *info.currency->particlePrefab);
}

}  // namespace Kelbo
