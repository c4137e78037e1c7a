/*
 * Plays whole lives of accounts, from guest to linked address, restart, reset and sign-out, with
 * ServiceHost objects as the programs. Open() without a name starts another program over the same
 * device files, while a name such as "phone" starts a device of its own that knows the same
 * accounts. Setting a host to null and opening it anew plays a restart, so what is still known
 * then comes from files. Wait runs a task to its end and hands on its result or its exception.
 */
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <utility>

#include "Engine/Core/Files.h"
#include "Services/AccountDatabase.h"
#include "Services/PushTopics.h"
#include "Services/SecretFile.h"
#include "Services/WebRequests.h"
#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using Kind = AccountError::Kind;

class AccountsTest : public ServiceTest {
 protected:
  // The result is dropped, for only the kind of failure matters. An exception of another type goes
  // on to the test, and a task that succeeds throws as well, so neither can pass for a kind.
  template <class T>
  Kind FailureOf(Task<T> task) {
    try {
      Wait(std::move(task));
    } catch (const AccountError& error) {
      return error.kind;
    }
    throw std::runtime_error("The task did not fail.");
  }

  // Whoever plays there once Ann has left is back when she has come and left again.
  void ExpectGuestStays(ServiceHost& window, const std::string& password) {
    // Ann has to be signed in here already. The guest's id is taken after she has left and must
    // come again after her second visit.
    window.accounts.SignOut();
    const std::string guest = Wait(window.accounts.SignInAnonymously()).id;
    Wait(window.accounts.SignIn("ann@example.org", password));
    window.accounts.SignOut();
    EXPECT_EQ(Wait(window.accounts.SignInAnonymously()).id, guest);
  }

  // Opened while the fixture is built, so a test starts with one running program. A test that
  // tampers with its files sets it to null first.
  std::unique_ptr<ServiceHost> host = Open();
};

TEST_F(AccountsTest, StateIsToldOnceAfterSubscribingAndAfterEveryChange) {
  Engine::Trackable owner;
  std::vector<std::string> told;
  host->accounts.Subscribe(owner, [&] {
    const auto& account = host->accounts.Current();
    told.push_back(account ? account->isAnonymous ? "anonymous" : account->email : "none");
  });
  // Subscribing does not call back by itself; the first call comes with a later frame, and the
  // frames after it add no repeat.
  EXPECT_TRUE(told.empty());
  app.RunFrames(3);
  EXPECT_EQ(told, std::vector<std::string>{"none"});
  Wait(host->accounts.SignInAnonymously());
  Wait(host->accounts.LinkEmail("Ann@Example.org", "password"));
  host->accounts.SignOut();
  app.RunFrames(3);
  EXPECT_EQ(told, (std::vector<std::string>{"none", "anonymous", "ann@example.org", "none"}));
}

TEST_F(AccountsTest, AnAccountKeepsItsIdThroughSignUpRestartAndSignIn) {
  std::string id = Wait(host->accounts.SignInAnonymously()).id;
  // Assigning Open() at once would start the new program while the old one still runs, since the
  // old pointer is released only after the right side is done.
  host = nullptr;
  host = Open();
  ASSERT_TRUE(host->accounts.Current());
  EXPECT_EQ(host->accounts.Current()->id, id);
  EXPECT_EQ(Wait(host->accounts.SignInAnonymously()).id, id);
  Account linked = Wait(host->accounts.LinkEmail("ann@example.org", "password"));
  EXPECT_EQ(linked.id, id);
  EXPECT_FALSE(linked.isAnonymous);

  auto phone = Open("phone");
  EXPECT_FALSE(phone->accounts.Current());
  EXPECT_NE(Wait(phone->accounts.SignInAnonymously()).id, id);
  EXPECT_EQ(Wait(phone->accounts.SignIn("ANN@example.org", "password")).id, id);
  // Ends only this device's session; the phone is still in the account after its own restart
  // below.
  host->accounts.SignOut();
  host = nullptr;
  host = Open();
  EXPECT_FALSE(host->accounts.Current());
  EXPECT_NE(Wait(host->accounts.SignInAnonymously()).id, id);
  phone = nullptr;
  phone = Open("phone");
  EXPECT_EQ(phone->accounts.Current()->id, id);
}

TEST_F(AccountsTest, TwoProgramsOfADeviceStaySignedInAsTheyWere) {
  auto second = Open();
  const std::string guest = Wait(second->accounts.SignInAnonymously()).id;
  EXPECT_EQ(Wait(host->accounts.SignInAnonymously()).id, guest) << "at first they are one player";
  Wait(host->accounts.LinkEmail("ann@example.org", "password"));
  second->accounts.SignOut();
  const std::string bob = Wait(second->accounts.SignInAnonymously()).id;
  EXPECT_NE(bob, guest);
  Wait(second->accounts.LinkEmail("bob@example.org", "password"));
  for (int round = 0; round < 2; ++round) {
    // A reference to the pointer, so the program itself is replaced. Round 0 restarts the first
    // while the second runs, round 1 the other way round, and neither may take over the other's
    // account.
    auto& restarted = round ? second : host;
    restarted = nullptr;
    restarted = Open();
    ASSERT_TRUE(restarted->accounts.Current());
    EXPECT_EQ(restarted->accounts.Current()->id, round ? bob : guest);
  }
}

TEST_F(AccountsTest, AGuestWhoSignsInDoesSoWithAllProgramsOfTheDevice) {
  const std::string ann = Wait(OpenSignedIn("phone")->accounts.LinkEmail("ann@example.org", "password")).id;
  auto second = Open();
  Wait(second->accounts.SignInAnonymously());
  Wait(host->accounts.SignInAnonymously());
  Wait(host->accounts.SignIn("ann@example.org", "password"));
  // The second program makes no call of its own, so frames have to pass until the change reaches
  // it.
  EXPECT_TRUE(RunUntil([&] { return second->accounts.Current()->id == ann; }));
  second = nullptr;
  second = Open();
  EXPECT_EQ(second->accounts.Current()->id, ann);
  ExpectGuestStays(*second, "password");

  // Once she has left, whoever plays in both is somebody else.
  for (ServiceHost* window : {host.get(), second.get()}) window->accounts.SignOut();
  host = nullptr;
  second = nullptr;
  host = Open();
  const std::string guest = Wait(host->accounts.SignInAnonymously()).id;
  second = Open();
  EXPECT_EQ(Wait(second->accounts.SignInAnonymously()).id, guest);
  EXPECT_EQ(Wait(second->accounts.SignIn("ann@example.org", "password")).id, ann);
  // This time the other program stays with its guest. A condition expected to stay false waits up
  // to the limit, so a limit is given.
  EXPECT_FALSE(RunUntil([&] { return host->accounts.Current()->id == ann; }, 2));
  second->accounts.SignOut();
  EXPECT_EQ(Wait(second->accounts.SignInAnonymously()).id, guest);
}

TEST_F(AccountsTest, WhoseAccountWasLostIsTheSameAgain) {
  const std::string id = Wait(host->accounts.SignInAnonymously()).id;
  host = nullptr;
  // SQLite keeps recent changes in the -wal file and the index to them in -shm. Both go with the
  // database, for a new one must not meet the log of the old.
  for (const char* part : {"", "-wal", "-shm"})
    Engine::Files::Delete((folder / "accounts.db").string() + part);
  host = Open();
  EXPECT_EQ(Wait(host->accounts.SignInAnonymously()).id, id);
}

TEST_F(AccountsTest, ALostSessionLeadsBackOnlyIntoAnAccountWithoutAPassword) {
  const std::string session = (folder / "device.session").string();
  const std::function<void()> damages[] = {[&] { Engine::Files::Delete(session); },
                                           [&] { Engine::Files::WriteText(session, ""); },
                                           [&] { Engine::Files::WriteText(session, std::string(64, 'a')); }};
  // The program ends before the damage, so that it cannot write the file again, and the next one
  // starts from what is left.
  const auto startAfter = [&](const std::function<void()>& damage) {
    host = nullptr;
    damage();
    host = Open();
    return Wait(host->accounts.SignInAnonymously()).id;
  };
  std::string id = Wait(host->accounts.SignInAnonymously()).id;
  int count = 0;
  for (const auto& damage : damages) {
    EXPECT_EQ(startAfter(damage), id);
    Wait(host->accounts.LinkEmail("ann" + std::to_string(++count) + "@kelbo.test", "secret-1"));
    // startAfter runs first, then exchange puts the new id into id and returns the old one. So
    // named is the account that just got a password, and id the guest who plays after the loss.
    const std::string named = std::exchange(id, startAfter(damage));
    EXPECT_NE(id, named);
    // Nor for a guest who has signed in since.
    Wait(host->accounts.SignIn("ann" + std::to_string(count) + "@kelbo.test", "secret-1"));
    // Leaves in id a new guest without a password, which is what the next round begins with.
    const std::string guest = std::exchange(id, startAfter(damage));
    EXPECT_NE(id, named);
    EXPECT_NE(id, guest);
  }
}

// On a bad disk, or after a power cut.
TEST_F(AccountsTest, ADeviceWithDamagedSecretsGetsNewOnes) {
  const std::string session = (folder / "device.session").string(), push = (folder / "device.push").string();
  // 8 << 30 bytes are 8 GiB. resize_file fills up with zero bytes, which take hardly any room
  // where the file system supports sparse files.
  for (const uintmax_t size : {uintmax_t(100), uintmax_t(8) << 30}) {
    host = nullptr;
    for (const std::string& file : {session, push}) {
      Engine::Files::WriteText(file, "");
      std::filesystem::resize_file(file, size);
    }
    host = Open();
    EXPECT_FALSE(host->accounts.Current());
    const std::string id = Wait(host->accounts.SignInAnonymously()).id, token = Wait(host->push.GetToken());
    // The second start shows that the new secrets were written in place of the damaged ones.
    host = nullptr;
    host = Open();
    ASSERT_TRUE(host->accounts.Current());
    EXPECT_EQ(host->accounts.Current()->id, id);
    EXPECT_EQ(Wait(host->push.GetToken()), token);
  }
}

TEST_F(AccountsTest, AKillWhileASecretIsWrittenLeavesNothingForEver) {
  host = nullptr;  // and its threads
  const std::string place = (folder / "secrets").string();
  // fork copies only the calling thread. A lock held by another one would stay locked in the
  // child, hence no host may be running.
  const pid_t child = fork();
  if (child == 0) {
    const rlimit none{0, 0};
    setrlimit(RLIMIT_CORE, &none);
    setrlimit(RLIMIT_FSIZE, &none);  // the first byte ends the program
    WriteSecret(place + "/session", NewSecret());
    // Reached only if the write did not end the child. _exit skips the exit handlers and buffers
    // inherited from the test program, and the status then fails the check for a signal.
    _exit(0);
  }
  int status = 0;
  waitpid(child, &status, 0);
  ASSERT_TRUE(WIFSIGNALED(status));
  // Makes the remains two hours old, so they cannot be taken for a write still going on.
  const auto longAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(2);
  // Without remains the last check would hold even if nothing were deleted.
  ASSERT_FALSE(std::filesystem::is_empty(place));
  for (const auto& left : std::filesystem::directory_iterator(place))
    std::filesystem::last_write_time(left, longAgo);
  Engine::Files::DeleteUnfinished(folder.string());
  EXPECT_TRUE(std::filesystem::is_empty(place));
}

TEST_F(AccountsTest, FailuresSayWhy) {
  // Nobody is signed in, so there is no account to link. This is not an AccountError, which is why
  // FailureOf is not used.
  EXPECT_THROW(Wait(host->accounts.LinkEmail("ann@example.org", "password")), Engine::MissingObjectError);
  Wait(host->accounts.SignInAnonymously());
  for (std::string email :
       {"", "ann", "@example.org", "ann@org", "a b@example.org", "ann@example.", "a@b@c.org"})
    EXPECT_EQ(FailureOf(host->accounts.LinkEmail(email, "password")), Kind::InvalidEmail) << email;
  EXPECT_EQ(FailureOf(host->accounts.LinkEmail("ann@example.org", "passwor")), Kind::WeakPassword);
  Wait(host->accounts.LinkEmail("ann@example.org", "password"));
  auto other = OpenSignedIn("other");
  EXPECT_EQ(FailureOf(other->accounts.LinkEmail("Ann@example.org", "password")), Kind::EmailInUse);
  EXPECT_TRUE(other->accounts.Current()->isAnonymous);
  EXPECT_EQ(FailureOf(other->accounts.SignIn("ann@example.org", "Password")), Kind::WrongPassword);
  EXPECT_EQ(FailureOf(other->accounts.SignIn("bob@example.org", "password")), Kind::UserNotFound);
  EXPECT_EQ(FailureOf(other->accounts.SendPasswordReset("bob@example.org")), Kind::UserNotFound);
  other->SetOffline(true);
  // Address and password are right, so this must not look like a wrong password.
  EXPECT_EQ(FailureOf(other->accounts.SignIn("ann@example.org", "password")), Kind::Failure);
}

TEST_F(AccountsTest, AForgottenPasswordIsReplacedOnce) {
  Wait(host->accounts.SignInAnonymously());
  Wait(host->accounts.LinkEmail("ann@example.org", "password"));
  Wait(host->accounts.SendPasswordReset("ann@example.org"));
  auto letters = Engine::Files::List((folder / "mail").string());
  ASSERT_EQ(letters.size(), 1u);
  std::string text = Engine::Files::ReadText(letters[0]);
  std::string code = text.substr(text.rfind("\n\n") + 2, 32);

  EXPECT_EQ(letters[0], host->accounts.LetterTo("Ann@example.org"));

  const auto other = OpenSignedIn("other");
  // The first character becomes 0 and one more is added, so the code has 33 characters and is
  // wrong even if it began with 0.
  EXPECT_EQ(FailureOf(other->accounts.ReplacePassword("0" + code.substr(1) + "0", "new password")),
            Kind::WrongCode);
  // A refused password does not use up the code, as the next line succeeds with it.
  EXPECT_EQ(FailureOf(other->accounts.ReplacePassword(code, "short")), Kind::WeakPassword);
  EXPECT_EQ(Wait(other->accounts.ReplacePassword(code, "new password")).email, "ann@example.org");
  EXPECT_EQ(FailureOf(other->accounts.ReplacePassword(code, "third password")), Kind::WrongCode);
  EXPECT_EQ(FailureOf(host->accounts.SignIn("ann@example.org", "password")), Kind::WrongPassword);
  ExpectGuestStays(*host, "new password");
}

TEST_F(AccountsTest, WhoeverRunsTheServicesNamesAnEditor) {
  const std::string id = Wait(host->accounts.SignInAnonymously()).id;
  Wait(host->accounts.LinkEmail("ann@example.org", "password"));
  const StorePath user{"users", id}, app{"app", "app"};
  Wait(host->documents.Set(user, Map({{"username", "ann"}})));
  EXPECT_THROW(ServiceHost::NameEditor(folder, "bob@example.org", true), AccountError);
  // Taking the right away stores false instead of removing the field. The running host follows
  // both changes without a restart: it may write app/app after the first and is refused after the
  // second.
  for (const bool isEditor : {true, false}) {
    ServiceHost::NameEditor(folder, "Ann@example.org", isEditor);
    EXPECT_EQ(Wait(host->documents.Get(user)).Data(), Map({{"username", "ann"}, {"isAdmin", isEditor}}));
    if (isEditor)
      Wait(host->documents.Set(app, Map({})));
    else
      EXPECT_THROW(Wait(host->documents.Set(app, Map({}))), ServiceError);
  }
}

TEST_F(AccountsTest, SecretsAreReadableForTheirOwnerOnlyAndNeverStoredInTheClear) {
  Wait(host->accounts.SignInAnonymously());
  Wait(host->accounts.LinkEmail("ann@example.org", "swordfish-password"));
  std::string session = Engine::Files::ReadText((folder / "device.session").string());
  host = nullptr;
  for (const std::string& file : Engine::Files::List(folder.string())) {
    struct stat status;
    ASSERT_EQ(stat(file.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u) << file;
    std::string content = Engine::Files::ReadText(file);
    EXPECT_EQ(content.find("swordfish"), std::string::npos) << file;
    // Compares two truths, so it asks for the session in the .session file and forbids it in the
    // others.
    EXPECT_EQ(content.find(session) != std::string::npos, file.ends_with(".session")) << file;
  }
}

// Players with logins of their own meet there.
TEST_F(AccountsTest, AFolderOfAGroupIsOpenToItsMembersButForSecrets) {
  folder /= "class";
  std::filesystem::create_directory(folder);
  // The leading 2 is the set-group-ID bit, by which new entries take on the group of the folder.
  // chmod is used because the umask does not narrow it.
  ASSERT_EQ(chmod(folder.c_str(), 02770), 0);
  // Another member wants to read what is nobody else's business.
  const std::filesystem::path diary = folder.parent_path() / "diary";
  Engine::Files::WriteText(diary.string(), "dear diary");
  std::filesystem::create_symlink(diary, folder / "forms.log");
  host = Open();
  // Sending may fail because of the link at the log's place, and Wait would throw then, so only
  // the end is awaited.
  const auto sending = host->web.SendForm("feedback", {});
  EXPECT_TRUE(RunUntil([&] { return sending.IsDone(); }));
  struct stat kept;
  ASSERT_EQ(stat(diary.c_str(), &kept), 0);
  EXPECT_EQ(kept.st_mode & 0777, 0600u);
  EXPECT_EQ(Engine::Files::ReadText(diary.string()), "dear diary");
  std::filesystem::remove(folder / "forms.log");
  Wait(host->accounts.SignInAnonymously());
  Wait(host->accounts.LinkEmail("ann@example.org", "password"));
  Wait(host->accounts.SendPasswordReset("ann@example.org"));
  Wait(host->documents.Set({"users", host->accounts.Current()->id}, Map({})));
  Wait(host->web.SendForm("feedback", {}));
  int shared = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    const std::string name = entry.path().filename();
    struct stat status;
    ASSERT_EQ(stat(entry.path().c_str(), &status), 0);
    const bool isOwn = name.starts_with("device.") || name.ends_with(".txt");
    // 07777 keeps the set-group-ID bit in the comparison, so directories made by the host must
    // have it too, while shared files have plain 0660.
    EXPECT_EQ(status.st_mode & 07777, entry.is_directory() ? 02770u : isOwn ? 0600u : 0660u) << name;
    shared += !isOwn;
  }
  // The databases with what belongs to them, the letters, and what players have written.
  EXPECT_GE(shared, 11);
}

}  // namespace
}  // namespace Services
