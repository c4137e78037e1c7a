/*
 * Runs one quest at a time, from its start through completion and claim to the next.
 * StartNextQuest takes it from the accepted chain, or else from _currentQuests, and TryStart gives
 * it a checker on this object. OnLateUpdate lets the checker measure and moves _state from
 * InProgress to Complete. ClaimCurrentQuest pays the rewards and may hand over to the chest
 * screen; FinishQuestClaim records the completion and moves on. DropQuest has to run before
 * another quest begins, since it removes the old checker and sets _state back.
 */
#include "Catch/Quests/CatchQuestManager.h"

#include "Catch/Cheats/CheatMenu.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Database/Analytics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Collections.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

// ---- Beginning

void CatchQuestManager::Initialize() {
  StateOf<CurrentQuests>()->quests = this;
  Engine::App::Current().scenes.onActiveSceneChanged.Add(
      *this, [this](const auto&, const Engine::SceneInfo& next) { OnSceneChanged(next); });
  Setup();
}

void CatchQuestManager::Setup() {
  _save = SaveLoadController::Get<CatchQuestSave>();
  // Chains must be loaded before BeginFirstQuest asks them for isActive. Load does nothing for a
  // chain that is already loaded.
  for (const auto& chain : Assets().All<CatchQuestChain>()) chain->Load();
  DropQuest();
  const auto world = StateOf<CurrentCatchWorld>()->current();
  _quests = world ? world->questList : nullptr;
  _currentQuests.clear();
  if (_quests)
    for (const auto& quest : _quests->quests)
      if (!_save->IsCompleted(*quest)) _currentQuests.push_back(quest);
  GrantStarKey();
}

// It leads to the next world: whoever is through with the quest that brings it has it,
// also after leaving that quest out.
void CatchQuestManager::GrantStarKey() const {
  const auto key = Assets().Find<Currency>("starKey");
  const auto world = StateOf<CurrentCatchWorld>()->current();
  const auto bank = StateOf<Bank>();
  // Setup comes through here at each start, so a key already in the bank, or a completed ship,
  // must stop it from giving another. The test of _quests stands before world->ship because Setup
  // finds a list only where there is a world.
  if (!key || !_quests || !world->ship || world->ship->save->complete || bank->Get(key) > 0) return;
  for (const auto& quest : _quests->quests)
    for (const Cost& reward : quest->rewards)
      if (reward.currency == key && _save->IsCompleted(*quest)) return bank->Add(key, 1);
}

void CatchQuestManager::Restart() {
  Setup();
  StartRoutine(BeginFirstQuest());
}

// By then all things of the world are there.
Engine::Routine CatchQuestManager::BeginFirstQuest() {
  co_await Engine::Wait::Frame();
  for (const auto& chain : Assets().All<CatchQuestChain>()) {
    // Takes up the chain that the save still names as active, so closing the game does not lose
    // it.
    if (!chain->isActive()) continue;
    BeginQuestChain(chain);
    break;
  }
  if (!_currentQuest) StartNextQuest();
}

void CatchQuestManager::OnSceneChanged(const Engine::SceneInfo& scene) {
  if (scene.buildIndex != Scenes::CatchSceneIndex) return;
  // The flag is cleared while it is read, so one world change restarts the quests once. LeaveChain
  // goes first: a chain that is still active would be picked up again by BeginFirstQuest.
  if (std::exchange(StateOf<CurrentCatchWorld>()->pendingWorldChange, false)) {
    LeaveChain();
    Restart();
  } else if (_currentQuestChecker) {
    _currentQuestChecker->InitChecker();
  }
}

void CatchQuestManager::ResetQuests() {
  for (const auto& chain : Assets().All<CatchQuestChain>()) chain->Reset();
  if (_quests)
    for (const auto& quest : _quests->quests) quest->Reset();
  _currentQuestChain = nullptr;
  Restart();
}

// ---- One after the other

void CatchQuestManager::DropQuest() {
  if (_currentQuestChecker) _currentQuestChecker->Destroy();
  _currentQuestChecker = nullptr;
  _currentQuest = nullptr;
  _state = QuestState::InProgress;
}

// Not one that cannot be done at present.
bool CatchQuestManager::TryStart(const std::shared_ptr<CatchQuest>& quest) {
  _currentQuest = quest;
  _currentQuestChecker = &CatchQuestConditionChecker::Create(Object(), quest);
  // Validity is asked of a checker that is already set up, so one is made first and removed again
  // if it refuses.
  if (_currentQuestChecker->CheckValidity()) return true;
  DropQuest();
  return false;
}

void CatchQuestManager::StartNextQuest() {
  if (_currentQuestChain) {
    while (const auto quest = _currentQuestChain->GetNextQuest()) {
      if (TryStart(quest)) return;
      // A chain quest that is passed over counts as completed in the save. The loop needs this:
      // GetNextQuest reads the save and would otherwise return the same quest forever.
      _save->Edit()->MarkCompleted(*quest);
    }
    _currentQuestChain = nullptr;
  }
  // What is passed over comes again with the next start.
  while (!_currentQuests.empty() && !TryStart(_currentQuests.front()))
    _currentQuests.erase(_currentQuests.begin());
}

bool CatchQuestManager::RemoveFromList(const std::shared_ptr<CatchQuest>& quest) {
  return std::erase(_currentQuests, quest) > 0;
}

void CatchQuestManager::OnLateUpdate() {
  const bool isInWorld = Engine::App::Current().scenes.Active().Path() == Scenes::Catch;
  if (!_currentQuestChecker || _state != QuestState::InProgress || !isInWorld) return;
  _currentQuestChecker->CheckCondition();
  // The forced flag is read and cleared first, so it does not carry over to the next quest when
  // the condition is met in the same frame.
  if (!std::exchange(completeCurrentQuest, false) && !_currentQuestChecker->conditionMet()) return;
  _state = QuestState::Complete;
  // The game was closed while its chest showed.
  const auto quest = _currentQuest;
  // Passes a copy of the pointer: FinishQuestClaim takes a reference and still needs the quest
  // after DropQuest has cleared _currentQuest.
  if (_save->IsChestPaid(*quest)) FinishQuestClaim(quest);
}

// ---- What the screens show

float CatchQuestManager::progress() const {
  return _currentQuestChecker ? _currentQuestChecker->progress() : 0;
}
float CatchQuestManager::threshold() const {
  return _currentQuestChecker ? _currentQuestChecker->threshold() : 0;
}
std::vector<GuidValuePair> CatchQuestManager::GetRemainingRequirements() const {
  return _currentQuestChecker ? _currentQuestChecker->GetRemainingRequirements()
                              : std::vector<GuidValuePair>();
}
Engine::SceneObject* CatchQuestManager::GetPreviewTransform() const {
  return _currentQuestChecker
             ? _currentQuestChecker->GetPreviewTransform(StateOf<AIBlackboard>()->playerPosition)
             : nullptr;
}
Engine::SceneObject* CatchQuestManager::GetGoal() const {
  return _currentQuestChecker ? _currentQuestChecker->GetGoal(StateOf<AIBlackboard>()->playerPosition)
                              : nullptr;
}

// ---- Claiming

void CatchQuestManager::ClaimCurrentQuest() {
  if (!_currentQuest || _state != QuestState::Complete) return;
  const auto quest = _currentQuest;
  // Read before MarkPaid, so it is true only where an earlier claim paid the rewards but the quest
  // was not completed, as when the game was closed in between. Such a claim does not pay the
  // rewards a second time.
  const bool wasPaid = _save->IsPaid(*quest);
  if (!wasPaid) {
    StateOf<Bank>()->Add(quest->rewards);
    _save->Edit()->MarkPaid(*quest);
  }
  // Older saves don't tell of heroes, who came as soon as their chest showed.
  const bool hasHeroes = wasPaid && quest->chest && quest->chest->type == ChestType::Heroes;
  if (!quest->chest || hasHeroes || _save->IsChestPaid(*quest)) return FinishQuestClaim(quest);
  const auto pending = StateOf<PendingChest>();
  pending->Reload();
  pending->chest = quest->chest;
  // Holds the save and the quest instead of the manager, so the chest can be recorded as paid even
  // if the manager is gone by then.
  pending->onPaid = [save = _save, quest] { save->Edit()->MarkChestPaid(*quest); };
  const Engine::Ref<CatchQuestManager> self = this;
  pending->onComplete = [self, quest] {
    if (self) self->FinishQuestClaim(quest);
  };
  CatchFSM::ChangeState(CatchState::Chest);
}

void CatchQuestManager::FinishQuestClaim(const std::shared_ptr<CatchQuest>& quest) {
  // It may have been left out meanwhile.
  if (_currentQuest != quest || _state != QuestState::Complete) return;
  // These two steps need the quest as it stands: MarkCompleted uses guid(), which
  // ClearProceduralGuid empties for a procedural quest, and Report reads _currentQuest and its
  // checker, which DropQuest removes.
  _save->Edit()->MarkCompleted(*quest);
  Report();
  const auto chain = _currentQuestChain;
  DropQuest();
  // A quest that is not among the remaining ones of the world, such as one of a chain, moves
  // proceduralIndex on by one.
  if (!RemoveFromList(quest)) ++_save->Edit()->proceduralIndex;
  quest->ClearProceduralGuid();
  StartNextQuest();
  // StartNextQuest clears _currentQuestChain when the chain has run out, so an old chain without a
  // current one means that its last quest was just claimed. A quest of the world may already be
  // running by then.
  if (!chain || _currentQuestChain) return;
  _endedQuestChain = chain;
  CatchFSM::ChangeState(CatchState::InWorldQuestEnd);
}

void CatchQuestManager::Report() const {
  const auto* analytics = Analytics::Instance();
  if (!analytics) return;
  const int index = _quests ? IndexOf(_quests->quests, _currentQuest) : -1;
  analytics->EventQuestCompleted(_currentQuest->guid(),
                                 _currentQuest->desc() + " - " + Engine::ToText(threshold()), index);
}

void CatchQuestManager::ForceSkipQuest() {
  if (!_currentQuest) return;
  const auto quest = _currentQuest;
  const auto chain = _currentQuestChain;
  _save->Edit()->MarkCompleted(*quest);
  DropQuest();
  RemoveFromList(quest);
  quest->ClearProceduralGuid();
  // Comes after MarkCompleted, since it looks for a completed quest with the key among its
  // rewards.
  GrantStarKey();
  StartNextQuest();
  // Who gave it must not ask again for nothing.
  if (chain && !_currentQuestChain) MarkCompleted(chain);
}

Engine::Routine CatchQuestManager::VerifyQuestChain() {
  if (!CheatMenu::cheatsEnabled) co_return;
  while (_currentQuest && !_currentQuests.empty()) {
    Engine::Log::Error(_currentQuest->desc());
    _state = QuestState::Complete;
    const auto quest = _currentQuest;
    // Without a chest to open, this already finishes the quest and may start the next. The call
    // after it then finds another quest or state and does nothing.
    ClaimCurrentQuest();
    FinishQuestClaim(quest);  // nobody opens its chest
    co_await Engine::Wait::Frame();
  }
}

// ---- Chains

void CatchQuestManager::LeaveChain() {
  if (_currentQuestChain) _currentQuestChain->SetActive(false);
  _currentQuestChain = nullptr;
}

void CatchQuestManager::BeginQuestChain(const std::shared_ptr<CatchQuestChain>& chain) {
  // A world quest interrupted here stays in _currentQuests, so it can start again once the chain
  // is over.
  DropQuest();
  LeaveChain();
  _currentQuestChain = chain;
  chain->SetActive(true);
  StartNextQuest();
}

void CatchQuestManager::CancelQuestChain() {
  LeaveChain();
  DropQuest();
  StartNextQuest();
}

void CatchQuestManager::MarkCompleted(const std::shared_ptr<CatchQuestChain>& chain) {
  chain->MarkCompleted();
  if (_endedQuestChain == chain) _endedQuestChain = nullptr;
}

}  // namespace Kelbo
