#pragma once

#include <vector>

#include "Builders/Edifice/IntSet.h"
#include "Builders/Edifice/Module.h"

namespace Kelbo::EdificeLevelEditor {

// A place for one module.
struct Slot {
  IntSet compatibleModuleIds;  // what is still possible here
  int collapsedModuleId = -1;  // what was chosen
  int listIndex = -1;          // among the undecided ones, while a solver runs
  uint8_t rotation = 0;
  uint8_t priority = 0;   // its distance from the middle of its block
  bool isMarked = false;  // waits for its neighbours to be looked at

  void Collapse(int moduleId) {
    compatibleModuleIds = {moduleId};
    collapsedModuleId = moduleId;
  }
};

// All slots of a level.
class LevelStructure {
 public:
  // In slots; the modules must outlive it.
  LevelStructure(Vector3Int size, const std::vector<Module>& modules);

  Vector3Int Size() const { return _size; }
  const std::vector<Module>& Modules() const { return _modules; }

  // Everything is possible again.
  void Reset();

  // x turns slowest, z fastest.
  size_t IndexOf(Vector3Int position) const {
    return (size_t(position.x) * size_t(_size.y) + size_t(position.y)) * size_t(_size.z) + size_t(position.z);
  }
  Vector3Int PositionOf(size_t index) const;
  Slot& GetSlot(Vector3Int position) { return _slots[IndexOf(position)]; }
  const Slot& GetSlot(Vector3Int position) const { return _slots[IndexOf(position)]; }
  std::vector<Slot>& Slots() { return _slots; }
  // Null while the slot is undecided.
  const Module* GetModule(Vector3Int position) const;

 private:
  Vector3Int _size;
  const std::vector<Module>& _modules;
  IntSet _allModuleIds;
  std::vector<Slot> _slots;
};

}  // namespace Kelbo::EdificeLevelEditor
