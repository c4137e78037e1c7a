/*
 * Fills in the popups' labels and closes them. Init writes the data's texts into whichever labels
 * the template supplied, and FormatBody can rewrite the body later. Close runs the chosen action
 * and then destroys the popup, at most once.
 */
#include "Catch/Interface/Popups.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/PopupData.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Format.h"
#include "Foundation/AsyncUtils.h"

namespace Kelbo {

static void SetText(const Engine::Ref<Engine::Label>& label, const std::string& text) {
  if (label) label->SetText(text);
}

// ---- Questions

void SimplePopup::Init(const SimplePopupData& data) {
  // Kept unformatted, so that FormatBody can be called repeatedly and finds its placeholders each
  // time.
  _bodyFormat = data.body;
  SetText(header, data.header);
  ShowBody(data.body);
  SetText(confirmButtonText, data.confirmButton);
  ShowIcon(data.icon);
}

void SimplePopup::ShowIcon(const std::shared_ptr<Engine::Sprite>& sprite) {
  if (picture) picture->SetActive(sprite != nullptr);
  if (icon) icon->sprite = sprite;
}

void SimplePopup::ShowBody(const std::string& text) {
  if (!body) return;
  body->SetText(text);
  // An empty body is switched off, and a later text brings it back.
  body->Object().SetActive(!text.empty());
}

void SimplePopup::FormatBody(const std::vector<std::string>& texts) {
  // With the body "You won {0} cards" and the text "5", the label reads "You won 5 cards".
  const std::vector<Engine::FormatArgument> arguments(texts.begin(), texts.end());
  ShowBody(Engine::FormatSpan(_bodyFormat, arguments));
}

static double Now() { return Engine::App::Current().clock.UnscaledTime(); }
SimplePopup::SimplePopup() : _openTime(Now()) {}

void SimplePopup::Close(const Engine::Event<>* action) {
  // Ignores a tap that comes too soon after opening. If shortestTime were 0.5, a call after 0.3
  // would do nothing and one after 0.6 would close the popup.
  if (_isClosed || Now() - _openTime < shortestTime) return;
  // Set before the action runs, so an action that closes this popup again has no second effect.
  _isClosed = true;
  // Whatever goes wrong in it, the popup must not stay in the way.
  if (action) SafeInvoke(*action);
  Object().Destroy();
}

void YesNoPopup::Init(const YesNoPopupData& data) {
  SetText(cancelText, data.cancelText);
  SimplePopup::Init(data);
}

// ---- Currencies

void CurrencyInfoPopup::Init(const CurrencyInfoPopupData& data) {
  SimplePopup::Init(data);
  // Unlike the labels of a simple popup, these four are required and are used without a check.
  howToGetTitle->color = usedForTitle->color = data.titleColor;
  if (icon) icon->color = data.titleColor;
  howToGet->SetText(data.howToGet);
  usedFor->SetText(data.usedFor);
}

void WildcardInfoPopup::ShowBalances() {
  if (!currencies.empty()) ShowIcon(currencies[0]->icon);
  const auto rows = Object().AllInChildren<CostUI>(true);
  for (size_t i = 0; i < rows.size(); ++i) {
    rows[i]->Object().SetActive(i < currencies.size());
    // Rows beyond the list are hidden and must not index into it.
    if (i >= currencies.size()) continue;
    // The balance is shown as a reward, so it is not coloured as a price the player may be unable
    // to pay.
    rows[i]->SetReward({currencies[i], StateOf<Bank>()->Get(currencies[i])});
  }
}

}  // namespace Kelbo
