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

// False where the player has to choose between two saves first.
Engine::Task<bool> CatchAuth::JoinCloud() {
  const Engine::Ref<SaveLoadController> saves = SaveLoadController::Instance();
  saves->InitializeCloud();
  const auto reading = saves->GetCloudMeta();
  const std::shared_ptr<const PlayerMetaData> cloud = co_await reading;
  // What cannot be read must not be written over.
  if (saves->missedCloud()) throw Engine::Error("The cloud's copy of the progress cannot be read now.");
  if (cloud && cloud->hasSave) {
    const auto question = Engine::App::Current().assets.Get<SaveConflictPopupData>();
    PopupHandler::Instance()->RequestPopup<SaveConflictPopup>(question).SetData(
        *SaveLoadController::Get<PlayerMetaData>(), *cloud);
    co_return false;
  }
  const Engine::Task<> saving = saves->SaveToCloud();
  co_await saving;
  co_return true;
}

Engine::Task<> CatchAuth::DoManualLoginAsync() {
  AutosaveBreak autosave;
  const Engine::Task<> signingIn = _auth->TryLogin();
  co_await signingIn;
  if (PlayerSession::PlayerId().empty()) co_return;
  // Not for good before one of the saves is settled on: the next start would take the
  // newer one without a question.
  PlayerSession::Postpone();
  try {
    const Engine::Task<bool> joining = JoinCloud();
    const bool isSettled = co_await joining;
    if (isSettled)
      PlayerSession::Begin(PlayerSession::PlayerId());
    else
      autosave.StayOff();
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Leave();
    throw;
  }
}

// Nobody is signed in, so nothing writes over a copy that could not be looked at.
void CatchAuth::Leave() {
  PlayerSession::End();
  SaveLoadController::Instance()->InitializeCloud();
}

void CatchAuth::ChooseLocal() { Settle(SaveLoadController::Instance()->SaveToCloud(), false).Detach(); }
void CatchAuth::ChooseCloud() { Settle(TakeCloudCopy(), true).Detach(); }

Engine::Task<> CatchAuth::TakeCloudCopy() {
  const auto replacing = SaveLoadController::Instance()->ReplaceByCloudCopy();
  const std::shared_ptr<const PlayerMetaData> summary = co_await replacing;
  PlayerPositionSaver::SaveStartOfWorld(summary->currentWorldTier);
}

Engine::Task<> CatchAuth::Settle(Engine::Task<> choice, bool isOfCloud) {
  AutosaveBreak autosave;
  try {
    co_await choice;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const std::exception& error) {
    Engine::Log::Exception(error, this);
    Leave();
    // The settings look for the player when they open.
    CatchFSM::ChangeState(CatchState::Hub);
    PopupHandler::Instance()->RequestPopup<SimplePopup>(
        Engine::App::Current().assets.Get<SimplePopupData>("cloudLost"));
    co_return;
  }
  PlayerSession::Begin(PlayerSession::PlayerId());
  if (!isOfCloud) co_return;
  autosave.StayOff();
  AppReloadTrigger::Instance()->QueueAppReload();
}

Engine::Task<> CatchAuth::Logout() {
  const Engine::Ref<SaveLoadController> saves = SaveLoadController::Instance();
  if (saves->missedCloud()) {
    // What could not be read at the start may be newer, or whole where this is not.
    const Engine::Task<bool> joining = JoinCloud();
    const bool isSettled = co_await joining;
    if (!isSettled) {
      saves->SetAutoSaveEnabled(false);
      PlayerSession::Postpone();
      co_return;
    }
  }
  saves->InitializeCloud();  // what is not written there must not be deleted here
  const Engine::Task<> saving = saves->SaveToCloud();
  co_await saving;
  AutosaveBreak autosave;
  const Engine::Task<> deleting = SaveLoadController::DeleteLocalSave();
  co_await deleting;
  _auth->Logout();
  autosave.StayOff();
  AppReloadTrigger::Instance()->QueueAppReload();
}

}  // namespace Kelbo
