#pragma once

#include <memory>
#include <string>

#include "Catch/Core/ICatchInteractable.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class Skill;
class WeatherData;

enum class ObjectState { Active, Destroyed };
// What the player's hooks go for first.
enum class CatchPriority { Loot, Enemy, ResourceNode };

// How a catchable object shows that it is hit, caught, or not yet for this player.
class ISuckFeedback {
 public:
  virtual ~ISuckFeedback() = default;
  virtual void ApplyDamage(float damageInterval) = 0;
  virtual void OnDeath() = 0;
  virtual void ShowLocked() = 0;
};

// What the player's hooks can catch: creatures, resource nodes, loot.
class ISuckable : public ICatchInteractable {
 public:
  virtual std::string dataGuid() const = 0;  // under which it enters the cargo hold
  virtual Engine::SceneObject& go() const = 0;
  virtual ObjectState state() const = 0;  // a destroyed one is never a target
  virtual CatchPriority priority() const = 0;
  virtual std::shared_ptr<Skill> skillRequired() const { return nullptr; }
  virtual int skillRequiredLevel() const { return 0; }
  virtual ISuckFeedback& suckHandler() const = 0;
  virtual int interGroupPriority() const { return 0; }  // among equals of `priority`; higher is first
  virtual float currHP() const = 0;
  virtual float maxHP() const = 0;
  virtual float weight() const = 0;          // in the cargo hold
  virtual bool isSuckedIntoGun() const = 0;  // enters the hold when caught
  virtual bool autoProcess() const = 0;      // goes to the bank at once instead
  virtual int amount() const = 0;            // units for one catch
  virtual bool invulnerable() const { return false; }
  virtual float healthRemainingRatio() const { return currHP() / maxHP(); }
  virtual bool canSuck() const = 0;
  // In this weather the player's damage for it counts.
  virtual std::shared_ptr<WeatherData> weatherDamageOverride() const { return nullptr; }

  virtual void OnCatchBegin() {}
  virtual void OnCatchEnd() {}  // let go without being caught
  virtual void OnCaught() = 0;
  virtual void HookAttached() {}
  // From a hook, which does this every so many seconds.
  virtual void ApplyDamage(float damage, float damageInterval) = 0;
};

// While there is one in a creature's list it cannot be caught.
class ISuckPreventer {
 public:
  virtual ~ISuckPreventer() = default;
};

}  // namespace Kelbo
