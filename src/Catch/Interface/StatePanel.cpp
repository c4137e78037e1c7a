/*
 * Fills a panel's balances if it has a root for them, and scrolls the view around a list back to
 * its top.
 */
#include "Catch/Interface/StatePanel.h"

#include "Catch/Interface/CurrencyBar.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void StatePanel::SetupCurrencies() const {
  if (currencyRoot) CurrencyBar::ShowAll(*currencyRoot, currencies);
}

void StatePanel::ShowFromTop(const Engine::SceneObject& list) {
  if (auto* view = list.GetInParents<Engine::ScrollView>()) view->SetVerticalPosition(1);
}

}  // namespace Kelbo
