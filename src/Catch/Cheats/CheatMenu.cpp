/*
 * Writes the region on the developers' card, hides the card while the region is empty, and
 * switches off cheat buttons on creation unless cheats are enabled.
 */
#include "Catch/Cheats/CheatMenu.h"

#include "Catch/Ads/RegionTierHandler.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

void CheatMenu::OnEnabled() {
  const auto* regions = RegionTierHandler::Instance();
  region->SetText(regions ? regions->region() : "");
  card->SetActive(!region->Text().empty());
}

void CheatButton::OnCreated() {
  if (!CheatMenu::cheatsEnabled) Object().SetActive(false);
}

}  // namespace Kelbo
