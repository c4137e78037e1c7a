/*
 * Shows the skills as a list of panels, sells their levels for currency or an ad, and tells the
 * hub button when one is affordable. The store makes one panel for each skill and passes it a
 * callback. A purchase spends the cost, raises the level in PlayerData, updates the live player,
 * raises the event and then calls back, and the store refreshes all its panels. Panels keep no
 * level themselves: they read it from PlayerData at each refresh, as indices from 0 that are shown
 * one higher.
 */
#include "Catch/Player/SkillPanels.h"

#include "Catch/Ads/IAds.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

static int IndexOf(const Skill& skill) { return SaveLoadController::Get<PlayerData>()->GetSkillIdx(skill); }

// ---- One skill

void PlayerSkillPanel::Init(std::shared_ptr<Skill> skill, std::function<void()> onBuy) {
  _skill = std::move(skill);
  _onBuy = std::move(onBuy);
  icon->sprite = _skill->icon;
  icon->color = _skill->color;
  title->SetText(_skill->title);
  desc->SetText(_skill->description);
  Refresh();
}

static std::string ValueText(const Skill& skill, int index) {
  return Engine::Format(skill.format, Engine::FormatNumber(PlayerData::ValueAt(skill, index), "0.##"));
}

// The order matters: ShowNext chooses between the price and the ad button, then the lock overrides
// that choice and hides both. At the last level ShowNext is skipped, so the ad button has to be
// switched off beforehand.
void PlayerSkillPanel::Refresh() {
  button->Clear();
  const int index = IndexOf(*_skill);
  const bool isUpgradeable = PlayerData::HasLevelAfter(*_skill, index);
  level->SetText("lv. " + std::to_string(index + 1));
  current->SetText(ValueText(*_skill, index));
  upgradeable->SetActive(isUpgradeable);
  max->SetActive(!isUpgradeable);
  adButton->SetActive(false);
  button->Object().SetActive(isUpgradeable);
  if (isUpgradeable) ShowNext(index);
  locked->SetActive(ShowLock());
  if (!locked->IsActive()) return;
  button->Object().SetActive(false);
  adButton->SetActive(false);
}

static bool OffersAd(const Skill& skill, int index) {
  if (!FeatureController::IsOpen(Feature::SkillAds)) return false;
  // Testing for 0 first also keeps the remainder from dividing by zero. With an increment of 3 the
  // ad is offered at indices 0, 3 and 6; with -1 at every index.
  return skill.adIncrement == 0 ? index == 0 : skill.adIncrement < 0 || index % skill.adIncrement == 0;
}

void PlayerSkillPanel::ShowNext(int index) {
  upgraded->SetText(ValueText(*_skill, index + 1));
  // The cost at an index pays for the step to the next one: at index 2 the panel shows the value
  // of index 3 and the price GetCost(2).
  button->SetData(_skill->GetCost(index), true, [this] { OnBuy(); });
  const bool isForAd = OffersAd(*_skill, index);
  button->Object().SetActive(!isForAd);
  adButton->SetActive(isForAd);
}

void PlayerSkillPanel::ShowLocked(const std::string& reason,
                                  const std::shared_ptr<Engine::Sprite>& need) const {
  lockedText->SetText(reason);
  // Exactly one of the two icons is visible: the plain lock without a sprite, else the picture of
  // the needed part.
  lockedIcon->SetActive(!need);
  lockedRequirementIcon->Object().SetActive(need != nullptr);
  lockedRequirementIcon->sprite = need;
}

// Fills in the text as well as answering. If both kinds of lock were set, the part's text would
// replace that of the skill.
bool PlayerSkillPanel::ShowLock() const {
  const SkillLock lock = SaveLoadController::Get<PlayerData>()->FindLock(*_skill);
  if (lock.skill)
    ShowLocked(
        Engine::Format("reach {0} lvl {1}\nto unlock", lock.skill->skill->title, lock.skill->level + 1),
        nullptr);
  if (lock.part) {
    const auto& [component, tier, level] = *lock.part;
    // Tiers count from 0, so a required tier of 0 means merely having the part, and a required
    // tier of 2 reads as "level 3".
    ShowLocked(tier == 0
                   ? Engine::Format("find and install ship's {0} to unlock", component->title)
                   : Engine::Format("upgrade ship's {0} to level {1} to unlock", component->title, tier + 1),
               component->icon);
  }
  return lock.IsClosed();
}

void PlayerSkillPanel::OnBuy() {
  // The cost has to be read before Upgrade raises the level, or the player would pay for the step
  // after this one.
  StateOf<Bank>()->Spend(_skill->GetCost(IndexOf(*_skill)));
  Upgrade();
}

// Shared by payment and ad, so it spends nothing itself. The level is raised first, because the
// player, the event's listeners and the refresh in _onBuy come after it and should find the new
// one. There may be no player object; the saved level rises all the same.
void PlayerSkillPanel::Upgrade() const {
  PlaySound(SFX::OnUpgrade);
  SaveLoadController::Get<PlayerData>()->Edit()->IncrementSkill(*_skill);
  if (auto* player = PlayerController::Instance()) {
    player->SaveData();
    player->IncrementSkill(*_skill);
  }
  Assets().Get<StringEvent>(CatchChannels::SkillUpgraded)->Invoke(_skill->guid);
  _onBuy();
}

// The store has new panels when the ad ends; this one is there until the end of that frame.
void PlayerSkillPanel::BuyAd() {
  RequestAd(AdType::Rewarded, AdSource::SkillUpgrade, *this, [this](bool isEarned) {
    if (isEarned) Upgrade();
  });
}

// ---- All of them

void PlayerSkillsStore::OnCreated() {
  StatePanel::OnCreated();
  // Taken before OnEnabled can add the weather's currency, so each opening starts from the same
  // list.
  _baseCurrencies = currencies;
}

void PlayerSkillsStore::OnEnabled() {
  const auto weather = StateOf<CurrentWeather>()->current;
  // Starting over from the base list drops the currency of an earlier weather.
  currencies = _baseCurrencies;
  if (weather && weather->currency) AddUnique(currencies, weather->currency);
  SetupCurrencies();
  ShowFromTop(*skillRoot);
  Refresh();
}

void PlayerSkillsStore::Refresh() {
  _skills.clear();
  skillRoot->DestroyChildren();
  // A copy, so that putting the weather's skill in front leaves the shared config unchanged.
  std::vector<std::shared_ptr<Skill>> skills = Assets().Get<PlayerDataConfig>()->allSkills;
  if (const auto weather = StateOf<CurrentWeather>()->current; weather && weather->skill)
    skills.insert(skills.begin(), weather->skill);
  for (const auto& skill : skills) {
    auto& panel = skillPanelPrefab->Instantiate<PlayerSkillPanel>(&*skillRoot);
    panel.Init(skill, [this] { OnSkillBought(); });
    _skills.push_back(&panel);
  }
}

void PlayerSkillsStore::OnSkillBought() const {
  // Every panel is refreshed, not just the one bought from: the new level may open another skill's
  // lock, and the money spent is gone for all.
  for (const auto& panel : _skills) panel->Refresh();
}

bool UpgradesButtonContainer::ShowNotification() const {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto bank = assets.Get<Bank>();
  const auto player = SaveLoadController::Get<PlayerData>();
  for (const auto& skill : assets.Get<PlayerDataConfig>()->allSkills) {
    const int level = player->GetSkillIdx(*skill);
    // HasLevelAfter comes first, so no cost is asked for beyond the last level. A skill counts
    // only if it is affordable and unlocked too; the first such skill ends the search.
    if (PlayerData::HasLevelAfter(*skill, level) && bank->CanSpend(skill->GetCost(level)) &&
        !player->FindLock(*skill).IsClosed())
      return true;
  }
  return false;
}

}  // namespace Kelbo
