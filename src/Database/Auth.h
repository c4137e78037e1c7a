#pragma once

#include <exception>
#include <functional>
#include <string>

#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Services/Accounts.h"
#include "Storage/UserData.h"

namespace Kelbo {

// Signs the player in and keeps `CurrentUser` up to date. Nobody stays signed out:
// who has no account yet, or leaves theirs, gets an anonymous one.
class Auth : public StatefulObject {
 public:
  static void Describe(Engine::Fields<Auth>& f);
  // The service lets many have this one.
  std::string defaultUsername = std::string(UserData::anonymousUserName);

  struct Result {
    bool success = true;
    std::string errorMessage;  // for the player
  };
  using ResultTask = Engine::Task<Result>;

  // Signs in as soon as the services can be used. Later calls change nothing.
  void Initialize();

  // None of these fails; they are carried out one after another.
  ResultTask SignInAnonymouslyAsync();
  // Turns the current account into one with a password; its id stays.
  ResultTask SignupAsync(std::string username, std::string email, std::string password);
  // See `Services::Accounts::SignIn`.
  ResultTask LoginAsync(std::string email, std::string password, bool bringsGuest = false);
  ResultTask ResetPasswordAsync(std::string email);
  // With the code from the letter; signs in, too.
  ResultTask ReplacePasswordAsync(std::string code, std::string newPassword, bool bringsGuest = false);
  void Signout();

  static Result CreateResult(const std::exception& error);
  static std::string GetError(Services::AccountError::Kind kind);

 private:
  ResultTask InTurn(std::function<ResultTask()> operation);
  ResultTask SignInAnonymously();
  ResultTask Signup(std::string username, std::string email, std::string password);
  ResultTask Login(Engine::Task<Services::Account> signingIn);
  ResultTask ResetPassword(std::string email);
  ResultTask Restore();
  Engine::Task<> OnAuthStateChanged();
  Engine::Task<> Enter(Services::Account account);

  bool _isInitialized = false;
  Engine::Task<> _lastTurn = Engine::FinishedTask();
};

}  // namespace Kelbo
