/*
 * Gives the object's rectangle less the inset, and reports being switched on or off as a change of
 * the interface's structure.
 */
#include "Engine/Interface/Mask.h"

#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"

namespace Engine {

Rect Mask::Area() const {
  Rect rect = RectTransform::Of(Object())->GetRect();
  // With an inset of 10, a width of 100 becomes 80.
  return {rect.x + inset, rect.y + inset, rect.width - 2 * inset, rect.height - 2 * inset};
}

void Mask::OnEnabled() { InterfaceSystem::MarkStructureChanged(); }
void Mask::OnDisabled() { InterfaceSystem::MarkStructureChanged(); }

}  // namespace Engine
