#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Services/Accounts.h"
#include "Services/Sqlite.h"

namespace Services {

// The service's side of signing in. Passwords, sessions and reset codes are kept
// only as digests.
class AccountDatabase {
 public:
  // Before anybody opens it; see Sqlite::Rescue.
  static bool Rescue(const std::string& path);
  // The device is the one whose sessions are asked about.
  explicit AccountDatabase(const std::string& path, std::string device = "");

  // The account of the session whose secret the file holds.
  std::optional<Account> FindSession(const std::string& file);
  // Gives that account, else starts a session of the device's: of whoever is signed in there, of
  // the nameless one that played here, or of a new one.
  Account SignInAnonymously(const std::string& file, const std::string& deviceFile);
  // See `Accounts::SignIn`.
  Account SignIn(const std::string& email, const std::string& password, const std::string& file,
                 bool bringsGuest);
  Account LinkEmail(const std::string& account, const std::string& email, const std::string& password);
  void SignOut(const std::string& file);

  // Accounts whose things go to this one.
  std::vector<std::string> GetGuests(const std::string& account);
  void ForgetGuest(const std::string& guest);

  // Fails with an AccountError where nobody has that address.
  std::string FindAccount(const std::string& email);
  // The code with which the password can be set once.
  std::string StartReset(const std::string& email);
  // Gives the e-mail address of the account.
  std::string FinishReset(const std::string& code, const std::string& newPassword);

 private:
  Account FindOrMakeAccount(const std::string& file);
  std::string FindNameless(const std::string& file);
  bool HasLeft(const std::string& account);
  void StartSession(const std::string& account, const std::string& file);

  Sqlite _sql;
  std::string _device;
};

}  // namespace Services
