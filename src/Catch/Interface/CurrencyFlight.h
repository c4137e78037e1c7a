#pragma once

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class ParticleMover;
struct CurrencyParticleInfo;

// Lets it fly between its place and the one where it is counted.
void ShowCurrencyFlight(const CurrencyParticleInfo& info, ParticleMover& mover, Engine::SceneObject& counter);

}  // namespace Kelbo
