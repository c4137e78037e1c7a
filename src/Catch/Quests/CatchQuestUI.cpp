/*
 * Draws the card of the current quest and handles its claim, preview and cancel actions. Each
 * OnLateUpdate reads the state afresh from ICatchQuests, hides the card without a quest, and then
 * goes through the part in progress, the pointer and the complete part in that order. A tap on the
 * quest remembers a CatchQuestUITarget with the same condition and may open the preview;
 * OnLateUpdate later shows its pointer. Claiming and cancelling are passed on to ICatchQuests,
 * which changes the quest itself.
 */
#include "Catch/Quests/CatchQuestUI.h"

#include <cmath>

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Collections.h"

namespace Kelbo {

using QuestState = ICatchQuests::QuestState;

// Rounds down, so 4.9 of 5 shows as 4/5 and does not look done.
static std::string Progress(float done, float threshold) {
  return Engine::ToText(std::floor(done)) + "/" + Engine::ToText(threshold);
}

void QuestSubRequirementUI::SetData(const std::string& guid, int value) {
  // A value of 0 or less means that there is enough; the number shown stops at 0.
  complete->SetActive(value <= 0);
  quantity->SetText(std::to_string(std::max(value, 0)));
  icon->sprite = CatchCollections::GetSprite(guid);
}

// ---- Places to point at

bool CatchQuestUITarget::HasCondition(const std::shared_ptr<CatchQuestConditionBase>& condition) const {
  return Contains(conditions, condition);
}

void CatchQuestUITarget::ShowPointer() {
  if (!_pointer) StartRoutine(Point());
}

Engine::Routine CatchQuestUITarget::Point() {
  _pointer = &pointerPrefab->Instantiate(&Object());
  auto& place = Engine::RectTransform::GetOrAdd(*_pointer);
  place.SetAnchoredPosition(place.AnchoredPosition() + pointerOffset);
  _pointer->transform.SetLocalEuler({0, 0, rotation});
  co_await Engine::Wait::RealSeconds(10);
  OnDisabled();
}

// Also called by Point when its 10 seconds are over. Setting _pointer to null makes a repeated
// call harmless and lets ShowPointer start again.
void CatchQuestUITarget::OnDisabled() {
  if (_pointer) _pointer->Destroy();
  _pointer = nullptr;
}

// ---- The card

void CatchQuestUI::OnCreated() {
  _quests = StateOf<CurrentQuests>();
  _subRequirementUIs = Object().AllInChildren<QuestSubRequirementUI>(true);
}

void CatchQuestUI::OnLateUpdate() {
  const Engine::Ref<ICatchQuests> quests = _quests->quests;
  const std::shared_ptr<CatchQuest> quest = quests ? quests->currentQuest() : nullptr;
  root->SetActive(quest != nullptr);
  cancelButton->SetActive(quest && quests->currentQuestChain());
  if (!quest) return;
  // The texts are set only when the quest changes, not in each frame. The card does not keep the
  // quest alive by remembering it.
  if (_describedQuest.lock() != quest) {
    description->SetText(quest->desc());
    completeStateDescription->SetText(quest->desc());
    _describedQuest = quest;
  }
  ShowInProgress(*quests, *quest);
  ShowUsedUp(*quests);
  if (quests->state() == QuestState::InProgress && quest->autoShowPreview &&
      _lastAutoshowQuest.lock() != quest) {
    // Set before the click is played, so the preview opens once and not again in each frame.
    _lastAutoshowQuest = quest;
    OnClickInProgress();
  }
  // The look at the place hides it for a while.
  if (_target && _target->IsLive()) std::exchange(_target, nullptr)->ShowPointer();
  // Has to run before the test for autoClaim: it sets _lastCompleteTime back to 0 for a quest that
  // is not complete, and 0 keeps autoClaim from firing.
  ShowComplete(*quests, *quest);
  if (quests->state() == QuestState::Complete && autoClaim && _lastCompleteTime > 0 &&
      TimeUtility::GetTime() - _lastCompleteTime > autoClaimDelay)
    Claim();
}

static CatchQuestUITarget* FindTarget(const CatchQuest& quest) {
  for (auto* target : Engine::App::Current().scenes.FindAll<CatchQuestUITarget>())
    if (target->HasCondition(quest.condition)) return target;
  return nullptr;
}

void CatchQuestUI::ShowUsedUp(const ICatchQuests& quests) {
  // Counts down from 1 by the time of each frame, so GetGoal is not asked every time. While the
  // quest is complete, usedUp keeps its last state.
  if ((_untilNextLook -= Engine::App::Current().clock.DeltaTime()) > 0) return;
  _untilNextLook = 1;
  if (quests.state() != QuestState::InProgress) return;
  const Engine::SceneObject* goal = quests.GetGoal();
  usedUp->SetActive(goal && goal->GetComponent<ObjectSpawner>());
}

void CatchQuestUI::ShowInProgress(const ICatchQuests& quests, const CatchQuest& quest) const {
  bg->color = quest.mainColor;
  bgShadow->color = quest.shadowColor;
  inProgress->SetActive(quests.state() == QuestState::InProgress);
  progress->SetText(Progress(quests.progress(), quests.threshold()));
  icon->sprite = quest.condition ? quest.condition->icon() : nullptr;
  icon->Object().SetActive(icon->sprite != nullptr);
  ShowRequirements(quests);
  ShowChain(quests);
}

void CatchQuestUI::ShowRequirements(const ICatchQuests& quests) const {
  const std::vector<GuidValuePair> remaining = quests.GetRemainingRequirements();
  progress->Object().SetActive(remaining.empty());  // "0/1" would say that one is enough
  const auto* player = remaining.empty() ? nullptr : IPlayerStatus::Instance();
  // The number of slots is fixed: those beyond the requirements are hidden, and requirements
  // beyond the slots are not shown.
  for (size_t i = 0; i < _subRequirementUIs.size(); ++i) {
    _subRequirementUIs[i]->Object().SetActive(i < remaining.size());
    if (i >= remaining.size()) continue;
    const int* carried = player ? player->currentCargo().Find(remaining[i].guid) : nullptr;
    // What the player carries counts as if it were brought: with 5 left and 3 carried this shows
    // 2. With 6 carried it passes -1, which SetData shows as 0 and complete.
    _subRequirementUIs[i]->SetData(remaining[i].guid, remaining[i].value - (carried ? *carried : 0));
  }
}

void CatchQuestUI::ShowChain(const ICatchQuests& quests) const {
  const auto chain = quests.currentQuestChain();
  questChainHeader->SetActive(chain != nullptr);
  if (!chain) return;
  // IndexOf counts from 0, so the second of three quests reads 2/3.
  questChainText->SetText(chain->title + " " +
                          std::to_string(IndexOf(chain->quests, quests.currentQuest()) + 1) + "/" +
                          std::to_string(chain->quests.size()));
}

void CatchQuestUI::ShowComplete(const ICatchQuests& quests, const CatchQuest& quest) {
  const bool isComplete = quests.state() == QuestState::Complete;
  complete->SetActive(isComplete);
  completeStateProgress->SetText(Progress(quests.threshold(), quests.threshold()));
  for (size_t i = 0; i < rewards.size(); ++i) {
    rewards[i]->Object().SetActive(i < quest.rewards.size());
    if (i < quest.rewards.size()) rewards[i]->SetReward(quest.rewards[i]);
  }
  // Without a chest, quality becomes the number of icons, which fails the range test below and
  // hides the icon: with 4 icons, 4 is not below 4. The same test covers a quality that has no
  // icon.
  const auto quality = quest.chest ? size_t(quest.chest->quality) : chestIconsByQuality.size();
  chestIcon->Object().SetActive(quality < chestIconsByQuality.size());
  if (quality < chestIconsByQuality.size()) {
    chestIcon->sprite = chestIconsByQuality[quality];
    chestIcon->color = Assets().Get<QualityConfig>()->GetUIBGColor(quest.chest->quality);
  }
  if (!isComplete)
    _lastCompleteTime = 0;  // it may have been left out
  else if (_lastCompleteTime == 0)
    _lastCompleteTime = TimeUtility::GetTime();
}

void CatchQuestUI::Claim() {
  const Engine::Ref<ICatchQuests> quests = _quests->quests;
  // A second tap may come once the next quest has begun.
  if (!quests || !quests->currentQuest() || quests->state() != QuestState::Complete) return;
  _lastCompleteTime = 0;
  // Must come before ClaimCurrentQuest, after which the current quest may already be the next one,
  // with other rewards.
  for (const Cost& reward : quests->currentQuest()->rewards)
    FlyToBar(reward, icon->Object(), CurrencyParticleEvent::slowSpeed);
  AudioManager::Instance()->PlayOneShot(SFX::OnClaimQuest);
  quests->ClaimCurrentQuest();
}

void CatchQuestUI::OnClickInProgress() {
  const Engine::Ref<ICatchQuests> quests = _quests->quests;
  if (!quests || !quests->currentQuest()) return;
  // Stays remembered until OnLateUpdate finds the target live. Where there is no place to preview,
  // the state does not change and the pointer can come up without that detour.
  _target = FindTarget(*quests->currentQuest());
  if (quests->GetPreviewTransform()) CatchFSM::ChangeState(CatchState::QuestPreview);
}

void CatchQuestUI::TryCancelQuestChain() {
  const auto chain = _quests->quests ? _quests->quests->currentQuestChain() : nullptr;
  if (!chain) return;
  auto& popup = PopupHandler::Instance()->RequestPopup<CancellablePopup>(cancelPopupData);
  popup.FormatBody({chain->title});
  popup.onConfirm.Add(*this, [this] { OnCancelQuestChain(); });
}

void CatchQuestUI::OnCancelQuestChain() {
  // Asked again because the quests object may be gone by the time the popup is confirmed.
  if (_quests->quests) _quests->quests->CancelQuestChain();
}

}  // namespace Kelbo
