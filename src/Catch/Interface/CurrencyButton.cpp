/*
 * Shows a price and runs a callback when it is clicked. SetData stores the costs and repaints
 * through Refresh, which leaves the drawing of the costs to the virtual ShowCosts. OnUpdate
 * compares the bank's answer with the last one and repaints only when it has changed.
 */
#include "Catch/Interface/CurrencyButton.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

static bool CanPay(const std::vector<CostIdleNum>& costs) { return StateOf<Bank>()->CanSpend(costs); }

void CurrencyButton::SetData(std::vector<CostIdleNum> costs, bool isAvailable, std::function<void()> onBuy) {
  _costs = std::move(costs);
  _isAvailable = isAvailable;
  _onBuy = std::move(onBuy);
  Refresh();
}

void CurrencyButton::Refresh() {
  // ShowCosts reads the first cost, so an empty list must not reach it.
  if (_costs.empty()) return;
  _canPay = CanPay(_costs);
  background->color = _isAvailable && _canPay ? availableColor : unavailableColor;
  ShowCosts(_costs);
}

void CurrencyButton::OnUpdate() {
  if (CanPay(_costs) != _canPay) Refresh();
}

void CurrencyButton::ShowCosts(const std::vector<CostIdleNum>& costs) {
  const auto& [currency, amount] = costs[0];
  countText->color = CanPay(costs) ? sufficientColor : insufficientColor;
  // A price of zero shows the currency's title instead of the number; without a currency there is
  // only the number.
  countText->SetText(amount > IdleNum::zero || !currency ? amount.ToString() : currency->title);
  currencyIcon->Object().SetActive(currency && currency->icon);
  if (!currency) return;
  currencyIcon->sprite = currency->icon;
  currencyIcon->color = currency->color;
}

// Who lacks something learns how to get it.
void CurrencyButton::Click() const {
  if (!_isAvailable || !_onBuy) return;
  // Costs are tried one by one to find the first that is lacking, and that one is explained
  // instead of buying.
  for (const CostIdleNum& cost : _costs)
    if (!CanPay({cost})) return ExplainCurrency(cost.currency);
  // The copy keeps the callable alive if SetData replaces _onBuy while it runs.
  const auto onBuy = _onBuy;  // which may set the next price
  onBuy();
}

void MultiCurrencyButton::ShowCosts(const std::vector<CostIdleNum>& costs) {
  for (size_t i = 0; i < costsUIs.size(); ++i) {
    costsUIs[i]->Object().SetActive(i < costs.size());
    if (i < costs.size()) costsUIs[i]->SetCost(costs[i]);
  }
}

}  // namespace Kelbo
