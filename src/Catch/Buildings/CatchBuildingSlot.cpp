#include "Catch/Buildings/CatchBuildingSlot.h"

#include "Catch/Buildings/Bridge.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

static bool IsUnlocked(Feature feature) {
  const auto* features = FeatureController::Instance();
  return feature == Feature::None || (features && features->IsFeatureUnlocked(feature));
}

bool FeatureSlotVerifier::ShouldSlotExist(const Building&) const { return IsUnlocked(requiredFeature); }

// ---- Its state

void CatchBuildingSlot::OnCreated() {
  _buildingDataStore = SaveLoadController::Get<BuildingDataStore>();
  _levelManager = StateOf<LevelManager>();
  _bank = StateOf<Bank>();
  Assets()
      .Get<StringEvent>(CatchChannels::BuildingConstructed)
      ->AddListener(*this, [this](const std::string& constructedGuid) {
        if (constructedGuid != guid) return;
        Load();
        // Its screen shows how long it takes.
        if (CatchFSM::currentState() == CatchState::Hub) GoToState();
      });
  Load();
}

void CatchBuildingSlot::Clear() {
  _buildingSave = nullptr;
  _state = State::Unconstructed;
}

void CatchBuildingSlot::Load() {
  Clear();
  Object().SetActive(true);
  if (building) {
    _isBridge = std::dynamic_pointer_cast<Bridge>(building) != nullptr;
    _buildingSave = _buildingDataStore->GetData(guid, *building);
    if (!Verify()) return;
    _buildingSave->AdjustToClock();
    _remainingCosts = building->GetRemainingCosts(*_buildingSave);
    if (CanAutoBuild()) BeginConstruction();
    if (_buildingSave->constructed) ResumeConstruction();
  }
  ShowState();
}

// What was built once stays. After a clock was set back it takes no longer than new.
void CatchBuildingSlot::ResumeConstruction() {
  _state = State::Constructed;
  if (_buildingSave->lastCollectedTimestamp != 0) return;
  if (constructionTimeRemaining() > building->constructionTime) BeginConstruction();
  if (constructionTimeRemaining() > 0)
    _state = State::Constructing;
  else
    CompleteConstruction();
}

bool CatchBuildingSlot::Verify() {
  if (!verifier || !building || verifier->ShouldSlotExist(*building)) return true;
  Object().Destroy();
  return false;
}

bool CatchBuildingSlot::CanAutoBuild() const {
  return building && building->autoBuild && !_buildingSave->constructed &&
         _levelManager->resolvedLevel() >= building->levelRequired;
}

void CatchBuildingSlot::BeginConstruction() const {
  BuildingSave& save = *_buildingSave->Edit();
  save.constructed = true;
  save.placementTimestamp = TimeUtility::GetTime();
}

void CatchBuildingSlot::AutoBuild() {
  if (_state != State::Unconstructed || !CanAutoBuild()) return;
  BeginConstruction();
  Load();
}

double CatchBuildingSlot::constructionTimeRemaining() const {
  return _buildingSave->placementTimestamp + building->constructionTime - TimeUtility::GetTime();
}

// What it makes counts from here.
void CatchBuildingSlot::CompleteConstruction() {
  _state = State::Constructed;
  _buildingSave->Edit()->lastCollectedTimestamp = TimeUtility::GetTime();
}

void CatchBuildingSlot::ShowState() const {
  if (constructed) constructed->SetActive(_state == State::Constructed);
  if (constructing) constructing->SetActive(_state == State::Constructing);
  if (unconstructed) unconstructed->SetActive(_state != State::Constructed);
}

void CatchBuildingSlot::ShowEntry() const {
  if (buildingEntry && !_isBridge)
    buildingEntry->Object().SetActive(!hideEntry && IsUnlocked(requiredFeature));
}

void CatchBuildingSlot::OnUpdate() {
  if (!building || !Verify()) return;
  ShowEntry();
  if (_state != State::Constructing || constructionTimeRemaining() >= 0) return;
  CompleteConstruction();
  ShowState();
}

// ---- The player

void CatchBuildingSlot::OnEntry() {
  if (!building) return;
  if (_state != State::Unconstructed) {
    PlaySound(SFX::EnterTriggerPad);
    return GoToState();
  }
  if (_levelManager->resolvedLevel() >= building->levelRequired && !building->isLocked() &&
      _countdown.IsDone())
    StartPayment();
}

void CatchBuildingSlot::OnExit() {
  if (building && building->changeStateOnExitTrigger) CatchFSM::ChangeState(building->exitState());
}

void CatchBuildingSlot::GoToState() {
  if (!building || !building->CanEnterState(*_buildingSave)) return;
  const auto current = StateOf<CurrentBuilding>();
  current->slot = this;
  current->data = building;
  CatchFSM::ChangeState(building->destinationState());
}

// ---- Paying

static IPlayer::Cargo HoldOf(const Engine::Ref<PlayerController>& player) {
  return player ? player->currentCargo() : IPlayer::Cargo();
}

void CatchBuildingSlot::StartPayment() {
  const Engine::Ref<PlayerController> player = PlayerController::Instance();
  const auto payment = BuildingPayment::Plan(*building, *_buildingSave, *_bank, HoldOf(player));
  auto* runner = CoroutineInstance::Instance();
  if (!payment.fromCargo.empty()) runner->StartRoutine(FlyCargo(this, payment.fromCargo));
  if (payment.Total().empty()) return PlaySound(SFX::NotEnoughCurrency);
  for (const CostIdleNum& cost : payment.fromBank)
    Assets().Get<CurrencyParticleEvent>()->Invoke({cost.currency, cost.amount,
                                                   CurrencyParticleEvent::fastSpeed,
                                                   buildingEntry->particlePosition, false});
  _countdown = runner->StartRoutine(CountDown(this, payment));
}

void CatchBuildingSlot::ShowCountdown(const std::vector<CostIdleNum>& before,
                                      const std::vector<CostIdleNum>& paid, float share) {
  _remainingCosts = before;
  for (CostIdleNum& cost : _remainingCosts)
    for (const CostIdleNum& part : paid)
      if (part.currency == cost.currency) cost.amount -= part.amount * share;
}

// The hold may be emptied and the bank spent while it counts, so only what is still
// there is taken, and only that is remembered.
Engine::Routine CatchBuildingSlot::CountDown(Engine::Ref<CatchBuildingSlot> slot, BuildingPayment payment) {
  const std::shared_ptr<Building> building = slot->building;
  const std::shared_ptr<const BuildingSave> save = slot->_buildingSave;
  const std::shared_ptr<Bank> bank = slot->_bank;
  const auto before = building->GetRemainingCosts(*save), planned = payment.Total();
  const int steps = slot->countdownIncrements;
  const double interval = double(slot->countdownInterval);
  for (int i = 0; i < steps; ++i) {
    if (slot) slot->ShowCountdown(before, planned, float(i) / float(steps));
    co_await Engine::Wait::Seconds(interval);
    PlaySound(SFX::PlayerPayResourceDecrement);
  }

  const Engine::Ref<PlayerController> player = PlayerController::Instance();
  payment.LimitTo(BuildingPayment::Plan(*building, *save, *bank, HoldOf(player)));
  for (const CostIdleNum& cost : payment.fromCargo)
    if (cost.amount > 0) player->RemoveCargo({cost.currency->guid, cost.amount.ToInt()});
  bank->Spend(payment.fromBank);
  save->Edit()->Spend(payment.Total());

  const auto remaining = building->GetRemainingCosts(*save);
  if (slot) slot->_remainingCosts = remaining;
  const bool isPaid = std::none_of(remaining.begin(), remaining.end(),
                                   [](const CostIdleNum& cost) { return cost.amount > 0; });
  if (!isPaid || save->constructed) co_return;
  save->Edit()->constructed = true;
  save->Edit()->placementTimestamp = TimeUtility::GetTime();
  Assets().Get<StringEvent>(CatchChannels::BuildingConstructed)->Invoke(save->slotGuid);
}

// Only shows the payment. The more there is, the faster it goes.
Engine::Routine CatchBuildingSlot::FlyCargo(Engine::Ref<CatchBuildingSlot> slot,
                                            std::vector<CostIdleNum> cargo) {
  constexpr float particleProcessTime = 0.5f, maxParticleInterval = 0.25f;
  const auto blackboard = StateOf<AIBlackboard>();
  int total = 0;
  for (const CostIdleNum& cost : cargo) total += cost.amount.ToInt();
  const float interval = std::min(particleProcessTime / float(std::max(total, 1)), maxParticleInterval);
  float accumulated = 0;
  for (; total > 0 && slot && slot->dynamicParticlePrefab; co_await Engine::Wait::Frame()) {
    accumulated += Engine::App::Current().clock.DeltaTime();
    for (CostIdleNum& cost : cargo)
      for (; cost.amount > 0 && accumulated > interval; cost.amount -= 1, --total, accumulated -= interval)
        slot->dynamicParticlePrefab->Instantiate<DynamicParticle>().Init(
            cost.currency->guid, blackboard->playerPosition, slot->GetTransform().Position());
  }
}

// ---- Its builder

void Builder::OnUpdate() {
  if (animator) animator->SetBool("building", slot->state() == CatchBuildingSlot::State::Constructing);
  if (slot->isConstructed()) Object().Destroy();
}

}  // namespace Kelbo
