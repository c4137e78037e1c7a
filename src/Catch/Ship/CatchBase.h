#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/IPlayer.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Rect.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class ParticleSystem;
class StateMachine;
class Template;
}  // namespace Engine

namespace Kelbo {

class Currency;
class IAdsButton;
class PlayerController;

// The player's ship. Whoever comes aboard pays in the hold and gets well again.
class CatchBase : public Engine::Component, public Engine::ContactListener2D {
 public:
  static CatchBase* Instance();
  Engine::Ref<Engine::SceneObject> tiersRoot;  // one child for each look
  float hpRegenRate = 0.25f;                   // of all hit points, a second
  Engine::Ref<Engine::SceneObject> respawnPoint;
  std::vector<Engine::Ref<Engine::StateMachine>> animators;  // "send"
  Engine::Ref<IAdsButton> adsButton;
  std::shared_ptr<Currency> coinType;  // that is reported
  std::shared_ptr<Engine::Template> dynamicParticlePrefab;
  Engine::Ref<Engine::SceneObject> upgradeParticle;

  Engine::Vector3 respawnLocation() const { return respawnPoint->transform.Position(); }
  // Each part of it takes what is in the basket.
  std::vector<Engine::Rect> Ground() const;
  void RefreshShipTier() const;
  void PlayUpgradeEffects() const;

  void OnCreated() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;
  void OnContactStay(const Engine::Contact2D& contact) override;

 private:
  static PlayerController* FindPlayer(const Engine::Contact2D& contact);
  void PayIn(PlayerController& player);
  void Report(const std::vector<CostIdleNum>& rewards) const;
  Engine::Routine FlyCargo(IPlayer::Cargo cargo, Engine::Ref<PlayerController> player) const;
  Engine::Routine FlyCurrencies(std::vector<CostIdleNum> rewards) const;

  double _startTime = 0;
};

// Shows the ship's new look, in the state for that.
class ShipTransformSequence : public Engine::Component {
 public:
  void OnEnabled() override { StartRoutine(Run()); }

 private:
  static Engine::Routine Run();
};

}  // namespace Kelbo
