#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Frame.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Core/Trackable.h"

namespace Engine {

class App;
class Scene;
class SceneObject;
class Transform;

// What gives a scene object its behaviour. Callbacks come in the order in which
// they stand here; each one's error is logged and stops nothing else. Overrides
// are public.
class Component : public Trackable {
 public:
  // Once, when its object is first active in the scene; the component's own
  // switch does not matter.
  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  // Once, before its first physics step or frame.
  virtual void OnStart() {}
  virtual void OnPhysicsStep() {}
  virtual void OnUpdate() {}
  virtual void OnLateUpdate() {}
  virtual void OnDisabled() {}
  // Only if it was created.
  virtual void OnDestroyed() {}

  // The object came under another parent, or got, lost, moved, showed or hid a child.
  virtual void OnParentChanged() {}
  virtual void OnChildrenChanged() {}

  // A class that has to run before or after others in a phase hides these.
  static constexpr int updateOrder = 0;
  static constexpr LateOrder lateOrder = LateOrder::Others;

  // Not yet known in the constructor.
  SceneObject& Object() const { return *_object; }
  Transform& GetTransform() const;
  Scene& GetScene() const;

  // Its own switch; what it does also depends on its object.
  bool IsEnabled() const { return _enabled; }
  void SetEnabled(bool enabled);
  // Switched on, on an object that is active in the scene and not being
  // destroyed: only then is it drawn, hit, laid out and called.
  bool IsLive() const;
  // Destroyed, but still there until the end of the frame.
  bool IsDying() const;

  // Removes only this component, at the end of the frame or at once.
  void Destroy();
  void DestroyNow();

  // Runs it to its first wait. It ends when this component is disabled or destroyed.
  Routine StartRoutine(Routine routine);
  void StopRoutines();

 private:
  friend class SceneObject;
  friend class ComponentRunner;
  friend class SceneManager;
  enum Phases : uint8_t { StepPhase = 1, UpdatePhase = 2, LatePhase = 4 };

  void RefreshActivity();
  void Create();
  void SwitchOff();
  void CallDestroyed();
  // Calls back; an error is logged and stops nothing else.
  template <class Call>
  void Guarded(Call call) {
    try {
      call();
    } catch (...) {
      LogCurrentException();
    }
  }
  void LogCurrentException() const;

  SceneObject* _object = nullptr;
  std::vector<std::shared_ptr<RoutineState>> _routines;
  int64_t _serial = 0;
  int _updateOrder = 0;
  LateOrder _lateOrder = LateOrder::Others;
  uint8_t _phases = 0;
  bool _enabled = true;
  bool _dying = false;
  bool _created = false;
  bool _on = false;  // between OnEnabled and OnDisabled
  bool _started = false;
};

}  // namespace Engine
