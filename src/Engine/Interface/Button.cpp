#include "Engine/Interface/Button.h"

namespace Engine {

void Button::Click() {
  if (IsLive() && IsInteractable()) onClick();
}

}  // namespace Engine
