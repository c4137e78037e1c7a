/*
 * Stores the slots of a level in one flat list and resets them for each new solving. Rotation and
 * priority depend on the position alone, so Reset leaves them.
 */
#include "Builders/Edifice/LevelStructure.h"

namespace Kelbo::EdificeLevelEditor {

LevelStructure::LevelStructure(Vector3Int size, const std::vector<Module>& modules)
    : _size(size), _modules(modules) {
  for (const Module& module : modules) _allModuleIds.Add(module.id);
  _slots.reserve(size_t(size.x) * size_t(size.y) * size_t(size.z));
  // Must run in the order of IndexOf, z fastest.
  for (Vector3Int position : Vector3IntUtils::Range(size)) {
    const Vector3Int place = Vector3IntUtils::Modulo(position, slotsPerBlock);
    Slot& slot = _slots.emplace_back();
    slot.rotation = uint8_t(GetSlotRotation(position));
    slot.priority = uint8_t(Vector3IntUtils::RectilinearDistance(place, Vector3Int::One));
  }
  Reset();
}

void LevelStructure::Reset() {
  for (Slot& slot : _slots) {
    slot.compatibleModuleIds = _allModuleIds;
    slot.collapsedModuleId = slot.listIndex = -1;
    slot.isMarked = false;
  }
}

// Undoes IndexOf: with 9 x 24 x 9 slots, index 300 is column 33, thus (1, 9, 3).
Vector3Int LevelStructure::PositionOf(size_t index) const {
  const int column = int(index / size_t(_size.z));
  return {column / _size.y, column % _size.y, int(index % size_t(_size.z))};
}

const Module* LevelStructure::GetModule(Vector3Int position) const {
  const int id = GetSlot(position).collapsedModuleId;
  // An id must equal the module's place in the list.
  return id < 0 ? nullptr : &_modules[size_t(id)];
}

}  // namespace Kelbo::EdificeLevelEditor
