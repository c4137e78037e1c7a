/*
 * Signs the player in anonymously through the account service, and does nothing where there is
 * none. InitializeAsync renews only a session that already exists.
 */
#include "Catch/Core/Auth/CatchAuth.h"

#include "Catch/Util/EndsWithin.h"
#include "Engine/Core/Log.h"
#include "Services/Accounts.h"

namespace Kelbo {

static Services::Accounts* FindAccounts() { return Engine::App::Current().FindSystem<Services::Accounts>(); }

// Without a session nobody was signed in, and nobody needs to be.
Engine::Task<> PlatformCatchAuth::TryLoginCachedUser() {
  const Services::Accounts* accounts = FindAccounts();
  return accounts && accounts->Current() ? TryLogin() : Engine::FinishedTask();
}

Engine::Task<> PlatformCatchAuth::TryLogin() {
  if (!FindAccounts()) co_return;
  const Engine::Task<Services::Account> signingIn = FindAccounts()->SignInAnonymously();
  // Bounds the wait, so that a silent service cannot hold up the caller for good.
  const Engine::Task<bool> waiting = EndsWithin(signingIn, 10);
  const bool hasAnswered = co_await waiting;
  // A late or failed sign-in ends in the log and is not passed on to the caller.
  if (!hasAnswered)
    Engine::Log::Error("The sign-in does not answer.");
  else if (signingIn.HasFailed())
    signingIn.Detach();  // logs it
}

void PlatformCatchAuth::Logout() {
  if (auto* accounts = FindAccounts()) accounts->SignOut();
}

Engine::Task<> CatchAuth::InitializeAsync() {
  _auth = std::make_unique<PlatformCatchAuth>();
  return _auth->TryLoginCachedUser();
}

}  // namespace Kelbo
