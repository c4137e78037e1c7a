#include "Behaviours/HealthProperties.h"

#include <algorithm>
#include <cmath>

#include "Behaviours/EffectProperties.h"
#include "Behaviours/GoalProperties.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

bool IsPlayer(const InstanceProperty& property) {
  return property.GetInstance().GetEntity().HasProperty<PropertyTagPlayer>();
}

}  // namespace

// ---- Health

PropertyHealth::PropertyHealth()
    : PropertyFor("dd0aae57-0df5-42ef-981f-6d98401d316e", "Health",
                  "Can be hurt and healed. Without health it is gone, and the player loses.") {}

void InstancePropertyHealth::Describe(Engine::Fields<InstancePropertyHealth>& f) {
  f.Require<PropertyEffects>(&InstancePropertyHealth::_effects);
}

void InstancePropertyHealth::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _maxHealth = Health();
}

void InstancePropertyHealth::StartProperty(Game&) {
  if (ownHealth.Value() == 0) ownHealth.SetValue(healthPoints.Value());
}

void InstancePropertyHealth::SetHealth(float points) {
  const float current = Health();
  if (points <= current && !Engine::Approximately(_cooldown, 0)) return;
  if (points < current) _cooldown = damageCooldown;
  // Rules may have given it more than it can be healed to.
  healthPoints.SetValue(std::trunc(std::clamp(points, 0.0f, std::max(MaxHealth(), current))));
}

void InstancePropertyHealth::UpdateProperty(Game& game) {
  _cooldown = std::max(_cooldown - Engine::App::Current().clock.DeltaTime(), 0.0f);
  const bool isPlayer = IsPlayer(*this);
  if (healthPoints.Value() > 0 || (isPlayer && game.IsOver())) return;
  _effects->PlayEffect(deathEffect.Value().get());
  if (isPlayer)
    LoseRun(game, "No health is left.");
  else
    game.GetStage()->Destroy(GetInstance());
}

// ---- Health that changes by itself

PropertyHealthTimer::PropertyHealthTimer()
    : PropertyFor("2ef66869-192a-47ad-b5a4-68aa1fe2ed72", "Health over Time",
                  "Gets a little better, or worse, again and again.") {}

void InstancePropertyHealthTimer::Describe(Engine::Fields<InstancePropertyHealthTimer>& f) {
  f.Require<PropertyHealth>(&InstancePropertyHealthTimer::_health);
}

void InstancePropertyHealthTimer::UpdateProperty(Game&) {
  if (!GetInstance().isStarted || interval.Value() <= 0 || amount.Value() == 0) return;
  if (timer.IsOver(interval.Value()) && _health) _health->SetHealth(_health->Health() + amount.Value());
}

// ---- Pits

PropertyDrown::PropertyDrown()
    : PropertyFor("2e859d23-b5d1-465f-a2b6-392ab258af16", "Cannot Swim",
                  "Loses health deep below the ground, as at the bottom of a lake.") {}

void InstancePropertyDrown::Describe(Engine::Fields<InstancePropertyDrown>& f) {
  f.Require<PropertyHealth>(&InstancePropertyDrown::_health);
}

void InstancePropertyDrown::UpdateProperty(Game&) {
  if (GetTransform().Position().y >= pitThreshold)
    timer.Begin();
  else if (timer.IsOver(drownDuration) && _health)
    _health->SetHealth(_health->Health() - damage.Value());
}

// ---- Falling

PropertyFall::PropertyFall()
    : PropertyFor("7cf8e394-0b67-4d4e-b628-dfc2ce257ae9", "Can Fall Out",
                  "Is gone when it falls out of the world. The player loses.") {}

void InstancePropertyFall::UpdateProperty(Game& game) {
  if (height.Value() <= GetTransform().Position().y) return;
  if (IsPlayer(*this) && !game.IsOver())
    LoseRun(game, GetInstance().GetEntity().Title() + " fell out of the world.");
  else
    game.GetStage()->Destroy(GetInstance());
}

// ---- A limited time

PropertyLifetime::PropertyLifetime()
    : PropertyFor("cf98fbd7-7f20-4087-8866-8a28c4e8b465", "Goes Away", "Is gone after a while.") {}

void InstancePropertyLifetime::StartProperty(Game& game) { _startTime = game.Now(); }
void InstancePropertyLifetime::UpdateProperty(Game& game) {
  if (Number(game.Now()) > _startTime + time.Value()) game.GetStage()->Destroy(GetInstance());
}

void RegisterHealthProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyHealth>("Health");
  assets.Declare<PropertyHealthTimer>("HealthTimer");
  assets.Declare<PropertyDrown>("Drown");
  assets.Declare<PropertyFall>("Fall");
  assets.Declare<PropertyLifetime>("Lifetime");
}

}  // namespace Kelbo
