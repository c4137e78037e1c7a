#pragma once

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CameraManager;
class EffectsPool;
class GameController;
class NavigationRebuilder;
class RoomManager;

// Through this, one scene object is found by all others. It publishes itself when
// it is created; the reference is absent while there is none.
template <class T>
class ScriptableReference : public StatefulObject {
 public:
  const Engine::Ref<T>& Reference() const { return _ref; }
  void Initialize(Engine::Ref<T> reference) { _ref = reference; }
  void Clear() { _ref = nullptr; }

 private:
  Engine::Ref<T> _ref;
};

class CameraManagerReference : public ScriptableReference<CameraManager> {};
class EffectsPoolReference : public ScriptableReference<EffectsPool> {};
class GameControllerReference : public ScriptableReference<GameController> {};
class NavigationRebuilderReference : public ScriptableReference<NavigationRebuilder> {};
class RoomManagerReference : public ScriptableReference<RoomManager> {};

}  // namespace Kelbo
