/*
 * Keeps an icon and a count in step with one currency's balance in the `Bank`. While enabled it
 * listens there, and a change makes it read the balance anew instead of using the amounts it is
 * handed. Disabling takes the listener off again.
 */
#include "Catch/Currency/CurrencyBar.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

static std::shared_ptr<Bank> TheBank() { return Engine::App::Current().assets.Get<Bank>(); }

void CurrencyBar::OnEnabled() {
  if (!_currency) return;
  _subscription = TheBank()->AddListener(_currency, *this,
                                         [this](const auto&, const IdleNum&, const IdleNum&) { Refresh(); });
  icon->sprite = _currency->icon;
  icon->color = _currency->color;
  Refresh();
}

void CurrencyBar::OnDisabled() {
  if (_currency) TheBank()->RemoveListener(_currency, _subscription);
}

void CurrencyBar::Refresh() const {
  std::string text = TheBank()->Get(_currency).ToString();
  // The limit follows the balance after a slash, so a maxGenerated of 5 ends the text in "/5".
  if (_currency->isGenerated) text += "/" + std::to_string(_currency->maxGenerated);
  countText->SetText(std::move(text));
}

}  // namespace Kelbo
