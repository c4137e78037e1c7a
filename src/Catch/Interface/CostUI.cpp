/*
 * Fills one row with a picture, an amount and a colour. Each setter puts up the picture first and
 * writes the amount after it. Only a cost asks the bank whether the player can pay; rewards and
 * creatures take the sufficient colour.
 */
#include "Catch/Interface/CostUI.h"

#include "Catch/Characters/EnemyData.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

static std::string Progress(const std::string& done, const std::string& required) {
  return done + "/" + required;
}

void CostUI::ShowCurrency(const std::shared_ptr<Currency>& currency) {
  _currency = currency;
  icon->sprite = currency->icon;
  icon->color = currency->color;
  if (title) title->SetText(currency->title);
}

void CostUI::Explain() const { ExplainCurrency(_currency); }

void CostUI::ShowComplete(bool isComplete) {
  if (complete) complete->SetActive(showCompleteState && isComplete);
}

void CostUI::SetCost(const CostIdleNum& cost) {
  ShowCurrency(cost.currency);
  text->SetText(cost.amount.ToString());
  // Checked once: a later change of the balance does not recolour the row until SetCost is called
  // again.
  const bool canPay = StateOf<Bank>()->CanSpend(cost);
  text->color = canPay ? sufficientColor : insufficientColor;
}

void CostUI::SetReward(const CostIdleNum& cost) {
  ShowCurrency(cost.currency);
  text->SetText(cost.amount == -1 ? "?" : cost.amount.ToString());
  text->color = sufficientColor;
  ShowComplete(cost.amount == 0);
}

// The shorter form writes the missing amount, so the progress has to come after it. With 12
// missing of 30, counting up gives "18/30".
void CostUI::SetReward(const CostIdleNum& missing, const IdleNum& required) {
  SetReward(missing);
  if (countUp) text->SetText(Progress((required - missing.amount).ToString(), required.ToString()));
}

void CostUI::SetEnemy(const EnemyData& enemy, int missing, int required) {
  icon->sprite = enemy.icon;
  // Removes the tint that a currency may have left on the icon.
  icon->color = Engine::Color::White;
  text->SetText(countUp ? Progress(std::to_string(required - missing), std::to_string(required))
                        : std::to_string(missing));
  text->color = sufficientColor;
  ShowComplete(missing == 0);
}

}  // namespace Kelbo
