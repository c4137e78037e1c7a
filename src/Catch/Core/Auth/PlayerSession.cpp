/*
 * Remembers in a file which account began a session, and reports a player only while that same
 * account is signed in.
 */
#include "Catch/Core/Auth/PlayerSession.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Services/Accounts.h"

namespace Kelbo {

// Not among the preferences, which a new game deletes.
static std::string FileOfSession() {
  return (Engine::App::Current().options.dataFolder / "catching.player").string();
}

std::string PlayerSession::PlayerId() {
  const auto* accounts = Engine::App::Current().FindSystem<Services::Accounts>();
  if (!accounts || !accounts->Current() || !Engine::Files::Exists(FileOfSession())) return "";
  const std::string& id = accounts->Current()->id;
  // A file left by another account counts as no session: with "a" in the file and "b" signed in,
  // the result is empty.
  return Engine::Files::ReadText(FileOfSession()) == id ? id : "";
}

void PlayerSession::Begin(const std::string& account) { Engine::Files::WriteText(FileOfSession(), account); }
void PlayerSession::End() { Engine::Files::Delete(FileOfSession()); }

}  // namespace Kelbo
