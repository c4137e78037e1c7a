#include "Catch/Buildings/CatchGameHandler.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Database/Analytics.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void CatchGameHandler::Initialize() {
  _bank = StateOf<Bank>();
  _currentBuilding = StateOf<CurrentBuilding>();
  _gameRewards = StateOf<GameRewards>();
  _buildingDataStore = SaveLoadController::Get<BuildingDataStore>();
}

void CatchGameHandler::HandOver(const std::shared_ptr<const BuildingSave>& save, int level) {
  BuildingDataStore& played = *_buildingDataStore->Edit();
  played.currentSave = save;
  played.currentTier = save->tier;
  played.currentNodeIndex = level;
  cachedNodeReward = {};
  _hasWon = false;
}

// Null when something else is being played.
std::shared_ptr<Machine> CatchGameHandler::PlayedMachine() const {
  const auto machine = std::dynamic_pointer_cast<Machine>(_currentBuilding->data);
  const auto& save = _buildingDataStore->currentSave;
  if (!machine || !save || save->buildingGuid != machine->guid) return nullptr;
  if (machine->isPlayable && StateOf<CurrentGame>()->Guid() != machine->gameGuid) return nullptr;
  return machine;
}

// A game can be won again without leaving it, and the machine may have gone on to its
// next tier meanwhile.
bool CatchGameHandler::HasClaimedCurrentNode() const {
  const BuildingSave& save = *_buildingDataStore->currentSave;
  const int claimed = save.highestClaimedTier, tier = _buildingDataStore->currentTier,
            node = _buildingDataStore->currentNodeIndex;
  if (_hasWon || tier < save.tier || claimed > tier) return true;
  return claimed == tier &&
         (node < save.node || (save.highestClaimedNode >= 1 && save.highestClaimedNode >= node));
}

Cost CatchGameHandler::currentNodeReward() const {
  const int tier = _buildingDataStore->currentTier, node = _buildingDataStore->currentNodeIndex;
  return HasClaimedCurrentNode() ? _gameRewards->GetSecondaryReward(tier, node)
                                 : _gameRewards->GetPrimaryReward(tier, node);
}

ThumbnailData CatchGameHandler::Icon() const {
  const auto& currency = cachedNodeReward.currency;
  return currency ? ThumbnailData(currency->icon, currency->color) : ThumbnailData();
}

void CatchGameHandler::OnGameWon() {
  const auto machine = PlayedMachine();
  if (!machine) return;
  cachedNodeReward = currentNodeReward();
  if (cachedNodeReward.currency) _bank->Add(cachedNodeReward);
  const BuildingSave& save = *_buildingDataStore->currentSave;
  if (const auto* analytics = Analytics::Instance())
    analytics->EventMiniGameCompleted(machine->gameGuid, machine->title, save.tier, save.node);
  if (!_hasWon && save.tier == _buildingDataStore->currentTier) Advance(*machine);
  _hasWon = true;
  Assets().Get<VoidEvent>(CatchChannels::MachineWon)->Invoke();
}

void CatchGameHandler::Advance(const Machine& machine) const {
  BuildingSave& save = *_buildingDataStore->currentSave->Edit();
  const int tier = _buildingDataStore->currentTier, node = _buildingDataStore->currentNodeIndex;
  if (tier >= save.highestClaimedTier) save.highestClaimedNode = std::max(save.highestClaimedNode, node);
  save.highestClaimedTier = std::max(save.highestClaimedTier, tier);

  const int levels = machine.GetLevelCount(save.tier), next = std::max(node + 1, save.node);
  if (next <= levels) save.node = next;
  if (next == levels && save.tier + 1 < machine.tiers()) {
    save.node = 0;
    ++save.tier;
    save.highestClaimedNode = 0;
    save.decodeTimestamp = 0;
  }
}

}  // namespace Kelbo
