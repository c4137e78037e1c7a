/*
 * Boots the game: claims the save files, signs in, loads the saves and picks the scene to open.
 * Boot runs Prepare and, if that ends without an error, TryLoadScene, which is called again after
 * the onboarding. Prepare must come first, as it sets _playerMeta, on which the later decisions
 * rest. HasProgress guards against both the onboarding and a reset, so earned levels or money
 * outweigh a wrong summary.
 */
#include "Catch/Start/CatchLoader.h"

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Start/CatchAuth.h"
#include "Catch/Start/InitialSave.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Catch/Util/TimeUtility.h"
#include "Database/Analytics.h"
#include "Database/CloudInitializer.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

using Engine::Task;

void InitialSave::Describe(Engine::Fields<InitialSave>& f) {
  f.Field("initialCurrencies", &InitialSave::initialCurrencies)
      .Field("initialTutorialGuid", &InitialSave::initialTutorialGuid);
}

// Adds to the balance rather than setting it, so ResetSave calls it only after the reset.
void InitialSave::PopulateSave() const { StateOf<Bank>()->Add(initialCurrencies); }

void CatchLoader::Initialize() { _initialSave = Engine::App::Current().assets.Get<InitialSave>(); }

Task<> CatchLoader::Boot() {
  std::string failure;
  try {
    if (!SaveFiles::Get().Claim()) {
      onAlreadyOpen();
      co_return;
    }
    const Task<> preparing = Prepare();
    co_await preparing;
  } catch (const Engine::CancelledError&) {
    // A cancelled boot is not a failure to show, so it does not reach onFailed.
    throw;
  } catch (const std::exception& error) {
    Engine::Log::Exception(error, this);
    failure = error.what();
  }
  if (failure.empty())
    TryLoadScene().Detach();
  else
    onFailed(failure);
}

Task<> CatchLoader::Prepare() {
  // Without the cloud the game goes on with what this device has.
  if (const auto* cloud = Engine::App::Current().FindSystem<CloudInitializer>();
      cloud && cloud->checkAndFixTask.IsSet()) {
    // Waits for the check to end, not for its success.
    const Engine::TaskEnd ready{cloud->checkAndFixTask.State()};
    co_await ready;
  }
  const Task<> signingIn = CatchAuth::Instance()->InitializeAsync();
  co_await signingIn;
  const Task<> loading = SaveLoadController::Instance()->InitializeAsync();
  co_await loading;

  _playerMeta = SaveLoadController::Get<PlayerMetaData>();
  if (SaveLoadController::Instance()->lostSummary()) RestoreSummary();
  LoadStatefulObjects();
  // This device remembers a place in the game that it had before.
  if (SaveLoadController::Instance()->tookCloudCopy())
    PlayerPositionSaver::SaveStartOfWorld(_playerMeta->currentWorldTier);
}

void CatchLoader::SelectWorld() {
  const auto world = StateOf<CurrentCatchWorld>();
  const auto meta = SaveLoadController::Get<PlayerMetaData>();
  world->SetCurrentWorld(meta->currentWorldTier);
  // Where the saved number has no world, the save is corrected along with the state, so the next
  // start does not meet the same error.
  if (world->current()) return;
  Engine::Log::Error("There is no world " + std::to_string(meta->currentWorldTier) +
                     "; the first one opens.");
  meta->Edit()->currentWorldTier = 0;
  world->SetCurrentWorld(0);
}

void CatchLoader::LoadStatefulObjects() {
  SelectWorld();
  TimeUtility::Load();
  CatchCollections::Load();
  StateOf<LevelManager>()->Load();
}

// There is progress, so the player is not new.
void CatchLoader::RestoreSummary() const {
  Engine::Log::Warning("The summary of the save was lost; the rest of it is taken over.");
  _playerMeta->Edit()->hasSave = _playerMeta->Edit()->finishedOnboarding = true;
  AddUnique(_playerMeta->Edit()->completedTutorials, _initialSave->initialTutorialGuid);
}

// More than a new player has: what the first steps have earned, too.
bool CatchLoader::HasProgress() const {
  // A record made on the spot holds the level that a new player starts with.
  if (SaveLoadController::Get<GeneralPlayerData>()->currentLevel > GeneralPlayerData().currentLevel)
    return true;
  const auto bank = StateOf<Bank>();
  const auto hasEarned = [&](const std::shared_ptr<Currency>& currency) {
    // Sums up all gifts in this currency: after gifts of 50 and 20, a balance of 70 is no
    // progress, but 71 is.
    IdleNum given;
    for (const Cost& cost : _initialSave->initialCurrencies)
      if (cost.currency == currency) given += cost.amount;
    return currency && bank->Get(currency) > given;
  };
  return hasEarned(bank->softCurrency) || hasEarned(bank->hardCurrency);
}

// Whoever has progress keeps it, whatever the summary says. First steps that were not
// completed go on.
bool CatchLoader::ShouldResetSave() const {
  if (HasProgress()) return false;
  const std::string& tutorial = _initialSave->initialTutorialGuid;
  // Without progress, a save that was never set up is reset, and so is one whose first tutorial is
  // not completed. Where there is no such tutorial, hasSave alone decides.
  return !_playerMeta->hasSave || !(tutorial.empty() || Contains(_playerMeta->completedTutorials, tutorial));
}

Task<> CatchLoader::ResetSave() {
  const Task<> resetting = SaveLoadController::Instance()->ResetDefaultSave();
  co_await resetting;
  // A copy from the cloud may have come after all.
  if (_playerMeta->hasSave) co_return;
  _initialSave->PopulateSave();
  PlayerPositionSaver::SavePosition({});
  _playerMeta->Edit()->hasSave = _playerMeta->Edit()->finishedOnboarding = true;
  // Replaces the Hub state that TryLoadScene has set before.
  if (!_initialSave->initialTutorialGuid.empty()) CatchFSM::ChangeState(CatchState::InitialTutorial);
}

Task<> CatchLoader::TryLoadScene() {
  CatchFSM::ChangeState(CatchState::Hub);
  Engine::SceneManager& scenes = Engine::App::Current().scenes;
  if (!_playerMeta->finishedOnboarding && !HasProgress()) {
    // Makes ShouldResetSave say yes when this method runs again after the onboarding, unless the
    // player has made progress by then.
    _playerMeta->Edit()->hasSave = false;
    if (const auto* analytics = Analytics::Instance()) analytics->EventOnboardingStarted();
    const Task<> loading = scenes.Load(Scenes::CatchOnboardingSceneIndex);
    co_await loading;
    co_return;
  }
  if (ShouldResetSave()) {
    const Task<> resetting = ResetSave();
    co_await resetting;
  } else if (!_playerMeta->hasSave) {
    // Reached only with progress but no hasSave: the flags are repaired and the rest of the save
    // stays.
    _playerMeta->Edit()->hasSave = _playerMeta->Edit()->finishedOnboarding = true;
  }
  // Prepare has done this already, but a reset or the onboarding may have changed the save since.
  LoadStatefulObjects();
  const Task<> loading = scenes.Load(Scenes::CatchSceneIndex);
  co_await loading;
}

}  // namespace Kelbo
