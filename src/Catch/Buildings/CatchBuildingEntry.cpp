#include "Catch/Buildings/CatchBuildingEntry.h"

#include "Catch/Buildings/Bridge.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/SubstateObject.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/QuestGiver.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Physics2D/Collider2D.h"

namespace Kelbo {

using State = CatchBuildingSlot::State;

static float Now() { return float(Engine::App::Current().clock.Time()); }

void CatchBuildingEntry::OnCreated() {
  _levelManager = StateOf<LevelManager>();
  for (CostUI* cost : Object().AllInChildren<CostUI>(true)) _costs.push_back(cost);
  _startTime = Now();
}

void CatchBuildingEntry::OnStart() {
  levelRequired->SetText(std::to_string(_levelManager->ShownLevel(slot->building->levelRequired)));
  _substate = FindSubstate();
  SetUp();
}

// ---- What it shows

CatchBuildingEntry::Substate CatchBuildingEntry::FindSubstate() const {
  const Building& building = *slot->building;
  const int missing = building.levelRequired - _levelManager->resolvedLevel();
  const bool isShown = missing <= 1 && !building.isLocked();
  canvas->alpha = isShown;
  if (missing > 0 || !isShown) return Substate::Locked;
  if (slot->state() == State::Unconstructed) return Substate::Purchase;
  const bool isBusy =
      slot->state() == State::Constructing || building.GetTimeRemaining(*slot->buildingSave()) > 0;
  if (isBusy) return Substate::Timer;
  return FindDeposit(slot->building) ? Substate::Purchase : Substate::Open;
}

void CatchBuildingEntry::SetUp() {
  SubstateObject<Substate>::Show(Object(), _substate);
  // One walks over it from now on.
  if (_substate == Substate::Open && std::dynamic_pointer_cast<Bridge>(slot->building))
    Object().SetActive(false);
  const auto currency = slot->building->generatedCurrency();
  generatedCurrency->SetActive(currency != nullptr);
  if (!currency) return;
  generatedCurrencyIcon->sprite = currency->icon;
  generatedCurrencyIcon->color = currency->color;
}

void CatchBuildingEntry::OnUpdate() {
  const Substate now = FindSubstate();
  if (std::exchange(_substate, now) != now) SetUp();
  Refresh();
}

void CatchBuildingEntry::Refresh() const {
  const BuildingSave& save = *slot->buildingSave();
  if (_substate == Substate::Purchase) ShowCosts();
  if (_substate == Substate::Timer) {
    const double remaining = slot->state() == State::Constructing ? slot->constructionTimeRemaining()
                                                                  : slot->building->GetTimeRemaining(save);
    timerText->SetText(TimeUtility::GetTimeString(float(remaining), 2));
  }
  if (_substate == Substate::Open && generatedCurrency->IsActive())
    generatedCurrencyText->SetText(slot->building->GetGenerated(save).ToString());
}

static void ShowWanted(CostUI& row, const std::string& guid, int missing, int required) {
  for (const auto& currency : CatchCollections::Get<Currency>())
    if (currency->guid == guid) return row.SetReward(CostIdleNum(currency, missing), required);
  for (const auto& enemy : CatchCollections::Get<EnemyData>())
    if (enemy->guid == guid) return row.SetEnemy(*enemy, missing, required);
}

// What a quest wants brought here stands before what is to be paid.
void CatchBuildingEntry::ShowCosts() const {
  const auto& remaining = slot->remainingCosts();
  const auto* deposit = FindDeposit(slot->building);
  const auto wanted = deposit ? deposit->GetRemainingRequirements() : std::vector<GuidValuePair>();
  for (size_t i = 0; i < _costs.size(); ++i) {
    _costs[i]->Object().SetActive(i < wanted.size() + remaining.size());
    if (i < wanted.size())
      ShowWanted(*_costs[i], wanted[i].guid, wanted[i].value, deposit->GetRequirements()[i].value);
    else if (i < wanted.size() + remaining.size())
      _costs[i]->SetReward(remaining[i - wanted.size()]);
  }
}

// ---- Who stands on it

void CatchBuildingEntry::OnContactEnter(const Engine::Contact2D& contact) {
  if (!contact.other.Object().GetComponent<PlayerController>()) return;
  if (Now() - _startTime < startTimeBuffer) {
    _isFirstSceneLoad = true;
    return;
  }
  if (CatchFSM::currentState() != CatchState::Hub) return;
  _isFirstSceneLoad = _hasTriggeredStay = false;
  onEnter();
}

void CatchBuildingEntry::OnContactStay(const Engine::Contact2D& contact) {
  const auto* player = contact.other.Object().GetComponent<PlayerController>();
  if (_isFirstSceneLoad || !player) return;
  // Whoever comes out of a building's screen has to take a step first.
  constexpr float step = 0.5f;
  const Engine::Vector3 place = player->GetTransform().Position();
  if (CatchFSM::currentState() != CatchState::Hub) {
    _hasTriggeredStay = true;
    _usedFrom = place;
  }
  if (_hasTriggeredStay && Engine::Vector3::Distance(place, _usedFrom) < step) return;
  _hasTriggeredStay = false;
  const float time = player->stationaryTime();
  if (_substate == Substate::Timer || _substate == Substate::Open) {
    frame->color = Engine::Color::Black;
    outlineLoader->fillAmount = std::min(time / stayTriggerThreshold, 1.0f);
  }
  if (time <= stayTriggerThreshold) return;
  onStay();
  ClearLoader();
  _hasTriggeredStay = true;
  _usedFrom = place;
}

void CatchBuildingEntry::OnContactExit(const Engine::Contact2D& contact) {
  if (!contact.other.Object().GetComponent<PlayerController>()) return;
  _isFirstSceneLoad = _hasTriggeredStay = false;
  ClearLoader();
  onExit();
}

void CatchBuildingEntry::ClearLoader() const {
  frame->color = Engine::Color::White;
  outlineLoader->fillAmount = 0;
}

void CatchBuildingEntry::OnTap() {
  if (CatchFSM::currentState() != CatchState::Hub) return;
  onStay();
  ClearLoader();
}

}  // namespace Kelbo
