/*
 * Turns experience into levels and plays what follows from them. Each change of the experience
 * balance may pay for one or more levels; the level manager then raises its event, which starts a
 * routine that waits for the hub and enters the level-up state. There the camera goes to a due
 * bridge, the bridges are built, and the way leads to an area unlock or back to the hub. These
 * steps pass bridge and feature on through the shared `AreaUnlocks`. The preview uses the same
 * camera steps to show a bridge that comes next.
 */
#include "Catch/Level/LevelHandler.h"

#include "Catch/Buildings/Bridge.h"
#include "Catch/Core/IBuildingSlot.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Util/Shortcuts.h"
#include "Database/Analytics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

static Engine::App& App() { return Engine::App::Current(); }

// ---- Levels

void LevelHandler::OnEnabled() {
  _bank = StateOf<Bank>();
  _levelManager = StateOf<LevelManager>();
  _listener = _bank->AddListener(_levelManager->xpCurrency, *this,
                                 [this](const auto&, const auto&, const auto&) { CheckLevelUp(); });
  _levelListener = App().assets.Get<VoidEvent>(CatchChannels::LevelUpdated)->AddListener(*this, [this] {
    // A level gained while a showing runs starts no second one; the loop in `ShowLevelUps` picks
    // up its bridges.
    if (_showing.IsDone()) _showing = StartRoutine(ShowLevelUps());
  });
  // Comes after both subscriptions, so that levels paid for right here are shown as well.
  CheckLevelUp();
}

void LevelHandler::OnDisabled() {
  _bank->RemoveListener(_levelManager->xpCurrency, _listener);
  App().assets.Get<VoidEvent>(CatchChannels::LevelUpdated)->RemoveListener(_levelListener);
}

bool LevelHandler::CanLevelUp() const {
  const IdleNum next = _levelManager->GetXPTotalForNextLevel();
  // A price of 0 stands for no further level. Without that test even an empty balance would cover
  // it, and the loop in `CheckLevelUp` could go on for nothing.
  return !_levelManager->isMaxLevel() && next > 0 && _bank->Get(_levelManager->xpCurrency) >= next;
}

// Paying tells of it, here too: that is for the loop. Each level has its own price.
void LevelHandler::CheckLevelUp() {
  // Spending calls the listener before the level has risen. With 250 and prices of 100 and 150, a
  // nested check would find 150 left and pay the old price of 100 again.
  if (_isLevellingUp) return;
  // The destructor clears the flag on every way out, an exception included; otherwise no later
  // check would get past the first line.
  struct End {
    bool& isLevellingUp;
    ~End() { isLevellingUp = false; }
  } end{_isLevellingUp = true};
  while (CanLevelUp()) {
    _bank->Spend(_levelManager->xpCurrency, _levelManager->GetXPTotalForNextLevel());
    _levelManager->LevelUp();
  }
}

Engine::Routine LevelHandler::ShowLevelUps() {
  const Engine::Wait hub = Engine::Wait::Until([] { return CatchFSM::currentState() == CatchState::Hub; });
  // Started from within the loop that raises levels; a frame later that loop is through, and
  // levels gained together share one showing.
  co_await Engine::Wait::Frame();
  co_await hub;
  // The state is entered at least once, even with no bridge due; `PreLevelUp` then goes straight
  // back to the hub. It is entered again while bridges are still due.
  do {
    CatchFSM::ChangeState(CatchState::PreLevelUp);
    co_await hub;
  } while (!PreLevelUp::FindDueBridges().empty());
}

// ---- Sequences

void CameraSequence::GoTo(const IBuildingSlot& slot) {
  // The reference cast throws if a slot is not a component as well.
  const auto& component = dynamic_cast<const Engine::Component&>(slot);
  App().assets.Get<TransformEvent>(CatchChannels::CameraGoToTransform)->Invoke(&component.Object());
}

void CameraSequence::ReturnToPlayer() {
  App().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
}

Engine::Wait CameraSequence::Arrival(bool isAtPlayer) {
  const Engine::Ref<CatchCamera> camera = CatchCamera::Instance();
  // The reference is checked on each look, so a camera that is missing or goes away ends the wait
  // instead of holding it forever.
  return Engine::Wait::Until([=] {
    return !camera || !(isAtPlayer ? camera->IsCameraMovingToPlayer() : camera->IsCameraMovingToTarget());
  });
}

std::shared_ptr<Bridge> CameraSequence::BridgeOn(const IBuildingSlot& slot) {
  return std::dynamic_pointer_cast<Bridge>(slot.placedBuilding());
}

std::vector<IBuildingSlot*> CameraSequence::FindBridges() {
  auto slots = App().scenes.FindAll<IBuildingSlot>();
  // Whoever takes a slot from this list may use its bridge without testing for null, as long as
  // nothing has changed in between.
  std::erase_if(slots, [](const IBuildingSlot* slot) { return !BridgeOn(*slot); });
  return slots;
}

// Also those of levels that were passed in one go, and one that was being built when
// the player died.
std::vector<IBuildingSlot*> PreLevelUp::FindDueBridges() {
  const auto pending = StateOf<AreaUnlocks>()->pendingBridge;
  auto slots = FindBridges();
  std::erase_if(slots, [&](const IBuildingSlot* slot) {
    // The pending bridge stays in the list even when its slot no longer offers to build, so an
    // interrupted showing can be taken up again.
    return !slot->CanAutoBuild() && (!pending || slot->placedBuilding() != pending);
  });
  return slots;
}

void PreLevelUp::OnDisabled() {
  // The state may end while the banner is up, before `Run` gets to hide it.
  if (levelUp) levelUp->SetActive(false);
}

Engine::Routine PreLevelUp::Run() {
  const auto due = FindDueBridges();
  // The routine lasts many frames and slots may vanish meanwhile. These references can be tested
  // later, which the plain pointers cannot.
  const std::vector<Engine::Ref<IBuildingSlot>> bridges(due.begin(), due.end());
  if (bridges.empty()) {
    // `Run` is started by `OnEnabled`; the frame keeps this change of state out of the one that
    // enabled it.
    co_await Engine::Wait::Frame();
    CatchFSM::ChangeState(CatchState::Hub);
    co_return;
  }
  const auto bridge = BridgeOn(*bridges[0]);
  GoTo(*bridges[0]);
  const Engine::Wait arrival = Arrival(false);
  co_await arrival;
  if (levelUp) levelUp->SetActive(true);
  PlaySound(SFX::OnLevelUp);
  co_await Engine::Wait::Seconds(0.5);
  // Noted before building starts and cleared only once all is built: if the sequence breaks off
  // between, `FindDueBridges` still finds this bridge.
  StateOf<AreaUnlocks>()->pendingBridge = bridge;
  for (const auto& slot : bridges)
    if (slot) slot->AutoBuild();
  const Engine::Wait built = Engine::Wait::Until([bridges] {
    // A slot that is gone counts as built, or the wait would never end.
    return std::all_of(bridges.begin(), bridges.end(),
                       [](const auto& slot) { return !slot || slot->isConstructed(); });
  });
  co_await built;
  co_await Engine::Wait::Seconds(1);
  if (levelUp) levelUp->SetActive(false);
  StateOf<AreaUnlocks>()->pendingBridge = nullptr;
  Announce(FindArea(bridge));
}

CatchArea* PreLevelUp::FindArea(const std::shared_ptr<Bridge>& bridge) {
  for (CatchArea* area : App().scenes.FindAll<CatchArea>())
    if (area->bridge && area->bridge->placedBuilding() == bridge) return area;
  return nullptr;
}

void PreLevelUp::Announce(const CatchArea* area) {
  const int level = StateOf<LevelManager>()->currentLevel();
  const auto* analytics = Analytics::Instance();
  if (area && analytics) analytics->EventAreaUnlocked(area->areaData->name, level);
  const auto* features = FeatureController::Instance();
  if (area && features)
    for (const auto& feature : features->features())
      if (feature->requiredArea == area->areaData && !feature->suppressPopup) {
        // The first fitting feature wins. It is stored before the state changes, and on this way
        // the camera is not called back from here.
        StateOf<AreaUnlocks>()->pendingUnlock = feature;
        return CatchFSM::ChangeState(CatchState::AreaUnlock);
      }
  ReturnToPlayer();
  CatchFSM::ChangeState(CatchState::Hub);
}

Engine::Routine AreaUnlockPreview::Run() {
  const auto last = StateOf<AreaUnlocks>()->lastUnlocked;
  IBuildingSlot* target = nullptr;
  for (IBuildingSlot* slot : FindBridges()) {
    const auto bridge = BridgeOn(*slot);
    // Only the first match is kept, in the order in which the scene gives its slots.
    if (!target && bridge->showCameraPreview && bridge->requiredUnlocked == last) target = slot;
  }
  if (target) {
    GoTo(*target);
    const Engine::Wait arrival = Arrival(false);
    co_await arrival;
    co_await Engine::Wait::Seconds(0.5);
    ReturnToPlayer();
    // The hub has to wait until the camera is back with the player.
    const Engine::Wait returned = Arrival(true);
    co_await returned;
  } else {
    co_await Engine::Wait::Frame();
  }
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo
