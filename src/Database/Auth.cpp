/*
 * Signs players in and out and fills `CurrentUser` from the account and the stored user document.
 * The public calls ending in Async hand a private operation to `InTurn`, which runs one at a time
 * and turns exceptions into a `Result` with a text for the player. The callback that `Initialize`
 * subscribes leads to `Restore`, which waits in the same queue. Signing in and restoring both end
 * in `Enter`, while `Signup` keeps the user it has and changes only the name and the account.
 */
#include "Database/Auth.h"

#include "Database/CommentsDb.h"
#include "Database/CurrentUser.h"
#include "Database/DatabaseInternal.h"
#include "Database/QuestDB.h"
#include "Database/UserCaches.h"
#include "Database/UserDataDb.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Services/PushTopics.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Services::Account;
using Services::AccountError;

static Services::Accounts& Service() { return Engine::App::Current().System<Services::Accounts>(); }

// An empty `user` is allowed: it still gets the account's id, which is how `Restore` carries on
// when the stored data can't be loaded.
static void SetCurrentUser(UserData user, const Account& account) {
  // Whatever was stored, new games need to know their author.
  user.guid = account.id;
  StateOf<CurrentUser>()->Initialize(std::move(user), account.isAnonymous, account.hasReturned);
}

void Auth::Describe(Engine::Fields<Auth>& f) { f.Field("defaultUsername", &Auth::defaultUsername); }

void Auth::Initialize() {
  // The flag is set in the same step that tests it, so a second call can't subscribe again.
  if (std::exchange(_isInitialized, true)) return;
  Service().Subscribe(*this, [this] { OnAuthStateChanged().Detach(); });
}

// Each call puts its own turn at the end of the queue before it waits for the one before, so
// operations run in the order of the calls. An operation must call the private methods and not the
// Async ones: a nested turn would wait for the outer one, which can't end before it.
Auth::ResultTask Auth::InTurn(std::function<ResultTask()> operation) {
  const Engine::CompletionSource<> turn;
  const Task<> before = std::exchange(_lastTurn, turn.GetTask());
  co_await before;
  Result result;
  try {
    const ResultTask running = operation();
    result = co_await running;
  } catch (const std::exception& error) {
    // Catching here makes sure that `turn.Set()` is reached; otherwise one failed sign-in would
    // block all later operations.
    result = CreateResult(error);
  }
  turn.Set();
  co_return result;
}

// All screens wait for the player, so this goes on until there is a connection.
Task<> Auth::OnAuthStateChanged() {
  constexpr float retrySeconds = 3;
  for (bool isFirst = true;; isFirst = false) {
    // Each attempt takes a turn of its own and the pause lies outside it, so a login by the player
    // can run between two attempts.
    const ResultTask restoring = InTurn([this] { return Restore(); });
    const Result result = co_await restoring;
    if (result.success) co_return;
    // Only the first failure is logged, or a long time offline would add an entry every 3 seconds.
    if (isFirst)
      Engine::Log::Error(Engine::Format("SignInAnonymously failed with error '{0}'", result.errorMessage),
                         this);
    co_await Engine::Wait::RealSeconds(retrySeconds);
  }
}

// Fails only if there is no account and none can be made, and then the caller tries again. A known
// account whose data can't be loaded counts as success.
Auth::ResultTask Auth::Restore() {
  const std::optional<Account> account = Service().Current();
  if (!account) {
    const ResultTask signingIn = SignInAnonymously();
    const Result result = co_await signingIn;
    co_return result;
  }
  bool isEntered = false;
  try {
    const Task<> entering = Enter(*account);
    co_await entering;
    isEntered = true;
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error, this);
  }
  // The app can be used without what is stored about the player, but not without knowing who it is.
  if (!isEntered) SetCurrentUser({}, *account);
  co_return Result();
}

// Also makes the document of a user who has none, maybe because the program was closed too early.
Task<> Auth::Enter(Account account) {
  if (!account.isAnonymous) {
    // What the player made here before signing in. What fails now is done at the next start.
    const auto bringing =
        Functions::CallFunction(Engine::Value::Map({{"tiers", QuestDB::TierOrder()}}), "bringGuests");
    co_await bringing;
  }
  const auto read = UserDataDb::FindUser(account.id);
  std::optional<UserData> user = co_await read;
  if (!user) {
    const auto creation = UserDataDb::CreateUser(account.id, defaultUsername);
    user = co_await creation;
  }
  // Comes after the guest's data was brought and the document read or created, so whoever reacts
  // to the new user finds both done.
  SetCurrentUser(std::move(*user), account);
  // A device asks only once whether it may tell its players something.
  if (Engine::App::Current().System<Services::PushTopics>().HasToken())
    NotificationsHelper::UpdateNotificationsToken().Detach();
}

Auth::ResultTask Auth::SignInAnonymously() {
  const Task<Account> signingIn = Service().SignInAnonymously();
  const Account account = co_await signingIn;
  if (account.isAnonymous)
    Engine::Log::Info(Engine::Format("SUCCESS > CREATE ANON USER. ID = {0}, anon {1}", account.id, true));
  else
    Engine::Log::Warning("Requested anonymous sign-in but got non-anon user. Restoring user data.");
  const Task<> entering = Enter(account);
  co_await entering;
  co_return Result();
}

Auth::ResultTask Auth::Signup(std::string username, std::string email, std::string password) {
  UserData user = StateOf<CurrentUser>()->user;
  const std::string oldName = user.username;
  // It may be the player's own since a sign-up that was interrupted.
  if (username != oldName || oldName == defaultUsername) {
    const Task<bool> search = UserDataDb::CheckUsernameExists(username);
    const bool isTaken = co_await search;
    if (isTaken) co_return Result{false, "This username is taken"};
  }
  // The name comes first: an account that has an address already could not get one any more.
  const Task<> naming = DatabaseInternal::Store().Merge(
      {CloudCollections::UserCollection, user.guid},
      Engine::Value::Map({{std::string(UserData::usernameFieldName), username}}));
  try {
    co_await naming;
  } catch (const Services::ServiceError& error) {
    // By somebody else a moment ago, or with other capitals.
    if (error.kind != Services::ServiceError::Kind::Denied) throw;
    co_return Result{false, "This username is taken"};
  }
  const Task<Account> linking = Service().LinkEmail(std::move(email), std::move(password));
  // Waits for the end without throwing, so that the old name can be put back first. A catch block
  // could not do this, because `co_await` is not allowed in one.
  const Engine::TaskEnd end{linking.State()};
  co_await end;
  if (linking.HasFailed()) {
    const Task<UserData> undoing = UserDataDb::InitializeUser(user.guid, oldName);
    co_await undoing;
  }
  // If linking failed, this throws its error, and `CurrentUser` stays as it was.
  const Account account = co_await linking;
  user.username = std::move(username);
  SetCurrentUser(std::move(user), account);
  co_return Result();
}

Auth::ResultTask Auth::Login(Task<Account> signingIn) {
  const Account account = co_await signingIn;
  const Task<> entering = Enter(account);
  co_await entering;
  co_return Result();
}

Auth::ResultTask Auth::ResetPassword(std::string email) {
  const Task<> sending = Service().SendPasswordReset(std::move(email));
  co_await sending;
  co_return Result();
}

Auth::ResultTask Auth::SignInAnonymouslyAsync() {
  return InTurn([this] { return SignInAnonymously(); });
}
Auth::ResultTask Auth::SignupAsync(std::string username, std::string email, std::string password) {
  // The texts are captured by copy, since the operation may start long after this call has
  // returned.
  return InTurn([=, this] { return Signup(username, email, password); });
}
Auth::ResultTask Auth::LoginAsync(std::string email, std::string password, bool bringsGuest) {
  // The service is called inside the operation, so the sign-in doesn't begin before its turn.
  return InTurn([=, this] { return Login(Service().SignIn(email, password, bringsGuest)); });
}
Auth::ResultTask Auth::ResetPasswordAsync(std::string email) {
  return InTurn([=, this] { return ResetPassword(email); });
}
Auth::ResultTask Auth::ReplacePasswordAsync(std::string code, std::string newPassword, bool bringsGuest) {
  return InTurn([=, this] { return Login(Service().ReplacePassword(code, newPassword, bringsGuest)); });
}
void Auth::Signout() {
  if (!_isInitialized) return;
  Service().SignOut();
  StateOf<CurrentUser>()->Leave();
}

Auth::Result Auth::CreateResult(const std::exception& error) {
  if (const auto* failure = dynamic_cast<const AccountError*>(&error))
    return {false, GetError(failure->kind)};
  using Kind = Services::ServiceError::Kind;
  const auto* failure = dynamic_cast<const Services::ServiceError*>(&error);
  // For the player these two kinds count as a lost connection; other service errors are logged and
  // get the general text below.
  if (failure && (failure->kind == Kind::Unavailable || failure->kind == Kind::NoRoom))
    return {false, GetError(AccountError::Kind::Failure)};
  Engine::Log::Exception(error);
  return {false, "Unhandled exception"};
}

std::string Auth::GetError(AccountError::Kind kind) {
  // There is no default case, so that a compiler can warn when a new kind has no text. `Other`
  // leaves the switch for the general message.
  switch (kind) {
    case AccountError::Kind::Failure:
      return "Check internet connection";
    case AccountError::Kind::EmailInUse:
      return "Account already exists";
    case AccountError::Kind::InvalidEmail:
      return "That's not a valid email";
    case AccountError::Kind::WrongPassword:
      return "Incorrect username or password";
    case AccountError::Kind::UserNotFound:
      return "User not found";
    case AccountError::Kind::WeakPassword:
      return "Password must be 8+ characters";
    case AccountError::Kind::WrongCode:
      return "This code is wrong or too old";
    case AccountError::Kind::Other:
      break;
  }
  return "Authentication error. Try again.";
}

}  // namespace Kelbo
