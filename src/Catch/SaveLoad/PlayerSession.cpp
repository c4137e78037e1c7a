/*
 * Tells whose progress goes to the cloud. The device's current account counts as signed in when it
 * matches either the session file, which outlasts the run, or the postponed account, which is held
 * in an app system and ends with it. Postpone moves the id from the file to memory.
 */
#include "Catch/SaveLoad/PlayerSession.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Services/Accounts.h"
#include "Services/SecretFile.h"

namespace Kelbo {

// Not among the preferences, which a new game deletes.
static std::string FileOfSession() {
  return (Engine::App::Current().options.dataFolder / "catching.player").string();
}

namespace {
struct Postponed {
  std::string account;
};
}  // namespace

static std::string& PostponedAccount() {
  Engine::App& app = Engine::App::Current();
  Postponed* postponed = app.FindSystem<Postponed>();
  return (postponed ? *postponed : app.AddSystem<Postponed>()).account;
}

std::string PlayerSession::PlayerId() {
  const auto* accounts = Engine::App::Current().FindSystem<Services::Accounts>();
  if (!accounts || !accounts->Current()) return "";
  const std::string& id = accounts->Current()->id;
  if (PostponedAccount() == id) return id;
  // A file that names another account does not count.
  return Services::ReadSecret(FileOfSession()) == id ? id : "";
}

void PlayerSession::Begin(const std::string& account) {
  Engine::Files::WriteText(FileOfSession(), account);
  PostponedAccount().clear();
}

void PlayerSession::Postpone() {
  // Asked before the file is deleted, since the answer may rest on it.
  const std::string account = PlayerId();
  Engine::Files::Delete(FileOfSession());
  PostponedAccount() = account;
}

void PlayerSession::End() {
  Engine::Files::Delete(FileOfSession());
  PostponedAccount().clear();
}

}  // namespace Kelbo
