#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "Behaviours/ParameterSetup.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
class NavigationAgent;
class NavigationExclusion;
class NavigationObstacle;
}  // namespace Engine

// Characters that know the way, and what stands in it.
namespace Kelbo {

class InstanceCollisions;
class InstancePropertyControl;
class InstancePropertyControllable;
class InstancePropertyPushable;
class InstanceSkin;

// Declares the kinds of this file.
void RegisterNavigationProperties(Engine::AssetStore& assets);

struct NavigationSettings {
  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 20, 3)};
  // Rules may send it only once: it remembers that after a checkpoint, or back in its world.
  Setting<Engine::Vector3> destination{"destination", "Sent to", Memory(Engine::Vector3())};
  Setting<bool> isSent{"isSent", "Is on its way", Memory(false)};
  float stoppingDistance = 0.5f;
  std::shared_ptr<NavigationRebuilderReference> rebuilder;
};
// Walks to where it is sent.
class InstancePropertyNavigation final : public InstanceProperty, public NavigationSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyNavigation>& f);

  // It goes as near as it can; where there is no way at all it stays.
  void SetDestination(Engine::Vector3 target);
  bool CanReachDestination(Engine::Vector3 target) const;

  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void UpdateProperty(Game& game) override;

 private:
  void Resume();
  void Walk();
  void Rest();

  Engine::Ref<InstancePropertyControllable> _controllable;
  Engine::Ref<InstancePropertyControl> _control;
  Engine::Ref<Engine::NavigationAgent> _agent;
  bool _isWalking = false;
  bool _mustResume = false;
};
class PropertyNavigation final : public PropertyFor<InstancePropertyNavigation, NavigationSettings> {
 public:
  PropertyNavigation();
};

struct NavigationObstacleSettings {
  SharedSetting<bool> forceNotObstacle{"forceNotObstacle", "Path finders ignore it"};
  std::shared_ptr<NavigationRebuilderReference> reference;
};
// Whether walkers go over an instance, around it, or through it.
class InstancePropertyNavigationObstacle final : public InstanceProperty, public NavigationObstacleSettings {
 public:
  enum class ObstacleState { None, Ignore, Static, Dynamic };
  static void Describe(Engine::Fields<InstancePropertyNavigationObstacle>& f);

  ObstacleState CurrentObstacleState() const { return _currentObstacleState; }

  void OnInitialized() override;
  void OnInstanceReloaded() override;
  void UpdateProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnInstanceDestroyed() override;
  void RemoveProperty() override;

 private:
  ObstacleState NextState() const;
  void SetState(ObstacleState state);
  void FitToSkin();
  void CheckAndRebuild(bool isSkinChanged);
  void FollowMoves();
  void Rebuild() const;

  Engine::Ref<InstancePropertyPushable> _pushable;
  Engine::Ref<InstancePropertyControllable> _controllable;
  Engine::Ref<InstancePropertyNavigation> _navigation;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstanceSkin> _skin;
  Engine::Ref<Engine::NavigationObstacle> _obstacle;
  Engine::Ref<Engine::NavigationExclusion> _modifier;
  Engine::Ref<Engine::SceneObject> _currentSkin;
  ObstacleState _currentObstacleState = ObstacleState::None;
  // Its place and size as the mesh knows them, and in the last frame.
  std::optional<std::pair<Engine::Vector3, Engine::Vector3>> _known;
  std::pair<Engine::Vector3, Engine::Vector3> _last;
};
class PropertyNavigationObstacle final
    : public PropertyFor<InstancePropertyNavigationObstacle, NavigationObstacleSettings> {
 public:
  PropertyNavigationObstacle();
};

}  // namespace Kelbo
