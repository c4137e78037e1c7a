#include "Catch/Start/CatchAuth.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/PlayerSession.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Start/AppReload.h"
#include "Catch/Start/SaveConflictPopup.h"
#include "Catch/Util/EndsWithin.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Log.h"
#include "Services/Accounts.h"

namespace Kelbo {

static Services::Accounts* FindAccounts() { return Engine::App::Current().FindSystem<Services::Accounts>(); }

// Without a session nobody was signed in, and nobody needs to be.
Engine::Task<> PlatformCatchAuth::TryLoginCachedUser() {
  return PlayerSession::PlayerId().empty() ? Engine::FinishedTask() : TryLogin();
}

Engine::Task<> PlatformCatchAuth::TryLogin() {
  if (!FindAccounts()) co_return;
  if (!FindAccounts()->Current()) {
    const Engine::Task<Services::Account> signingIn = FindAccounts()->SignInAnonymously();
    const Engine::Task<bool> waiting = EndsWithin(signingIn, 10);
    const bool hasAnswered = co_await waiting;
    if (!hasAnswered)
      Engine::Log::Error("The sign-in does not answer.");
    else if (signingIn.HasFailed())
      signingIn.Detach();  // logs it
  }
  if (const auto& account = FindAccounts()->Current()) PlayerSession::Begin(account->id);
}

void PlatformCatchAuth::Logout() { PlayerSession::End(); }

namespace {

// No autosave for as long as it exists, unless it is to stay off.
class AutosaveBreak {
 public:
  AutosaveBreak() { _saves->SetAutoSaveEnabled(false); }
  AutosaveBreak(const AutosaveBreak&) = delete;
  ~AutosaveBreak() {
    if (_saves && !_staysOff) _saves->SetAutoSaveEnabled(true);
  }
  void StayOff() { _staysOff = true; }

 private:
  Engine::Ref<SaveLoadController> _saves = SaveLoadController::Instance();
  bool _staysOff = false;
};

}  // namespace

Engine::Task<> CatchAuth::InitializeAsync() {
  _auth = std::make_unique<PlatformCatchAuth>();
  return _auth->TryLoginCachedUser();
}

// Whether the player keeps the cloud's copy rather than this game. Nobody is asked where this game
// went on from it.
Engine::Task<bool> CatchAuth::PrefersCloudCopy() {
  SaveLoadController::Instance()->InitializeCloud();
  const auto reading = SaveLoadController::Instance()->FindUnknownCloudMeta();
  const std::shared_ptr<const PlayerMetaData> cloud = co_await reading;
  if (!cloud) co_return false;
  const auto question = Engine::App::Current().assets.Get<SaveConflictPopupData>();
  PopupHandler::Instance()->RequestPopup<SaveConflictPopup>(question).SetData(
      *SaveLoadController::Get<PlayerMetaData>(), *cloud);
  _prefersCloud.reset();
  const auto answer = Engine::Wait::Until([this] { return _prefersCloud.has_value(); });
  co_await answer;
  co_return *_prefersCloud;
}

Engine::Task<> CatchAuth::TakeCloudCopy() {
  AutosaveBreak autosave;
  const auto replacing = SaveLoadController::Instance()->ReplaceByCloudCopy();
  const std::shared_ptr<const PlayerMetaData> summary = co_await replacing;
  PlayerPositionSaver::SaveStartOfWorld(summary->currentWorldTier);
  autosave.StayOff();
  AppReloadTrigger::Instance()->QueueAppReload();
}

Engine::Task<> CatchAuth::KeepInCloud() {
  const Engine::Task<bool> choosing = PrefersCloudCopy();
  const bool prefersCloud = co_await choosing;
  const Engine::Task<> keeping =
      prefersCloud ? TakeCloudCopy() : SaveLoadController::Instance()->SaveToCloud();
  co_await keeping;
}

Engine::Task<> CatchAuth::DoManualLoginAsync() {
  const Engine::Task<> signingIn = _auth->TryLogin();
  co_await signingIn;
  if (PlayerSession::PlayerId().empty()) co_return;
  // Not for good before one of the saves is settled on: the next start would take the
  // newer one without a question.
  PlayerSession::Postpone();
  SaveLoadController::Get<PlayerMetaData>()->Edit()->knownCloudTime = 0;
  try {
    const Engine::Task<> keeping = KeepInCloud();
    co_await keeping;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    // Nobody is signed in, so nothing writes over a copy that could not be looked at.
    PlayerSession::End();
    SaveLoadController::Instance()->InitializeCloud();
    throw;
  }
  PlayerSession::Begin(PlayerSession::PlayerId());
}

Engine::Task<> CatchAuth::Logout() {
  const Engine::Task<bool> choosing = PrefersCloudCopy();
  const bool prefersCloud = co_await choosing;
  if (!prefersCloud) {
    // What is not written there must not be deleted here.
    const Engine::Task<> saving = SaveLoadController::Instance()->SaveToCloud();
    co_await saving;
  }
  AutosaveBreak autosave;
  const Engine::Task<> deleting = SaveLoadController::DeleteLocalSave();
  co_await deleting;
  _auth->Logout();
  autosave.StayOff();
  AppReloadTrigger::Instance()->QueueAppReload();
}

}  // namespace Kelbo
