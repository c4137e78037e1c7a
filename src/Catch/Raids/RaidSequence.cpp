#include "Catch/Raids/RaidSequence.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/HeroController.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Util/TimeStop.h"
#include "Catch/Util/TimeUtility.h"
#include "Database/Analytics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Math/Functions.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Collections.h"
#include "Widgets/LoadingVisuals.h"

namespace Kelbo {

using Engine::App;

static std::shared_ptr<CurrentRaid> TheRaid() { return StateOf<CurrentRaid>(); }

void RaidSpawner::Init(CatchArea* area, int floor) {
  const auto raid = TheRaid();
  if (raid->Difficulty() < minimumDifficulty) return Object().SetActive(false);
  const int seed =
      int(uint32_t(raid->data->GetFoorSeed(*raid->save, floor)) + uint32_t(Object().SiblingIndex()));
  const auto rolled = raid->data->enemyTables.At(raid->Difficulty())->Roll<Engine::Template>(1, seed, 0);
  if (rolled.empty()) return Object().SetActive(false);
  prefab = rolled[0].obj;
  maxObjects = rolled[0].quantity;
  ObjectSpawner::Init(area);
}

// ---- The beginning

void RaidSequence::OnCreated() {
  _raid = TheRaid();
  _player = PlayerController::Instance();
  _beginRaidTime = TimeUtility::GetTime();
  CatchFSM::onChangeState().Add(*this, [this](CatchState state) {
    if (state == CatchState::Dead && _timeLeftAtDeath == 0) _timeLeftAtDeath = TimeRemaining();
  });
  MakeFloors();
  RefreshFloorVisibility();
}

void RaidSequence::MakeFloors() {
  const auto& table = _raid->data->floorTables.At(_raid->Difficulty());
  const int seed = _raid->data->GetSeed(*_raid->save);
  for (const auto& rolled : table->Roll<Engine::Template>(_raid->data->floorsPerRaid, seed, 0))
    if (rolled.obj) _floors.push_back(&rolled.obj->Instantiate(areaRoot.Get()));
  for (int i = 0; i < int(_floors.size()); ++i)
    for (RaidSpawner* spawner : _floors[size_t(i)]->AllInChildren<RaidSpawner>(true))
      spawner->Init(_floors[size_t(i)]->GetComponent<CatchArea>(), i);
}

void RaidSequence::RefreshFloorVisibility() {
  _spawners.clear();
  for (int i = 0; i < int(_floors.size()); ++i) _floors[size_t(i)]->SetActive(i == _currentFloorIndex);
  if (HasIndex(_floors, _currentFloorIndex))
    for (RaidSpawner* spawner : _floors[size_t(_currentFloorIndex)]->AllInChildren<RaidSpawner>(true))
      if (spawner->Object().IsActive()) _spawners.push_back(spawner);
  for (auto* ways : App::Current().scenes.FindAll<Engine::NavigationSurface>()) ways->RebuildWhenNeeded();
}

void RaidSequence::OnEnabled() { StartRoutine(BeginSequence()); }

Engine::Routine RaidSequence::BeginSequence() const {
  const TimeStop stop;
  co_await Engine::Wait::RealSeconds(1);
  loadingScreen->Hide();
}

// ---- The run

float RaidSequence::TimeAllowed() const { return _raid->data->raidTimes.At(_raid->Difficulty()); }

float RaidSequence::TimeRemaining() const {
  return std::max(0.0f, TimeAllowed() - float(TimeUtility::GetTime() - _beginRaidTime));
}

void RaidSequence::OnUpdate() {
  if (CatchFSM::currentState() != CatchState::Raid) return;
  timeRemainingText->SetText(TimeUtility::GetTimeString(TimeRemaining(), 2));
  if (TimeRemaining() <= 0) {
    _loseReason = RaidLoseReason::Timeout;
    return _player->Kill();
  }
  int living = 0;
  for (const auto& spawner : _spawners) living += spawner->activeObjects();
  ShowProgress(living);
  if (!IsFloorCleared(living)) return;
  // A table may have given fewer floors than were asked for.
  if (_currentFloorIndex + 1 >= int(_floors.size())) return CatchFSM::ChangeState(CatchState::RaidWin);
  _floorTransitionPending = true;
  StartRoutine(NextFloorSequence());
}

void RaidSequence::ShowProgress(int living) const {
  const int floor = _currentFloorIndex + 1, count = int(_floors.size());
  floorsText->SetText(Engine::Format("floor: {0}/{1}", floor, count));
  floorFill->fillAmount = float(floor) / float(std::max(count, 1));
  creaturesRemainingText->SetText(Engine::Format("creatures remaining on this floor: {0}", living));
}

bool RaidSequence::IsFloorCleared(int living) const {
  return living == 0 && !_floorTransitionPending &&
         std::all_of(_spawners.begin(), _spawners.end(),
                     [](const auto& spawner) { return spawner->totalSpawns() > 0; });
}

// The clock of the raid stands still meanwhile.
Engine::Routine RaidSequence::NextFloorSequence() {
  floorTransitionText->Object().SetActive(true);
  for (float left = floorTransitionTime; left > 0;) {
    const float seconds = App::Current().clock.DeltaTime();
    _beginRaidTime += double(seconds);
    left -= seconds;
    floorTransitionText->SetText(Engine::Format("Next floor in\n{0}", Engine::CeilToInt(double(left))));
    co_await Engine::Wait::Frame();
  }
  floorTransitionText->Object().SetActive(false);
  ++_currentFloorIndex;
  RefreshFloorVisibility();
  _player->GetTransform().SetPosition({});
  if (auto* squad = ActiveHeroHandler::Instance()) squad->ActivateSquad();
  _floorTransitionPending = false;
}

// ---- The end

bool RaidSequence::CanUseAd(RaidLoseReason reason) const { return !Contains(_adsUsed, reason); }
void RaidSequence::UseAd(RaidLoseReason reason) { AddUnique(_adsUsed, reason); }

void RaidSequence::ContinueRaid() {
  const float left = _loseReason == RaidLoseReason::Timeout ? timerBoostAmount : _timeLeftAtDeath;
  _beginRaidTime = TimeUtility::GetTime() - double(TimeAllowed() - left);
  _loseReason = RaidLoseReason::Death;
  _timeLeftAtDeath = 0;
  _player->OnSpawn(_player->GetTransform().Position());
  CatchFSM::ChangeState(CatchState::Raid);
}

void RaidSequence::EndLevel(bool hasWon) const {
  BuildingSave& save = *_raid->save->Edit();
  if (const auto* analytics = Analytics::Instance())
    analytics->EventRaidLevelComplete(_raid->data->guid, _raid->data->title, save.node, hasWon);
  ++save.node;
}

}  // namespace Kelbo
