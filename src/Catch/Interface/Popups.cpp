#include "Catch/Interface/Popups.h"

#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Start/CatchAuth.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/DateTime.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/AsyncUtils.h"

namespace Kelbo {

static void SetText(const Engine::Ref<Engine::Label>& label, const std::string& text) {
  if (label) label->SetText(text);
}

// ---- Questions

void SimplePopup::Init(const SimplePopupData& data) {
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
  body->Object().SetActive(!text.empty());
}

void SimplePopup::FormatBody(const std::vector<std::string>& texts) {
  const std::vector<Engine::FormatArgument> arguments(texts.begin(), texts.end());
  ShowBody(Engine::FormatSpan(_bodyFormat, arguments));
}

static double Now() { return Engine::App::Current().clock.UnscaledTime(); }
SimplePopup::SimplePopup() : _openTime(Now()) {}

void SimplePopup::Close(const Engine::Event<>* action) {
  if (_isClosed || Now() - _openTime < shortestTime) return;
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
    if (i >= currencies.size()) continue;
    rows[i]->SetReward({currencies[i], StateOf<Bank>()->Get(currencies[i])});
  }
}

void PurchaseConfirmPopup::SetItem(const ShopItem& item) {
  const std::vector<Cost> items = item.items();
  SetText(header, item.title);
  ShowBody("");
  ShowIcon(item.icon());
  if (icon && !items.empty() && items[0].currency) icon->color = items[0].currency->color;
  SetText(quantityText, "x" + std::to_string(items.size() == 1 ? items[0].amount : 1));
  purchaseButton->SetData(item.cost, true, [this] { Confirm(); });
}

// ---- Heroes

void EnhanceAllSummaryPopup::SetData(std::vector<EnhanceAllMetadata> lines) {
  StopRoutines();
  root->DestroyChildren();
  std::vector<Engine::Ref<Engine::SceneObject>> cards;
  for (const EnhanceAllMetadata& line : lines) {
    auto& card = prefab->Instantiate<HeroEnhanceSummary>(root.Get());
    card.Object().SetActive(false);
    card.Init(*line.hero, line.previous, line.current);
    cards.push_back(&card.Object());
  }
  StartRoutine(Reveal(std::move(cards)));
}

Engine::Routine EnhanceAllSummaryPopup::Reveal(std::vector<Engine::Ref<Engine::SceneObject>> cards) {
  co_await Engine::Wait::Seconds(cardRevealInterval);
  for (const auto& card : cards) {
    card->SetActive(true);
    AudioManager::Instance()->PlayOneShot(SFX::OnBuffWheelTick);
    co_await Engine::Wait::Seconds(cardRevealInterval);
  }
}

// ---- Two saves

void SaveConflictSummary::Init(const PlayerMetaData& metadata) {
  const Engine::DateTime saved = Engine::DateTime() + Engine::TimeSpan::Seconds(metadata.lastSaveTime);
  timestamp->SetText(Engine::DateTime::LongDate(saved.Parts()));
  level->SetText(std::to_string(metadata.level));
  hc->SetText(metadata.hc.ToString());
  sc->SetText(metadata.sc.ToString());
}

void SaveConflictPopup::SetData(const PlayerMetaData& localData, const PlayerMetaData& cloudData) {
  local->Init(localData);
  cloud->Init(cloudData);
}

void SaveConflictPopup::Choose(void (CatchAuth::*choice)()) {
  Engine::Event<> action;
  action.Add([choice] { (CatchAuth::Instance()->*choice)(); });
  Close(&action);
}

void SaveConflictPopup::ChooseLocal() { Choose(&CatchAuth::ChooseLocal); }
void SaveConflictPopup::ChooseCloud() { Choose(&CatchAuth::ChooseCloud); }

}  // namespace Kelbo
