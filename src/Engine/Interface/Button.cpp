#include "Engine/Interface/Button.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/ButtonTaps.h"

namespace Engine {

void Button::Click() {
  if (!IsLive() || !IsInteractable()) return;
  // Buttons of a game have no listeners; its rules read them.
  if (const auto* taps = App::Current().FindSystem<ButtonTaps>(); taps && onClick.Count() > 0) taps->onTap();
  onClick();
}

}  // namespace Engine
