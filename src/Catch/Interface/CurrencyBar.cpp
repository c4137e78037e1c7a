/*
 * Keeps a label in step with one balance in the bank. While a bar is enabled it listens to the
 * bank for its currency and to the particle channel for currency in flight; disabling it ends
 * both. The currency therefore has to be set before the bar is enabled, and ShowAll keeps to that
 * order.
 */
#include "Catch/Interface/CurrencyBar.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CurrencyFlight.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo {

static std::shared_ptr<Bank> TheBank() { return StateOf<Bank>(); }

static std::shared_ptr<CurrencyParticleEvent> ParticleChannel() {
  return Engine::App::Current().assets.Get<CurrencyParticleEvent>();
}

void ExplainCurrency(const std::shared_ptr<Currency>& currency) {
  if (currency && currency->popupData)
    PopupHandler::Instance()->RequestPopup<CurrencyInfoPopup>(currency->popupData);
}

void CurrencyBar::ShowAll(Engine::SceneObject& root,
                          const std::vector<std::shared_ptr<Currency>>& currencies) {
  const std::vector<CurrencyBar*> bars = root.AllInChildren<CurrencyBar>(true);
  // Every bar is hidden before any gets a new currency, because OnDisabled unsubscribes with the
  // currency held at that moment. With four bars and two currencies, the last two bars stay
  // hidden.
  for (CurrencyBar* bar : bars) bar->Object().SetActive(false);
  for (size_t i = 0; i < std::min(bars.size(), currencies.size()); ++i) {
    bars[i]->SetCurrency(currencies[i]);
    bars[i]->Object().SetActive(true);
  }
}

void CurrencyBar::OnEnabled() {
  // A bar without a currency subscribes to nothing, and OnDisabled has the same check to match.
  if (!_currency) return;
  _subscription = TheBank()->AddListener(_currency, *this,
                                         [this](const auto&, const IdleNum&, const IdleNum&) { Refresh(); });
  _particles = ParticleChannel()->AddListener(
      *this, [this](const CurrencyParticleInfo& info) { OnCurrencyParticleEvent(info); });
  icon->sprite = _currency->icon;
  icon->color = _currency->color;
  Refresh();
}

void CurrencyBar::OnDisabled() {
  if (!_currency) return;
  TheBank()->RemoveListener(_currency, _subscription);
  ParticleChannel()->RemoveListener(_particles);
}

void CurrencyBar::OnCurrencyParticleEvent(const CurrencyParticleInfo& info) const {
  // The channel carries all currencies, so each bar picks out its own.
  if (info.currency == _currency && particleMover) ShowCurrencyFlight(info, *particleMover, Object());
}

void CurrencyBar::Refresh() const {
  std::string text = TheBank()->Get(_currency).ToString();
  // A balance of 5 with a maxGenerated of 20 reads "5/20".
  if (_currency->isGenerated) text += "/" + std::to_string(_currency->maxGenerated);
  countText->SetText(std::move(text));
}

}  // namespace Kelbo
