#include "Services/LocalAccounts.h"

#include <filesystem>

#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Compare.h"
#include "Services/AccountDatabase.h"
#include "Services/GroupFolder.h"
#include "Services/SecretFile.h"

namespace Services {

namespace {
// How soon another program's sign-in is noticed.
constexpr std::chrono::milliseconds pollInterval{500};
}  // namespace

LocalAccounts::LocalAccounts(Engine::Scheduler& scheduler, std::string folder, const std::string& device,
                             const Connection& connection)
    : _scheduler(scheduler),
      _folder(std::move(folder)),
      _device(device),
      _sessions(_folder, device),
      _connection(connection),
      _worker(scheduler) {
  _worker.SetTick([this] { FollowOtherPrograms(); }, pollInterval);
  if (!Engine::Files::Exists(_sessions.own)) return;
  // A session that cannot be read now is kept: the next sign-in tries it again.
  try {
    _current = AccountDatabase(_folder + "/accounts.db", _device).FindSession(_sessions.own);
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
}

LocalAccounts::~LocalAccounts() = default;

AccountDatabase& LocalAccounts::Database() {
  if (!_database) _database = std::make_unique<AccountDatabase>(_folder + "/accounts.db", _device);
  return *_database;
}

template <class F>
auto LocalAccounts::Ask(F work) {
  return _worker.Run([this, work = std::move(work), reaches = _connection.Reaches()] {
    try {
      if (!reaches) Connection::Fail();
      return work(Database());
    } catch (const ServiceError& error) {
      throw AccountError(AccountError::Kind::Failure, error.what());
    }
  });
}

Engine::Subscription LocalAccounts::Subscribe(const Engine::Trackable& owner,
                                              std::function<void()> listener) {
  auto greeting = std::make_shared<Engine::Event<>>();
  greeting->Add(owner, listener);
  Engine::Subscription subscription = _changed.Add(owner, std::move(listener));
  _greetings[subscription] = greeting;
  _scheduler.Post([this, life = GetLife(), subscription, greeting] {
    if (!life.IsAlive()) return;
    _greetings.erase(subscription);
    greeting->Raise();
  });
  return subscription;
}

void LocalAccounts::Unsubscribe(Engine::Subscription subscription) {
  _changed.Remove(subscription);
  if (auto greeting = _greetings.find(subscription); greeting != _greetings.end()) greeting->second->Clear();
}

void LocalAccounts::SetCurrent(std::optional<Account> account) {
  _current = std::move(account);
  _changed.Raise();
}

// On this device a player has one account: whoever signs in with one program does so with all.
void LocalAccounts::FollowOtherPrograms() {
  if (_connection.offline || !Engine::Files::Exists(_sessions.own)) return;
  std::optional<Account> account;
  try {
    account = Database().FindSession(_sessions.own);
  } catch (const Engine::Error&) {
    return;  // whoever asks for something is told
  }
  _worker.ToMain([weak = std::weak_ptr(_self), account = std::move(account)] {
    const auto self = weak.lock();
    if (self && account && (*self)->_current && *account != *(*self)->_current) (*self)->SetCurrent(account);
  });
}

Task<Account> LocalAccounts::Enter(Task<Account> signingIn) {
  int signOuts = _signOuts;
  Account account = co_await signingIn;
  if (signOuts != _signOuts) throw AccountError(AccountError::Kind::Other, "Signed out meanwhile.");
  SetCurrent(account);
  co_return account;
}

Task<Account> LocalAccounts::SignInAnonymously() {
  return Enter(Ask([sessions = std::pair(_sessions.own, _sessions.device)](AccountDatabase& database) {
    return database.SignInAnonymously(sessions.first, sessions.second);
  }));
}

Task<Account> LocalAccounts::SignIn(std::string email, std::string password, bool bringsGuest) {
  return Enter(Ask([=, file = _sessions.own](AccountDatabase& database) {
    return database.SignIn(email, password, file, bringsGuest);
  }));
}

Task<Account> LocalAccounts::LinkEmail(std::string email, std::string password) {
  return Enter(Ask([id = _current ? _current->id : "", email, password](AccountDatabase& database) {
    if (id.empty()) throw Engine::MissingObjectError("Nobody is signed in.");
    return database.LinkEmail(id, email, password);
  }));
}

Task<> LocalAccounts::SendPasswordReset(std::string email) {
  return Ask([file = LetterTo(email), email](AccountDatabase& database) {
    std::string code = database.StartReset(email);
    const std::string folder = std::filesystem::path(file).parent_path().string();
    Engine::Files::CreateFolder(folder);
    LetGroupIn(folder);
    WriteSecret(file, "To: " + email +
                          "\nSubject: Your new password\n\n"
                          "Kelbo asks for this code beside your new password. It is good for one hour.\n\n" +
                          code + "\n");
  });
}

std::string LocalAccounts::LetterTo(const std::string& email) const {
  constexpr size_t nameLength = 8;
  const std::string name = DigestOf(Engine::ToLower(email)).substr(0, nameLength);
  return std::filesystem::absolute(_folder).lexically_normal().string() + "/mail/" + name + ".txt";
}

Task<Account> LocalAccounts::ReplacePassword(std::string code, std::string newPassword, bool bringsGuest) {
  return Enter(Ask([=, file = _sessions.own](AccountDatabase& database) {
    return database.SignIn(database.FinishReset(code, newPassword), newPassword, file, bringsGuest);
  }));
}

void LocalAccounts::SignOut() {
  // Also possible offline: the device forgets its session.
  _worker.Run([this, file = _sessions.own] { Database().SignOut(file); }).Detach();
  // From here on this program's player is another one than the device's.
  _sessions.device = _sessions.own;
  _current.reset();
  ++_signOuts;
  _scheduler.Post([this, life = GetLife()] {
    if (life.IsAlive()) _changed.Raise();
  });
}

}  // namespace Services
