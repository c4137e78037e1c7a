/*
 * Moves its body in a straight line and deals damage to a player it touches. With the default
 * speed 4 and lifetime 3, a direction of length 1 carries it about 12 units; a longer direction
 * makes it faster.
 */
#include "Catch/Characters/CatchProjectile.h"

#include "Catch/Core/IPlayer.h"
#include "Engine/Core/App.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void CatchProjectile::Init(const Engine::Vector2& direction) {
  Object().Destroy(lifetime);
  _direction = direction;
}

void CatchProjectile::OnUpdate() {
  auto& body = Object().Require<Engine::RigidBody2D>();
  body.SetPosition(body.Position() + _direction * speed * Engine::App::Current().clock.DeltaTime());
}

void CatchProjectile::OnContactEnter(const Engine::Contact2D& contact) {
  auto* player = contact.other.Object().GetInParents<IPlayer>();
  // A further contact while the projectile is already dying deals no more damage.
  if (!player || IsDying()) return;
  player->ApplyDamage(damage);
  Object().Destroy();
}

}  // namespace Kelbo
