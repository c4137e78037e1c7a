#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace Engine {

class Component;

// Calls the components of all scenes, phase by phase: by their class's order
// number, then in the order of first creation.
class ComponentRunner {
 public:
  void RunPhysicsStep();
  void RunUpdate();
  void RunLateUpdate();

 private:
  friend class Component;
  friend class SceneManager;
  using List = std::vector<Component*>;
  using Phase = std::map<int, List>;

  void Add(Component& component);
  void AddUnstarted(Component& component);
  // Forgets ended components, before their memory is freed.
  void Sweep();
  void StartNew();
  void Run(Phase& phase, void (Component::*callback)());

  Phase _steps;
  Phase _updates;
  Phase _lateUpdates;
  List _unstarted;
  int64_t _lastSerial = 0;
};

}  // namespace Engine
