#include "Behaviours/HealthProperties.h"

#include <algorithm>
#include <cmath>

#include "Behaviours/EffectProperties.h"
#include "Behaviours/GoalProperties.h"
#include "Behaviours/ParameterSetup.h"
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

void PropertyHealth::Describe(Engine::Fields<PropertyHealth>& f) {
  f.Base<Property>()
      .Bind("healthPoints", &PropertyHealth::_healthPoints)
      .Bind("deathEffect", &PropertyHealth::_deathEffect);
}
void InstancePropertyHealth::Describe(Engine::Fields<InstancePropertyHealth>& f) {
  f.Bind("healthPoints", &InstancePropertyHealth::_healthPoints)
      .Bind("deathEffect", &InstancePropertyHealth::_deathEffect)
      .Require<PropertyEffects>(&InstancePropertyHealth::_effects);
}

PropertyHealth::PropertyHealth() {
  guid = "dd0aae57-0df5-42ef-981f-6d98401d316e";
  handlerName = "Health";
  description = "Can be hurt and healed. Without health it is gone, and the player loses.";
  _healthPoints = AddParameter<NumberParameterType>("healthPoints", "Health", NumberBetween(1, 100, 3));
  _deathEffect = AddParameter<EffectParameterType>("deathEffect", "Effect at its end", Effect("smoke"));
}

void InstancePropertyHealth::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _maxHealth = Health();
}

void InstancePropertyHealth::SetHealth(float points) {
  const float current = Health();
  if (points <= current && !Engine::Approximately(_cooldown, 0)) return;
  if (points < current) _cooldown = damageCooldown;
  // An instance may have more of its own than others of its entity.
  _healthPoints.SetValue(std::trunc(std::clamp(points, 0.0f, std::max(_maxHealth, current))));
}

void InstancePropertyHealth::UpdateProperty(Game& game) {
  _cooldown = std::max(_cooldown - Engine::App::Current().clock.DeltaTime(), 0.0f);
  const bool isPlayer = IsPlayer(*this);
  if (_healthPoints.Value() > 0 || (isPlayer && game.IsOver())) return;
  _effects->PlayEffect(_deathEffect.get());
  if (isPlayer)
    LoseRun(game, "No health is left.");
  else
    game.GetStage()->Destroy(GetInstance());
}

// ---- Health that changes by itself

void PropertyHealthTimer::Describe(Engine::Fields<PropertyHealthTimer>& f) {
  f.Base<Property>()
      .Bind("amount", &PropertyHealthTimer::_amount)
      .Bind("interval", &PropertyHealthTimer::_interval)
      .Bind("timer", &PropertyHealthTimer::_timer);
}
void InstancePropertyHealthTimer::Describe(Engine::Fields<InstancePropertyHealthTimer>& f) {
  f.Bind("amount", &InstancePropertyHealthTimer::_amount)
      .Bind("interval", &InstancePropertyHealthTimer::_interval)
      .Bind("timer", &InstancePropertyHealthTimer::_timer)
      .Require<PropertyHealth>(&InstancePropertyHealthTimer::_health);
}

PropertyHealthTimer::PropertyHealthTimer() {
  guid = "2ef66869-192a-47ad-b5a4-68aa1fe2ed72";
  handlerName = "Health over Time";
  description = "Gets a little better, or worse, again and again.";
  _amount = AddParameter<NumberParameterType>("amount", "Health each time", NumberBetween(-10, 10, 1));
  _interval = AddParameter<NumberParameterType>("interval", "Every so many seconds", NumberBetween(1, 60, 5));
  _timer = AddParameter<NumberParameterType>("timer", "Seconds so far", InstanceTimer::SetUp);
}

void InstancePropertyHealthTimer::UpdateProperty(Game&) {
  if (!GetInstance().isStarted || _interval.Value() <= 0 || _amount.Value() == 0) return;
  if (_timer.IsOver(_interval.Value()) && _health) _health->SetHealth(_health->Health() + _amount.Value());
}

// ---- Pits

void PropertyDrown::Describe(Engine::Fields<PropertyDrown>& f) {
  f.Base<Property>().Bind("damage", &PropertyDrown::_damage).Bind("timer", &PropertyDrown::_timer);
}
void InstancePropertyDrown::Describe(Engine::Fields<InstancePropertyDrown>& f) {
  f.Bind("damage", &InstancePropertyDrown::_damage)
      .Bind("timer", &InstancePropertyDrown::_timer)
      .Require<PropertyHealth>(&InstancePropertyDrown::_health);
}

PropertyDrown::PropertyDrown() {
  guid = "2e859d23-b5d1-465f-a2b6-392ab258af16";
  handlerName = "Cannot Swim";
  description = "Loses health deep below the ground, as at the bottom of a lake.";
  _damage = AddParameter<NumberParameterType>("damage", "Health lost each second", [](auto& type) {
    type.minValue = 1;
    type.maxValue = 20;
    type.defaultValue = 1;
  });
  _timer = AddParameter<NumberParameterType>("timer", "Seconds so far", InstanceTimer::SetUp);
}

void InstancePropertyDrown::UpdateProperty(Game&) {
  if (GetTransform().Position().y >= pitThreshold)
    _timer.Begin();
  else if (_timer.IsOver(drownDuration) && _health)
    _health->SetHealth(_health->Health() - _damage);
}

// ---- Falling

void PropertyFall::Describe(Engine::Fields<PropertyFall>& f) {
  f.Base<Property>().Bind("height", &PropertyFall::_height);
}
void InstancePropertyFall::Describe(Engine::Fields<InstancePropertyFall>& f) {
  f.Bind("height", &InstancePropertyFall::_height);
}

PropertyFall::PropertyFall() {
  guid = "7cf8e394-0b67-4d4e-b628-dfc2ce257ae9";
  handlerName = "Can Fall Out";
  description = "Is gone when it falls out of the world. The player loses.";
  _height = AddParameter<NumberParameterType>("height", "Below this height", NumberBetween(-50, 50, -10));
}

void InstancePropertyFall::UpdateProperty(Game& game) {
  if (_height.Value() <= GetTransform().Position().y) return;
  if (IsPlayer(*this) && !game.IsOver())
    LoseRun(game, GetInstance().GetEntity().Title() + " fell out of the world.");
  else
    game.GetStage()->Destroy(GetInstance());
}

// ---- A limited time

void PropertyLifetime::Describe(Engine::Fields<PropertyLifetime>& f) {
  f.Base<Property>().Bind("time", &PropertyLifetime::_time).Bind("timer", &PropertyLifetime::_timer);
}
void InstancePropertyLifetime::Describe(Engine::Fields<InstancePropertyLifetime>& f) {
  f.Bind("time", &InstancePropertyLifetime::_time).Bind("timer", &InstancePropertyLifetime::_timer);
}

PropertyLifetime::PropertyLifetime() {
  guid = "cf98fbd7-7f20-4087-8866-8a28c4e8b465";
  handlerName = "Goes Away";
  description = "Is gone after a while.";
  _time = AddParameter<NumberParameterType>("time", "After so many seconds", NumberBetween(0.5f, 60, 5));
  _timer = AddParameter<NumberParameterType>("timer", "Seconds so far", InstanceTimer::SetUp);
}

void InstancePropertyLifetime::UpdateProperty(Game& game) {
  if (_timer.IsOver(_time.Value())) game.GetStage()->Destroy(GetInstance());
}

void RegisterHealthProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyHealth>("Health");
  assets.Declare<PropertyHealthTimer>("HealthTimer");
  assets.Declare<PropertyDrown>("Drown");
  assets.Declare<PropertyFall>("Fall");
  assets.Declare<PropertyLifetime>("Lifetime");
}

}  // namespace Kelbo
