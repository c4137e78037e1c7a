#include "Services/AccountDatabase.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <algorithm>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"
#include "Services/SecretFile.h"

namespace Services {

using Engine::DateTime;
using Kind = AccountError::Kind;

namespace {

constexpr const char* tables = R"(
  CREATE TABLE IF NOT EXISTS accounts(id TEXT PRIMARY KEY, email TEXT UNIQUE, salt TEXT, password TEXT);
  CREATE TABLE IF NOT EXISTS sessions(digest TEXT PRIMARY KEY, account TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS resets(digest TEXT PRIMARY KEY, account TEXT NOT NULL, expires INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS guests(id TEXT PRIMARY KEY, account TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS departures(device TEXT, account TEXT, PRIMARY KEY(device, account));
)";

constexpr size_t minPasswordLength = 8;
constexpr int64_t resetSeconds = 3600;

// Slow on purpose: some 50 ms and 32 MB for each guess.
std::string HashPassword(const std::string& password, const std::string& salt) {
  constexpr uint64_t rounds = 1 << 15;
  constexpr uint64_t blocks = 8;
  constexpr uint64_t maxMemory = 64u << 20;
  std::string hash(32, 0);
  if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                     salt.size(), rounds, blocks, 1, maxMemory, reinterpret_cast<unsigned char*>(hash.data()),
                     hash.size()) != 1)
    throw AccountError(Kind::Other, "The password could not be hashed.");
  return DigestOf(hash);
}

// Addresses are the same whatever the case of their letters.
std::string CheckEmail(std::string email) {
  size_t at = email.find('@');
  size_t dot = email.rfind('.');
  bool valid =
      email.size() <= 254 && at != 0 && at != std::string::npos && at == email.rfind('@') &&
      dot != std::string::npos && dot > at + 1 && dot + 1 < email.size() &&
      std::none_of(email.begin(), email.end(), [](char c) { return uint8_t(c) <= ' ' || c == 0x7f; });
  if (!valid) throw AccountError(Kind::InvalidEmail, "This is no e-mail address.");
  for (char& c : email)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return email;
}

void CheckPassword(const std::string& password) {
  auto isStart = [](char c) { return (uint8_t(c) & 0xc0) != 0x80; };
  if (size_t(std::count_if(password.begin(), password.end(), isStart)) < minPasswordLength)
    throw AccountError(Kind::WeakPassword, "The password is too short.");
}

// Says whose session it is, in case it or the accounts are lost.
std::string NameFile(const std::string& session) { return session + ".account"; }
// Says who plays here without a name once the account of the session leaves.
std::string GuestFile(const std::string& session) { return session + ".guest"; }

Account ToAccount(const std::string& id, const std::string& email, bool hasReturned = false) {
  return {id, email.empty(), email, hasReturned};
}

}  // namespace

bool AccountDatabase::Rescue(const std::string& path) {
  return Sqlite::Rescue(path, tables, {"accounts", "sessions", "resets", "guests", "departures"});
}

AccountDatabase::AccountDatabase(const std::string& path, std::string device)
    : _sql(path, tables), _device(std::move(device)) {}

std::optional<Account> AccountDatabase::FindSession(const std::string& file) {
  std::string secret = ReadSecret(file);
  if (secret.empty()) return {};
  auto rows = _sql.Select(
      "SELECT id, email FROM sessions JOIN accounts ON "
      "id=account WHERE digest=?",
      {DigestOf(secret)});
  if (!rows.Next()) return {};
  const std::string id(rows.Text(0));
  return ToAccount(id, std::string(rows.Text(1)), HasLeft(id));
}

bool AccountDatabase::HasLeft(const std::string& account) {
  return _sql.Select("SELECT 1 FROM departures WHERE device=? AND account=?", {_device, account}).Next();
}

void AccountDatabase::StartSession(const std::string& account, const std::string& file) {
  std::string secret = NewSecret();
  _sql.Run("INSERT INTO sessions VALUES(?,?)", {DigestOf(secret), account});
  WriteSecret(file, secret);
  WriteSecret(NameFile(file), account);
}

Account AccountDatabase::SignInAnonymously(const std::string& file, const std::string& deviceFile) {
  // Programs that start together on one device end up with one account.
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  if (auto account = FindSession(file)) return *account;
  const Account account = FindOrMakeAccount(deviceFile);
  if (file != deviceFile) StartSession(account.id, file);
  transaction.Commit();
  return account;
}

Account AccountDatabase::FindOrMakeAccount(const std::string& file) {
  if (auto account = FindSession(file)) return *account;
  // What players made here stays theirs, even if the session or the accounts are gone.
  std::string id = FindNameless(NameFile(file));
  const std::string guest = id.empty() ? FindNameless(GuestFile(file)) : "";
  if (id.empty()) id = guest.empty() ? Engine::NewGuid() : guest;
  _sql.Run("INSERT OR IGNORE INTO accounts(id) VALUES(?)", {id});
  StartSession(id, file);
  if (!guest.empty()) Engine::Files::Delete(GuestFile(file));
  return ToAccount(id, "");
}

// Into an account that has a password, only that one leads.
std::string AccountDatabase::FindNameless(const std::string& file) {
  const std::string id = ReadSecret(file);
  const bool isNameless =
      id.size() == Engine::NewGuid().size() &&
      !_sql.Select("SELECT 1 FROM accounts WHERE id=? AND email IS NOT NULL", {id}).Next();
  return isNameless ? id : "";
}

Account AccountDatabase::SignIn(const std::string& email, const std::string& password,
                                const std::string& file, bool bringsGuest) {
  std::string address = CheckEmail(email);
  std::string id, salt, hash;
  {
    auto rows = _sql.Select("SELECT id, salt, password FROM accounts WHERE email=?", {address});
    if (!rows.Next()) throw AccountError(Kind::UserNotFound, "Nobody has this e-mail address.");
    id = rows.Text(0);
    salt = rows.Text(1);
    hash = rows.Text(2);
  }
  std::string given = HashPassword(password, salt);
  if (given.size() != hash.size() || CRYPTO_memcmp(given.data(), hash.data(), hash.size()) != 0)
    throw AccountError(Kind::WrongPassword, "The password is wrong.");
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  if (bringsGuest) _sql.Run("DELETE FROM departures WHERE device=? AND account=?", {_device, id});
  const bool hasReturned = HasLeft(id);
  const std::optional<Account> before = FindSession(file);
  if (before && before->isAnonymous && hasReturned) {
    WriteSecret(GuestFile(file), before->id);
  } else if (before && before->isAnonymous) {
    _sql.Run("INSERT OR REPLACE INTO guests VALUES(?,?)", {before->id, id});
    // Other programs of the device go on with the same player.
    _sql.Run("UPDATE sessions SET account=? WHERE account=?", {id, before->id});
  }
  _sql.Run("DELETE FROM sessions WHERE digest=?", {DigestOf(ReadSecret(file))});
  StartSession(id, file);
  transaction.Commit();
  return ToAccount(id, address, hasReturned);
}

Account AccountDatabase::LinkEmail(const std::string& account, const std::string& email,
                                   const std::string& password) {
  std::string address = CheckEmail(email);
  CheckPassword(password);
  std::string salt = NewSecret(16);
  std::string hash = HashPassword(password, salt);
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  {
    auto rows = _sql.Select("SELECT id FROM accounts WHERE email=?", {address});
    if (rows.Next()) throw AccountError(Kind::EmailInUse, "Another account has this e-mail address.");
  }
  {
    auto rows = _sql.Select("SELECT id FROM accounts WHERE id=? AND email IS NULL", {account});
    if (!rows.Next()) throw AccountError(Kind::Other, "This account has an e-mail address already.");
  }
  _sql.Run("UPDATE accounts SET email=?, salt=?, password=? WHERE id=?", {address, salt, hash, account});
  transaction.Commit();
  return ToAccount(account, address);
}

void AccountDatabase::SignOut(const std::string& file) {
  const std::string session = DigestOf(ReadSecret(file));
  // A new password, set elsewhere, may have ended the session; and where a guest has signed in in
  // another window, only the session knows.
  _sql.Run(
      "INSERT OR IGNORE INTO departures SELECT ?, id FROM accounts WHERE email IS NOT NULL AND "
      "(id=? OR id=(SELECT account FROM sessions WHERE digest=?))",
      {_device, ReadSecret(NameFile(file)), session});
  _sql.Run("DELETE FROM sessions WHERE digest=?", {session});
  Engine::Files::Delete(file);
  Engine::Files::Delete(NameFile(file));
}

std::vector<std::string> AccountDatabase::GetGuests(const std::string& account) {
  std::vector<std::string> guests;
  auto rows = _sql.Select("SELECT id FROM guests WHERE account=?", {account});
  while (rows.Next()) guests.emplace_back(rows.Text(0));
  return guests;
}

void AccountDatabase::ForgetGuest(const std::string& guest) {
  _sql.Run("DELETE FROM guests WHERE id=?", {guest});
}

std::string AccountDatabase::FindAccount(const std::string& email) {
  auto rows = _sql.Select("SELECT id FROM accounts WHERE email=?", {CheckEmail(email)});
  if (!rows.Next()) throw AccountError(Kind::UserNotFound, "Nobody has this e-mail address.");
  return std::string(rows.Text(0));
}

std::string AccountDatabase::StartReset(const std::string& email) {
  const std::string id = FindAccount(email);
  std::string code = NewSecret(16);
  int64_t now = DateTime::UtcNow().ToUnixSeconds();
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  _sql.Run("DELETE FROM resets WHERE account=? OR expires<?", {id, now});
  _sql.Run("INSERT INTO resets VALUES(?,?,?)", {DigestOf(code), id, now + resetSeconds});
  transaction.Commit();
  return code;
}

std::string AccountDatabase::FinishReset(const std::string& code, const std::string& newPassword) {
  CheckPassword(newPassword);
  std::string salt = NewSecret(16);
  std::string hash = HashPassword(newPassword, salt);
  Sqlite::Transaction transaction(_sql, Sqlite::Transaction::Write);
  std::string id, email;
  {
    auto rows =
        _sql.Select("SELECT id, email FROM resets JOIN accounts ON id=account WHERE digest=? AND expires>=?",
                    {DigestOf(code), DateTime::UtcNow().ToUnixSeconds()});
    if (!rows.Next()) throw AccountError(Kind::WrongCode, "This code is not valid, or not any more.");
    id = rows.Text(0);
    email = rows.Text(1);
  }
  _sql.Run("UPDATE accounts SET salt=?, password=? WHERE id=?", {salt, hash, id});
  _sql.Run("DELETE FROM resets WHERE account=?", {id});
  // Whoever knew the old password is signed out.
  _sql.Run("DELETE FROM sessions WHERE account=?", {id});
  transaction.Commit();
  return email;
}

}  // namespace Services
