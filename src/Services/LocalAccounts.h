#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "Services/Accounts.h"
#include "Services/Connection.h"
#include "Services/DeviceSessions.h"
#include "Services/Worker.h"

namespace Services {

class AccountDatabase;

class LocalAccounts : public Accounts, public Engine::Trackable {
 public:
  // Each device has a sign-in of its own, which survives the program; see `DeviceSessions`.
  LocalAccounts(Engine::Scheduler& scheduler, std::string folder, const std::string& device,
                const Connection& connection);
  ~LocalAccounts() override;

  const std::optional<Account>& Current() const override { return _current; }
  Engine::Subscription Subscribe(const Engine::Trackable& owner, std::function<void()> listener) override;
  void Unsubscribe(Engine::Subscription subscription) override;

  Task<Account> SignInAnonymously() override;
  Task<Account> SignIn(std::string email, std::string password, bool bringsGuest) override;
  Task<Account> LinkEmail(std::string email, std::string password) override;
  // This machine sends no mail: each address has its last letter in the folder "mail".
  Task<> SendPasswordReset(std::string email) override;
  std::string LetterTo(const std::string& email) const override;
  Task<Account> ReplacePassword(std::string code, std::string newPassword, bool bringsGuest) override;
  void SignOut() override;

 private:
  AccountDatabase& Database();
  template <class F>
  auto Ask(F work);
  Task<Account> Enter(Task<Account> signingIn);
  void SetCurrent(std::optional<Account> account);
  void FollowOtherPrograms();

  Engine::Scheduler& _scheduler;
  std::string _folder, _device;
  DeviceSessions _sessions;
  const Connection& _connection;
  std::optional<Account> _current;
  int _signOuts = 0;
  Engine::Event<> _changed;
  // The first calls of new listeners, still to come.
  std::unordered_map<Engine::Subscription, std::shared_ptr<Engine::Event<>>> _greetings;

  std::unique_ptr<AccountDatabase> _database;  // worker only
  std::shared_ptr<LocalAccounts*> _self = std::make_shared<LocalAccounts*>(this);
  Worker _worker;
};

}  // namespace Services
