/*
 * Lists the skins on one page and shows a single one on another, where it can be bought or
 * equipped. OnEnabled grants what the level has earned, sorts the skins and opens the list. A
 * click on an item goes through its callback to SelectSkin, which sets _skin and fills the second
 * page. BuySkin and Equip work on that same _skin, so one must be selected before they run.
 */
#include "Catch/Skins/SkinPanel.h"

#include <algorithm>
#include <tuple>

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinCollection.h"
#include "Catch/Skins/SkinHandler.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

static const Engine::Color& ColorOf(const CatchSkinData& skin) {
  return Assets().Get<QualityConfig>()->GetUIBGColor(skin.quality);
}

void SkinItem::Init(std::shared_ptr<CatchSkinData> skin, Action onSelected) {
  _skin = std::move(skin);
  _onSelected = std::move(onSelected);
  icon->sprite = _skin->icon;
  frame->borderColor = ColorOf(*_skin);
  locked->SetActive(!_skin->GetSave()->owned);
  const bool isOfLevel = _skin->levelUnlocked > 0;
  levelLocked->Object().SetActive(isOfLevel);
  levelLocked->SetText("Lv " + std::to_string(_skin->levelUnlocked));
  cost->Object().SetActive(!isOfLevel && _skin->cost.currency);
  if (_skin->cost.currency) cost->SetCost(_skin->cost);
}

void SkinPanel::OnEnabled() {
  const int level = StateOf<LevelManager>()->currentLevel();
  _orderedSkins = CatchCollections::Get<CatchSkinData>();
  // At level 5 this grants missing skins of levels 3 and 5, but not of 6. It comes before the
  // sort, which reads who owns what.
  for (const auto& skin : _orderedSkins)
    if (!skin->GetSave()->owned && skin->levelUnlocked > 0 && skin->levelUnlocked <= level) skin->Acquire();
  // false sorts before true, so owned skins come first, then lower quality before higher. Equal
  // ones keep the order of the collection.
  std::ranges::stable_sort(
      _orderedSkins, {}, [](const auto& skin) { return std::tuple(!skin->GetSave()->owned, skin->quality); });
  ShowMain();
}

void SkinPanel::ShowMain() {
  main->SetActive(true);
  inspect->SetActive(false);
  // Built anew on each call, so a skin bought on the other page loses its lock. Its place in the
  // list stays until the next OnEnabled.
  skinItemRoot->DestroyChildren();
  for (const auto& skin : _orderedSkins)
    skinItemPrefab->Instantiate<SkinItem>(&*skinItemRoot).Init(skin, [this](const auto& chosen) {
      SelectSkin(chosen);
    });
  const auto bank = StateOf<Bank>();
  currencies = {bank->softCurrency, bank->hardCurrency};
  SetupCurrencies();
}

void SkinPanel::SelectSkin(const std::shared_ptr<CatchSkinData>& skin) {
  _skin = skin;
  ShowSkin();
  inspect->SetActive(true);
  main->SetActive(false);
}

void SkinPanel::ShowSkin() {
  skinIcon->sprite = _skin->icon;
  skinFrame->borderColor = ColorOf(*_skin);
  skinName->SetText(_skin->title);
  skinRarity->SetText(NameOf(_skin->quality));
  skinRarity->color = Assets().Get<QualityConfig>()->GetUITextColor(_skin->quality);
  const bool hasEffect = _skin->equippedEffect != GameEffect::Invalid;
  skinEffect->Object().SetActive(hasEffect);
  if (hasEffect)
    skinEffect->SetText(
        "Equipped Effect: " +
        (*Assets().Get<GameEffectMap>())[_skin->equippedEffect]->GetText(_skin->equippedEffectValue));
  const bool isOwned = _skin->GetSave()->owned, isOfLevel = _skin->levelUnlocked > 0;
  equipButton->SetActive(isOwned && SkinHandler::Instance()->currentSkin() != _skin);
  unlockHint->Object().SetActive(!isOwned && isOfLevel);
  unlockHint->SetText("Unlocked at Level: " + std::to_string(_skin->levelUnlocked));
  // A skin that comes with a level is not sold, even if it has a cost. An unowned skin with
  // neither level nor currency gets no button and no hint.
  const bool isForSale = !isOwned && !isOfLevel && _skin->cost.currency;
  buyButton->Object().SetActive(isForSale);
  if (isForSale) buyButton->SetData(_skin->cost, true, [this] { BuySkin(); });
}

void SkinPanel::BuySkin() {
  // Keeps an owned skin from being paid for twice.
  if (_skin->GetSave()->owned) return;
  StateOf<Bank>()->Spend(_skin->cost);
  _skin->Acquire();
  PlaySound(SFX::OnUpgrade);
  // Draws the page again, as the buy button must give way to the equip button.
  ShowSkin();
}

void SkinPanel::Equip() const {
  // EquipSkin does not look at ownership, so it is checked here.
  if (!_skin->GetSave()->owned) return;
  SkinHandler::Instance()->EquipSkin(*_skin);
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo
