/*
 * Opens or closes a hub button by its feature and shows a dot for news. Both are asked again on
 * every update, so an unlock needs no event.
 */
#include "Catch/Interface/HubButtons.h"

#include "Catch/Features/FeatureController.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

bool HubButtonContainer::ShowButton() const {
  return requiredFeature == Feature::None ||
         FeatureController::Instance()->IsFeatureUnlocked(requiredFeature);
}

void HubButtonContainer::OnCreated() {
  // Show uses this reference, so it has to be found first.
  _buttonComponent = button->GetInChildren<Engine::Button>(true);
  notification->SetActive(false);
  Show(false);
}

void HubButtonContainer::OnUpdate() {
  Show(ShowButton());
  notification->SetActive(ShowNotification());
}

void HubButtonContainer::Show(bool isOpen) const {
  if (_buttonComponent->IsInteractable() != isOpen) _buttonComponent->SetInteractable(isOpen);
  if (title) title->color = isOpen ? textEnabledColor : textDisabledColor;
  if (!hideObject) return;
  // Only the inner button is switched off; this container has to stay active to notice the unlock.
  button->SetActive(isOpen);
  auto& room = Object().GetOrAdd<Engine::LayoutElement>();
  if (room.IsIgnored() == isOpen) room.SetIgnored(!isOpen);
}

}  // namespace Kelbo
