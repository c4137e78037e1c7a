/*
 * Fills the panels for daily quests, badges and creatures from saved progress and pays out what is
 * claimed. The panels create or fill rows through Init, and daily rows and badge cards read their
 * state again in Refresh. A claim travels the other way: the row is tapped, calls the function its
 * panel gave it, and the panel adds the reward to the Bank and has the claim recorded. The daily
 * panel checks its rows every frame, while the others are brought up to date on opening or on a
 * tap.
 */
#include "Catch/Quests/TaskPanels.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/FillRows.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Collections.h"

namespace Kelbo {

static std::string Progress(const CatchQuest& quest, const CatchQuestConditionChecker* checker, bool isDone) {
  // A quest that is done or met shows its full threshold, so going past it is not seen. Otherwise
  // progress is rounded down: 4.9 of 5 shows as 4, not as finished. Without a checker it is 0.
  const float done = isDone || (checker && checker->conditionMet()) ? quest.threshold
                     : checker                                      ? std::floor(checker->progress())
                                                                    : 0;
  return Engine::ToText(done) + "/" + Engine::ToText(quest.threshold);
}

static void ShowBar(const Engine::Ref<Engine::Image>& fill, const Engine::Ref<Engine::Label>& text, int done,
                    int total) {
  // With nothing to do the bar is full, which also avoids dividing by zero; 3 of 4 gives 0.75.
  fill->fillAmount = total > 0 ? float(done) / float(total) : 1;
  text->SetText(std::to_string(done) + "/" + std::to_string(total));
}

// ---- The day

// Photographs have colours of their own, signs that of their row.
static void ShowIcon(Engine::Image& icon, const CatchQuest& quest) {
  icon.sprite = quest.condition->icon();
  if (icon.sprite && icon.sprite->name.starts_with("catch/")) icon.color = Engine::Color::White;
}

void DailyQuestItem::Init(std::shared_ptr<const DailyQuestSaveData> save,
                          std::function<void(const DailyQuestSaveData&)> onClaim) {
  _save = std::move(save);
  _onClaim = std::move(onClaim);
  const CatchQuest& quest = *_save->quest;
  description->SetText(quest.desc());
  ShowIcon(*icon, quest);
  // The row has room for one reward, but Claim and OnClaim go through the whole list.
  if (!quest.rewards.empty()) reward->SetReward(quest.rewards.front());
  Refresh();
}

void DailyQuestItem::Refresh() const {
  const auto& checker = _save->questConditionChecker;
  // Claimed counts as done, so the numbers stay full whatever the checker says.
  progress->SetText(Progress(*_save->quest, checker.Get(), _save->claimed));
  complete->SetActive(_save->claimed);
  claimButton->SetActive(!_save->claimed && checker && checker->conditionMet());
  // Reads back what the line above has set, so these two must stay in this order.
  incompleteButton->SetActive(!_save->claimed && !claimButton->IsActive());
}

// A second tap finds it claimed.
void DailyQuestItem::Claim() const {
  if (_save->claimed || !claimButton->IsActive()) return;
  // Before _onClaim, because that makes the panel fill its rows again, and this one may then show
  // another quest.
  for (const Cost& reward : _save->quest->rewards)
    FlyToBar(reward, icon->Object(), CurrencyParticleEvent::slowSpeed);
  PlaySound(SFX::OnClaimQuest);
  _onClaim(*_save);
}

void DailiesPanel::Refresh() {
  const auto& manager = *DailyQuestManager::Instance();
  // Remembered so that OnLateUpdate sees when the day has changed.
  _dayHash = manager.currentDayHash();
  std::vector<std::shared_ptr<const DailyQuestSaveData>> entries;
  // OnLateUpdate counts with the same test. If the two differed, the count of rows might never
  // match and everything would be filled again each frame.
  for (const auto& entry : manager.save()->questData)
    if (entry->isValid()) entries.push_back(entry);
  FillRows<DailyQuestItem>(Object(), entries.size(), [&](DailyQuestItem& row, size_t i) {
    row.Init(entries[i], [this](const DailyQuestSaveData& claimed) { OnClaim(claimed); });
  });
  ShowBar(daily.fill, daily.progress, manager.CompletedDailyQuests(), manager.quests_per_day);
  ShowBar(mega.fill, mega.progress, manager.save()->totalCompleted, manager.quests_per_mega_chest);
  daily.claimButton->SetActive(manager.CanClaimDailyChest());
  mega.claimButton->SetActive(manager.CanClaimMegaChest());
  dailyClaimedIcon->SetActive(manager.HasClaimedDailyChest());
}

// A new day's quests are found a frame after they were drawn.
void DailiesPanel::OnLateUpdate() {
  const auto& manager = *DailyQuestManager::Instance();
  timeRemaining->SetText(TimeUtility::GetTimeString(float(manager.timeUntilNextDay()), 2));
  const auto rows = Object().AllInChildren<DailyQuestItem>();
  const auto& entries = manager.save()->questData;
  const auto valid = std::ranges::count_if(entries, [](const auto& entry) { return entry->isValid(); });
  // Filling anew is kept for a new day or a changed count; on other frames the rows only read
  // their progress again.
  if (manager.currentDayHash() != _dayHash || int64_t(rows.size()) != valid) return Refresh();
  for (const DailyQuestItem* row : rows) row->Refresh();
}

void DailiesPanel::OnClaim(const DailyQuestSaveData& save) {
  StateOf<Bank>()->Add(save.quest->rewards);
  DailyQuestManager::Instance()->OnClaimQuest(save);
  Refresh();
}

void DailiesPanel::ClaimDailyChest() const {
  auto* manager = DailyQuestManager::Instance();
  // The button was set at the last Refresh, so the manager is asked again at the tap.
  if (manager->CanClaimDailyChest()) manager->ClaimDailyChest();
}
void DailiesPanel::ClaimMegaChest() const {
  auto* manager = DailyQuestManager::Instance();
  if (manager->CanClaimMegaChest()) manager->ClaimMegaChest();
}

// ---- Badges

static std::shared_ptr<const BadgeSave> RecordOf(const BadgeData& badge) {
  return BadgeQuestManager::save()->GetMetadata(badge);
}
static bool CanClaim(const BadgeData& badge) { return BadgeQuestManager::Instance()->CanClaim(badge); }

void BadgeItem::Init(std::shared_ptr<BadgeData> badge, Action onClick, Action onClaim) {
  _badge = std::move(badge);
  _onClick = std::move(onClick);
  _onClaim = std::move(onClaim);
  icon->sprite = greyIcon->sprite = _badge->icon;
  const Engine::Color color = Assets().Get<QualityConfig>()->GetUIBGColor(_badge->quality);
  icon->color = background->borderColor = color;
  title->SetText(_badge->title);
  reward->SetReward(_badge->reward);
  lockedText->SetText("reach \nlv " + std::to_string(_badge->levelUnlocked));
  Refresh();
}

static bool IsLocked(const BadgeData& badge) {
  // A badge for level 5 is locked at 4 and open at 5.
  return StateOf<LevelManager>()->currentLevel() < badge.levelUnlocked;
}

void BadgeItem::Refresh() const {
  const auto record = RecordOf(*_badge);
  const int done = record->CountComplete(*_badge), total = int(_badge->quests.size());
  locked->SetActive(IsLocked(*_badge));
  unlocked->SetActive(!locked->IsActive());
  claim->SetActive(CanClaim(*_badge));
  inProgress->SetActive(!record->claimed);
  taken->SetActive(record->claimed);
  ShowBar(fill, progress, done, total);
  // The coloured picture fills as far as the bar: 2 of 4 quests colour half of it.
  icon->fillAmount = fill->fillAmount;
}

void BadgeItem::Click() const {
  if (!IsLocked(*_badge)) _onClick(_badge);
}
void BadgeItem::Claim() const {
  _onClaim(_badge);
  // Shows the badge as taken once the handler has changed its record.
  Refresh();
}

void BadgeQuestItem::Init(const BadgeData& badge, const CatchQuest& quest) {
  // Taken from the record, so a finished quest shows as full whatever its checker says.
  const bool isDone = RecordOf(badge)->IsQuestComplete(quest);
  complete->SetActive(isDone);
  description->SetText(quest.desc());
  ShowIcon(*icon, quest);
  progress->SetText(
      Progress(quest, BadgeQuestManager::Instance()->GetConditionChecker(badge, quest), isDone));
}

void BadgesPanel::ShowCollection() {
  collectionPage->SetActive(true);
  badgePage->SetActive(false);
  badgeItemRoot->DestroyChildren();
  // Built anew with the cards: only currencies of badges that can be claimed now, each once.
  currencies.clear();
  for (const auto& badge : BadgeQuestManager::Instance()->badges()) {
    auto& item = badgeItemPrefab->Instantiate<BadgeItem>(&*badgeItemRoot);
    // The second function keeps a reference to the card it is given to, so that the reward flies
    // from that card.
    item.Init(
        badge, [this](const auto& chosen) { SelectBadge(chosen); },
        [&item](const auto& chosen) { Pay(*chosen, item); });
    if (CanClaim(*badge)) AddUnique(currencies, badge->reward.currency);
  }
  SetupCurrencies();
}

void BadgesPanel::SelectBadge(const std::shared_ptr<BadgeData>& badge) {
  // Kept for ClaimSelected, which pays this badge and shows the page again.
  _badge = badge;
  const auto record = RecordOf(*badge);
  collectionPage->SetActive(false);
  badgePage->SetActive(true);
  badgeTitle->SetText(badge->title);
  badgeIcon->sprite = badge->icon;
  badgeIcon->color = Assets().Get<QualityConfig>()->GetUIBGColor(badge->quality);
  reward->SetReward(badge->reward);
  ShowBar(progressBarFill, progressBarText, record->CountComplete(*badge), int(badge->quests.size()));
  claimButton->SetActive(CanClaim(*badge));
  FillRows<BadgeQuestItem>(Object(), badge->quests.size(),
                           [&](BadgeQuestItem& row, size_t i) { row.Init(*badge, *badge->quests[i]); });
}

// Once.
void BadgesPanel::Pay(const BadgeData& badge, const Engine::Component& place) {
  if (!CanClaim(badge)) return;
  StateOf<Bank>()->Add(badge.reward);
  RecordOf(badge)->Edit()->MarkClaimed();
  FlyToBar(badge.reward, place.Object(), CurrencyParticleEvent::converterSpeed);
  PlaySound(SFX::OnClaimQuest);
}

void BadgesPanel::ClaimSelected() {
  Pay(*_badge, *badgeIcon);
  // The page is filled again so that the claim button and the record agree.
  SelectBadge(_badge);
}

// ---- Creatures

void CreatureCollectionItem::Init(const std::shared_ptr<EnemyData>& enemy) {
  const int count = StateOf<CreatureCollectionConfig>()->GetData(*enemy)->totalCount;
  icon->sprite = enemy->icon;
  // With a count of 0 the picture is only a dark shape and the title a question mark, so the name
  // stays hidden.
  icon->color = count > 0 ? Engine::Color::White : Engine::Color(0, 0, 0, 0.55f);
  background->borderColor = Assets().Get<QualityConfig>()->GetUIBGColor(enemy->stats->quality);
  title->SetText(count > 0 ? enemy->title : "?");
  totalText->SetText(std::to_string(count));
}

void CreatureCollectionPanel::OnEnabled() {
  creatureItemRoot->DestroyChildren();
  auto enemies = CatchCollections::Get<EnemyData>();
  std::erase_if(enemies, [](const auto& enemy) { return enemy->stats->isHidden; });
  std::ranges::stable_sort(enemies, {}, [](const auto& enemy) {
    // By quality, then hp, then title: of two with the same quality, 10 hp comes before 20.
    return std::tuple(enemy->stats->quality, enemy->stats->hp, enemy->title);
  });
  for (const auto& enemy : enemies)
    creatureItemPrefab->Instantiate<CreatureCollectionItem>(&*creatureItemRoot).Init(enemy);
}

}  // namespace Kelbo
