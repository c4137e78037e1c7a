#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Kelbo {

class ParticleMover;
struct CurrencyParticleInfo;

// The player's level, and how near the next one is.
class LevelBar : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> countText, xpText;
  Engine::Ref<Engine::Image> xpFill;
  Engine::Ref<ParticleMover> particleMover;
  Engine::Ref<Engine::SceneObject> particlePoint;  // where experience lands

  void UpdateCount() const;
  void Explain() const;  // what is missing, and where it comes from

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void OnCurrencyParticleEvent(const CurrencyParticleInfo& info) const;

  Engine::Subscription _balance = 0, _particles = 0;
};

}  // namespace Kelbo
