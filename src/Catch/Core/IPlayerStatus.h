#pragma once

#include "Catch/Core/IPlayer.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

// What the screens show of the player, and ask of it.
class IPlayerStatus {
 public:
  static IPlayerStatus* Instance() { return Engine::App::Current().scenes.FindFirst<IPlayerStatus>(); }
  virtual ~IPlayerStatus() = default;
  virtual float currHP() const = 0;
  virtual float maxHP() const = 0;
  virtual float totalCargo() const = 0;  // weight
  virtual float capacity() const = 0;
  virtual const IPlayer::Cargo& currentCargo() const = 0;
  // Why the nearest catch stays where it is.
  virtual bool showNotEnoughSpace() const = 0;
  virtual bool showNotEnoughCapacity() const = 0;

  // Back to the ship, with an empty hold.
  virtual void Unstick() = 0;
};

}  // namespace Kelbo
