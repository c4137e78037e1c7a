#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"

namespace Services {

using Engine::Task;

struct Account {
  std::string id;
  bool isAnonymous = true;
  std::string email;
  bool hasReturned = false;  // after it had left this device; see `Accounts::SignIn`
  bool operator==(const Account&) const = default;
};

class AccountError : public Engine::Error {
 public:
  enum class Kind {
    Failure,  // the request itself failed, as without a connection
    EmailInUse,
    InvalidEmail,
    WrongPassword,
    UserNotFound,
    WeakPassword,
    WrongCode,
    Other
  };
  AccountError(Kind errorKind, const std::string& text) : Engine::Error(text), kind(errorKind) {}
  const Kind kind;
};

// The hosted sign-in. Tasks fail with an AccountError.
class Accounts {
 public:
  virtual ~Accounts() = default;
  // None before the first sign-in and after signing out.
  virtual const std::optional<Account>& Current() const = 0;

  // Called once soon after subscribing, and after every change of the account.
  virtual Engine::Subscription Subscribe(const Engine::Trackable& owner, std::function<void()> listener) = 0;
  virtual void Unsubscribe(Engine::Subscription subscription) = 0;

  // Gives the account that this device has already, if there is one.
  virtual Task<Account> SignInAnonymously() = 0;
  // Whoever played here without a name until now belongs to that account from then on. But where
  // it had left this device before, that is somebody else, who is back once it leaves again;
  // unless they ask for the account to go on with what they made (`bringsGuest`).
  virtual Task<Account> SignIn(std::string email, std::string password, bool bringsGuest = false) = 0;
  // Turns the current account into one with e-mail and password; its id stays.
  // Fails with a MissingObjectError if nobody is signed in.
  virtual Task<Account> LinkEmail(std::string email, std::string password) = 0;
  // The letter holds a code.
  virtual Task<> SendPasswordReset(std::string email) = 0;
  // Where this machine has put the letter.
  virtual std::string LetterTo(const std::string& email) const = 0;
  // Sets the password with that code, and signs in.
  virtual Task<Account> ReplacePassword(std::string code, std::string newPassword,
                                        bool bringsGuest = false) = 0;
  virtual void SignOut() = 0;
};

}  // namespace Services
