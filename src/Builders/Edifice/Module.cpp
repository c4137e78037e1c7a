/*
 * Works out how the slots of a block are turned around its middle, and what this means for the
 * sides and the shape of a module.
 */
#include "Builders/Edifice/Module.h"

namespace Kelbo::EdificeLevelEditor {

int GetSlotRotation(Vector3Int slot) {
  constexpr int rotations[slotsPerBlock][slotsPerBlock] = {{0, 1, 1}, {0, 0, 2}, {3, 3, 2}};
  return rotations[slot.x % slotsPerBlock][slot.z % slotsPerBlock];
}

Direction ToModuleSide(int rotation, int gridDirection) {
  constexpr Direction sides[4][directionCount] = {{Right, Left, Up, Down, Forward, Back},
                                                  {Forward, Back, Up, Down, Left, Right},
                                                  {Left, Right, Up, Down, Back, Forward},
                                                  {Back, Forward, Up, Down, Right, Left}};
  return sides[rotation][gridDirection];
}

// For the corner slot (2, 0, 2) the rotation is 2, so at scale 4 the shape goes to (4, 0, 4) with
// a yaw of 180.
Module::Placement Module::GetPlacement(Vector3Int slot, int scale) {
  // Back into the block out of which the turn would take it.
  constexpr Vector3Int offsets[] = {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0}};
  const int rotation = GetSlotRotation(slot);
  const Vector3Int block(slot.x / slotsPerBlock, slot.y / slotsPerBlock, slot.z / slotsPerBlock);
  return {Engine::Vector3((block + offsets[rotation]) * scale), float(rotation) * 90};
}

}  // namespace Kelbo::EdificeLevelEditor
