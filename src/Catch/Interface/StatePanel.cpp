#include "Catch/Interface/StatePanel.h"

#include "Catch/Currency/CurrencyBar.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void StatePanel::SetupCurrencies() const {
  if (currencyRoot) CurrencyBar::ShowAll(*currencyRoot, currencies);
}

}  // namespace Kelbo
