#include "Behaviours/NavigationProperties.h"

#include "Behaviours/ControlProperties.h"
#include "Behaviours/ControllableProperty.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/Presence.h"
#include "Behaviours/PushableProperty.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Navigation/NavigationObstacle.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Foundation/SceneObjectUtils.h"
#include "Runtime/NavigationRebuilder.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

// ---- Navigation

PropertyNavigation::PropertyNavigation()
    : PropertyFor("44bb8c37-5131-4b48-b2b0-2b7ce8035330", "Path Finder",
                  "Finds its way to where rules send it.") {}
void InstancePropertyNavigation::Describe(Engine::Fields<InstancePropertyNavigation>& f) {
  f.Require<PropertyControllable>(&InstancePropertyNavigation::_controllable)
      .IfPresent<PropertyControl>(&InstancePropertyNavigation::_control);
}

void InstancePropertyNavigation::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _agent = &Object().GetOrAdd<Engine::NavigationAgent>();
  _agent->stoppingDistance = stoppingDistance;
}

void InstancePropertyNavigation::StartProperty(Game&) {
  _isWalking = false;
  _mustResume = isSent.Value();
  if (const auto& live = rebuilder->Reference())
    live->onRebuild.Add(*this, [this] {
      if (isSent.Value()) SetDestination(destination.Value());
    });
}
void InstancePropertyNavigation::StopProperty() {
  if (const auto& live = rebuilder->Reference()) live->onRebuild.Remove(*this);
}

void InstancePropertyNavigation::SetDestination(Vector3 target) {
  _isWalking = _agent->SetDestination(target);
  destination.SetValue(_agent->Destination());
  isSent.SetValue(_isWalking);
  if (_isWalking) _agent->SetStopped(false);
  _mustResume = false;
}

// The ways of this world may not be known yet: then it goes on when they are.
void InstancePropertyNavigation::Resume() {
  _mustResume = false;
  if (_agent->FindPath(destination.Value()) != Engine::PathStatus::Invalid)
    SetDestination(destination.Value());
}

bool InstancePropertyNavigation::CanReachDestination(Vector3 target) const {
  return _agent->FindPath(target) == Engine::PathStatus::Complete;
}

void InstancePropertyNavigation::UpdateProperty(Game&) {
  _isWalking ? Walk() : Rest();
  _agent->SetPosition(GetTransform().Position());
  if (_mustResume) Resume();
}

void InstancePropertyNavigation::Walk() {
  const Vector3 velocity = _agent->DesiredVelocity();
  const Vector2 direction = Vector2(velocity.x, velocity.z).Normalized();
  _controllable->Move(direction * speed.Value());
  _controllable->SetForward(direction);
  if (Vector3::Distance(_agent->Destination(), GetTransform().Position()) >= stoppingDistance) return;
  _agent->SetStopped(true);
  _isWalking = false;
  isSent.SetValue(false);
}

// Who is not sent stands still, whatever else he can; but the player may always steer.
void InstancePropertyNavigation::Rest() {
  if (_control) return;
  const Vector3 forward = GetTransform().Forward();
  _controllable->Move({});
  _controllable->SetForward({forward.x, forward.z});
}

// ---- NavigationObstacle

PropertyNavigationObstacle::PropertyNavigationObstacle()
    : PropertyFor("386fcc7d-ae3b-4ea7-b4b3-8fc4f47d7b87", "Blocks paths", "Path finders walk around it.") {}
void InstancePropertyNavigationObstacle::Describe(Engine::Fields<InstancePropertyNavigationObstacle>& f) {
  f.IfPresent<PropertyPushable>(&InstancePropertyNavigationObstacle::_pushable)
      .IfPresent<PropertyControllable>(&InstancePropertyNavigationObstacle::_controllable)
      .IfPresent<PropertyNavigation>(&InstancePropertyNavigationObstacle::_navigation)
      .Require<CollisionsProperty>(&InstancePropertyNavigationObstacle::_collisions)
      .Require<SkinProperty>(&InstancePropertyNavigationObstacle::_skin);
}

void InstancePropertyNavigationObstacle::OnInitialized() {
  _obstacle = &Object().GetOrAdd<Engine::NavigationObstacle>();
  _modifier = &Object().GetOrAdd<Engine::NavigationExclusion>();
  SetState(ObstacleState::Ignore);
}

void InstancePropertyNavigationObstacle::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  if (forceNotObstacle.Value()) return;
  Engine::SceneObject* skin = _skin ? _skin->CurrentSkinInstance() : nullptr;
  const bool isSkinChanged = _currentSkin != skin;
  _currentSkin = skin;
  if (isSkinChanged && skin) FitToSkin();
  CheckAndRebuild(isSkinChanged);
}

void InstancePropertyNavigationObstacle::UpdateProperty(Game&) {
  if (forceNotObstacle.Value()) return;
  CheckAndRebuild(false);
  if (_currentObstacleState == ObstacleState::Static) FollowMoves();
}

// A gate that a rule moves aside leaves the way free, as soon as it has come to rest.
void InstancePropertyNavigationObstacle::FollowMoves() {
  const std::pair now(GetTransform().Position(), GetTransform().WorldScale());
  const bool rests = std::exchange(_last, now) == now;
  if (!_known) _known = now;
  if (!rests || *_known == now) return;
  _known = now;
  Rebuild();
}

// Nobody updates it any more, so these look by themselves.
void InstancePropertyNavigationObstacle::TogglePropertyEnabled(bool) {
  if (!forceNotObstacle.Value()) CheckAndRebuild(false);
}
void InstancePropertyNavigationObstacle::OnInstanceDestroyed() {
  if (!forceNotObstacle.Value()) CheckAndRebuild(false);
}
void InstancePropertyNavigationObstacle::RemoveProperty() {
  const bool wasStatic = _currentObstacleState == ObstacleState::Static;
  SetState(ObstacleState::Ignore);
  if (wasStatic) Rebuild();
}

void InstancePropertyNavigationObstacle::FitToSkin() {
  const Engine::Bounds bounds = CalculateColliderBounds(*_currentSkin);
  _obstacle->center = bounds.center;
  _obstacle->size = bounds.Size();
}

// Who walks by itself must not stand in its own way.
InstancePropertyNavigationObstacle::ObstacleState InstancePropertyNavigationObstacle::NextState() const {
  if (!PresenceOf(GetInstance()).blocksPaths) return ObstacleState::Ignore;
  if (_navigation || (_collisions && _collisions->IsTrigger())) return ObstacleState::Ignore;
  return _controllable || _pushable ? ObstacleState::Dynamic : ObstacleState::Static;
}

void InstancePropertyNavigationObstacle::SetState(ObstacleState state) {
  _currentObstacleState = state;
  if (state == ObstacleState::None) return;
  _obstacle->SetEnabled(state == ObstacleState::Dynamic);
  _modifier->SetEnabled(state != ObstacleState::Static);
}

void InstancePropertyNavigationObstacle::CheckAndRebuild(bool isSkinChanged) {
  const ObstacleState state = NextState();
  const bool isStateChanged = state != _currentObstacleState;
  const bool wasStatic = _currentObstacleState == ObstacleState::Static;
  if (isStateChanged) SetState(state);
  if (!isStateChanged && (!isSkinChanged || state == ObstacleState::Ignore)) return;
  // Those that move are no part of the mesh.
  if (state == ObstacleState::Ignore && !wasStatic) return;
  Rebuild();
}

void InstancePropertyNavigationObstacle::Rebuild() const {
  if (const auto& rebuilder = reference->Reference()) rebuilder->RequestNavigationRebuild();
}

void RegisterNavigationProperties(Engine::AssetStore& assets) {
  const auto rebuilder = assets.Get<NavigationRebuilderReference>();
  assets.Declare<PropertyNavigation>("Navigation",
                                     [&](PropertyNavigation& kind) { kind.rebuilder = rebuilder; });
  assets.Declare<PropertyNavigationObstacle>(
      "NavigationObstacle", [&](PropertyNavigationObstacle& kind) { kind.reference = rebuilder; });
}

}  // namespace Kelbo
