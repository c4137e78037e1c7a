#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class NavigationSurface;
}

namespace Kelbo {

// Makes the navigation mesh anew around the current level, at most once a frame.
class NavigationRebuilder final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::NavigationRebuild;

  // ---- Set by the scene
  Engine::Ref<Engine::NavigationSurface> surface;
  Engine::Ref<RoomManager> roomManager;

  Engine::Event<> onRebuild;

  void RequestNavigationRebuild() { _needsRebuild = true; }
  // Requests wait while it is off.
  void SetRebuildEnabled(bool isEnabled) { _isRebuildEnabled = isEnabled; }

  void OnCreated() override;
  void OnLateUpdate() override;
  void OnDestroyed() override;

 private:
  SharedState<NavigationRebuilderReference> _reference;
  bool _needsRebuild = false;
  bool _isRebuildEnabled = true;
};

}  // namespace Kelbo
