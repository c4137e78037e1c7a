/*
 * Opens popups on a shared layer and hides the layer once it is empty. A request clears the
 * balances, instantiates the template and lets the data fill it in.
 */
#include "Catch/Interface/PopupHandler.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/PopupData.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void PopupHandler::Initialize() {
  content->SetActive(false);
  ClearCurrencies();
}

Engine::SceneObject& PopupHandler::Open(const std::shared_ptr<const SimplePopupData>& data) {
  if (!data || !data->prefab)
    throw Engine::MissingObjectError("There is no data or template for this popup.");
  // Cleared before the popup exists, so the caller sets its currencies after the request.
  ClearCurrencies();
  content->SetActive(true);
  Engine::SceneObject& popup = data->prefab->Instantiate(content.Get());
  CatchKit::AddClickSounds(popup);
  try {
    data->InitialisePopup(popup);
  } catch (...) {
    popup.Destroy();  // nobody could close it
    throw;
  }
  return popup;
}

void PopupHandler::SetCurrencies(std::vector<std::shared_ptr<Currency>> currencies) {
  // Removed before the bars are dealt out, so a hidden currency takes up no bar.
  std::erase_if(currencies, [](const auto& currency) { return currency->isHidden; });
  CurrencyBar::ShowAll(*currencyRoot, currencies);
}

void PopupHandler::OnUpdate() {
  // Popups destroy themselves without telling this handler, so it watches for the last child to
  // go.
  if (!content->IsActive() || !content->Children().empty()) return;
  content->SetActive(false);
  ClearCurrencies();
}

}  // namespace Kelbo
