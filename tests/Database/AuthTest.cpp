/*
 * Plays whole sessions of the app against a cloud kept in the fixture's folder, and checks what
 * becomes of an account and its data when somebody signs up, logs in, signs out or fails to. A
 * Program is one running app: programs opened with the same device name find the same account
 * again, while another name acts as another device. Calls are asynchronous and move on in the
 * frames that RunUntil runs, so tests go through Wait or Error. Where a check depends on what
 * follows a change of account, Settle comes first.
 */
#include <gmock/gmock.h>

#include <sstream>

#include "Database/Analytics.h"
#include "Database/Auth.h"
#include "Database/CloudInitializer.h"
#include "Database/CurrentUser.h"
#include "Database/GameQueueDb.h"
#include "Database/StartCloud.h"
#include "Database/UserCaches.h"
#include "Database/UserDataDb.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/SceneManager.h"
#include "Services/PushTopics.h"
#include "tests/Services/TestHost.h"

namespace Kelbo {
namespace {

using Engine::Value;
using testing::ElementsAre;

class AuthTest : public Services::ServiceTest {
 protected:
  // A whole program on the shared folder, with its first scene.
  struct Program {
    // StartCloud comes first, so that Auth and CurrentUser are taken from an app that already has
    // its cloud. No frame runs in here: the scene's load is merely begun and goes on once a test
    // waits for something.
    Program(const std::string& folder, const std::string& device) {
      StartCloud(app, folder, device);
      app.scenes.Declare("First", [](Engine::Scene&) {});
      load = app.scenes.Load("First");
      auth = app.assets.Get<Auth>();
      user = app.assets.Get<CurrentUser>();
    }
    // Declared before the task and the shared pointers, so it is destroyed after them and they are
    // released while the app still exists.
    Engine::App app;
    Engine::Task<> load;
    std::shared_ptr<Auth> auth;
    std::shared_ptr<CurrentUser> user;
    Services::ServiceHost& Host() { return app.System<Services::ServiceHost>(); }

    // The condition is tested before the first frame, so one that already holds costs no frame.
    // The limit is a minute of real time; passing it throws, which ends the test instead of
    // hanging the whole run.
    void RunUntil(std::function<bool()> condition) {
      const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
      while (!condition()) {
        if (std::chrono::steady_clock::now() > end) throw std::runtime_error("This never happens.");
        app.RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    }
    template <class T>
    T Wait(Engine::Task<T> task) {
      RunUntil([&] { return task.IsDone(); });
      // A failed task throws its error here, which is what the EXPECT_THROW checks around Wait
      // rely on.
      return task.Result();
    }
    std::string Error(Auth::ResultTask task) {
      const Auth::Result result = Wait(std::move(task));
      // An empty message has to mean success and nothing else, because callers compare only the
      // message with "".
      EXPECT_EQ(result.success, result.errorMessage.empty());
      return result.errorMessage;
    }
    // What follows a change of the account is done, too.
    void Settle() { Wait(auth->ResetPasswordAsync("")); }
  };

  // With the default name a second Start in the same test is the same device started again, not a
  // new one.
  std::unique_ptr<Program> Start(const std::string& device = "device") {
    return std::make_unique<Program>(folder.string(), device);
  }
  // The order matters: first there must be an account, then Settle lets the work that follows from
  // it finish. Tests can read the user right after this returns.
  std::unique_ptr<Program> StartSignedIn(const std::string& device = "device") {
    auto program = Start(device);
    program->Wait(program->user->SignedIn());
    program->Settle();
    return program;
  }
  // On a device of their own. Gives the account's id.
  std::string SignUp(const std::string& name) {
    auto program = StartSignedIn(name);
    EXPECT_EQ(program->Error(program->auth->SignupAsync(name, name + "@example.org", "password")), "");
    // Signing up keeps the id that the anonymous account already had, so this is also the id to
    // log in to later.
    return program->user->user.guid;
  }
  // What the cloud itself may write.
  void WriteAsServer(Services::StorePath path, Value data) {
    // The opened host is a temporary that lives until the end of the statement, so it outlasts the
    // wait for its own write.
    Wait(Open("server", true)->documents.Merge(std::move(path), std::move(data)));
  }
};

TEST_F(AuthTest, TheFirstRunMakesAnAccountWithItsDocument) {
  // Written before the program starts, because the new user's queue is expected to be filled from
  // this list while the account is being made.
  WriteAsServer({"app", "gameQueue"}, Services::Map({{"list", Value::List{"one", "two"}}}));
  auto program = StartSignedIn();
  // A copy, since the program it comes from is closed before the last check needs the id.
  const UserData user = program->user->user;
  EXPECT_EQ(user.guid, program->Host().accounts.Current()->id);
  EXPECT_TRUE(program->user->isAnonymous);
  EXPECT_TRUE(Analytics::Exists());
  EXPECT_THAT(user.gameQueue, ElementsAre("one", "two"));
  const auto stored = program->Wait(UserDataDb::FindUser(user.guid));
  ASSERT_TRUE(stored);
  EXPECT_EQ(stored->username, "anonymous");
  EXPECT_TRUE(stored->registeredAt.IsSet());

  // The first program has to be gone before the next one starts, so that the account is found
  // again from what was stored and not from memory.
  program = nullptr;
  EXPECT_EQ(StartSignedIn()->user->user.guid, user.guid);
}

TEST_F(AuthTest, TheFirstStartWritesWhatEveryAppReads) {
  auto program = StartSignedIn();
  EXPECT_TRUE(program->Wait(program->Host().documents.Get(Services::StorePath{"app", "app"})).Exists());
  EXPECT_TRUE(program->Wait(program->Host().documents.Get(Services::StorePath{"app", "gameQueue"})).Exists());
  // A player may read the shared queue, as the line above does, but not replace it.
  EXPECT_THROW(program->Wait(GameQueueDb::SetGameQueue({})), Services::ServiceError);
}

TEST_F(AuthTest, SignUpKeepsTheAccountAndLoginFindsItAgain) {
  auto program = StartSignedIn();
  const std::string id = program->user->user.guid;
  EXPECT_EQ(program->Error(program->auth->SignupAsync("Ann", "ann@example.org", "password")), "");
  program->Settle();
  EXPECT_EQ(program->user->user.guid, id);
  EXPECT_EQ(program->user->user.username, "Ann");
  EXPECT_FALSE(program->user->isAnonymous);

  // Nobody stays signed out.
  program->auth->Signout();
  program->Wait(program->user->SignedIn());
  program->Settle();
  // Signing out doesn't turn Ann back into a guest. Another anonymous account takes over, with an
  // id and a stored document of its own.
  EXPECT_NE(program->user->user.guid, id);
  EXPECT_TRUE(program->user->isAnonymous);
  EXPECT_TRUE(program->Wait(UserDataDb::FindUser(program->user->user.guid)));

  EXPECT_EQ(program->Error(program->auth->LoginAsync("ann@example.org", "password")), "");
  program->Settle();
  EXPECT_EQ(program->user->user.guid, id);
  EXPECT_EQ(program->user->user.username, "Ann");
}

TEST_F(AuthTest, WhatWasMadeWithoutANameComesAlong) {
  // Ann's account is made on a device called "Ann", so she is new to the default device below.
  // That is the case in which a guest's work goes over to whoever logs in.
  const std::string ann = SignUp("Ann");
  auto program = StartSignedIn();
  const std::string guest = program->user->user.guid;
  auto& documents = program->Host().documents;
  const Services::StorePath draft{"drafts", "d"}, block{"blocks", "b"}, model{"models", "m"};
  program->Wait(documents.Set(draft, Services::Map({{"userId", guest}, {"title", "Castle"}})));
  program->Wait(documents.Set(block, Services::Map({{"author", guest}})));
  program->Wait(documents.Set(model, Services::Map({{"userId", ""}})));
  // Progress lies below the player's own document, so it can't change hands by rewriting an owner
  // field: it has to turn up under another path.
  const auto played = [](const std::string& player, const char* game) {
    return Services::StorePath{"users", player, "games", game};
  };
  const auto quest = [](const char* guid, bool isCompleted, double progress) {
    return Services::Map({{"guid", guid}, {"progress", progress}, {"completed", isCompleted}});
  };
  const auto reached = [](Value::List quests) { return Services::Map({{"progress", std::move(quests)}}); };
  // Game "new" is known to the guest alone and has to arrive as it is; "both" is known to the
  // guest and to Ann and has to be merged.
  program->Wait(documents.Set(played(guest, "new"), reached({quest("a", false, 1)})));
  program->Wait(documents.Set(played(guest, "both"),
                              reached({quest("a", false, 7), quest("b", true, 2), quest("c", true, 1)})));
  // Ann isn't signed in on this device yet, so her side of the merge is written by the server.
  WriteAsServer(played(ann, "both"), reached({quest("a", true, 3), quest("b", false, 4)}));

  ASSERT_EQ(program->Error(program->auth->LoginAsync("Ann@example.org", "password")), "");
  EXPECT_EQ(program->Wait(documents.Get(draft)).Data(),
            Services::Map({{"userId", ann}, {"title", "Castle"}}));
  EXPECT_EQ(program->Wait(documents.Get(block)).Find("author")->AsText(), ann);
  EXPECT_NO_THROW(program->Wait(documents.Merge(model, Services::Map({{"description", "mine"}}))));
  EXPECT_TRUE(program->Wait(documents.Get(played(ann, "new"))).Exists());
  // Quests are merged by guid, taking the higher progress and counting as completed if either side
  // was. Quest a has 7 and 3, completed by Ann: 7 and true. Quest b has 2 and 4, completed by the
  // guest: 4 and true. Quest c exists only for the guest and is taken over unchanged.
  EXPECT_EQ(program->Wait(documents.Get(played(ann, "both"))).Data(),
            reached({quest("a", true, 7), quest("b", true, 4), quest("c", true, 1)}));

  // Another account of this device is nobody's guest.
  program->auth->Signout();
  program->Wait(program->user->SignedIn());
  program->Settle();
  // The draft belongs to Ann since her login, so the guest who follows her is refused even the
  // reading of it.
  EXPECT_THROW(program->Wait(documents.Get(draft)), Services::ServiceError);
}

// Each step names a device, what happens there, and with whom or what.
TEST_F(AuthTest, GuestsGoAlongWithWhoeverIsNewHereAndStayWhereSomebodyComesBack) {
  int count = 0;
  for (const char* story : {
           "home makes hut, home enters Ann, home has hut, home leaves Ann, home has nothing",
           "home enters Ann, home leaves Ann, home makes hut, home enters Ann, home has nothing, "
           "home leaves Ann, home has hut",
           "home makes hut, home enters Ann, home leaves Ann, home makes den, home enters Ann, home has hut, "
           "home leaves Ann, home has den, home enters Ann, home has hut",
           "home enters Ann, home leaves Ann, home makes hut, home enters Ann, home starts again, "
           "home has nothing, home leaves Ann, home starts again, home has hut",
           // She never left the other device.
           "home enters Ann, home leaves Ann, school makes hut, school enters Ann, school has hut, "
           "home enters Ann, home has hut",
           // Bob is new here.
           "home enters Ann, home leaves Ann, home makes hut, home enters Bob, home has hut, home leaves "
           "Bob, "
           "home has nothing, home enters Ann, home has nothing",
           // Whoever wants to share a game has made it.
           "home enters Ann, home leaves Ann, home makes hut, home shares Ann, home has hut, "
           "home leaves Ann, home has nothing",
       }) {
    SCOPED_TRACE(story);
    // The stories share one folder, so the number keeps them apart: in the second one Ann is Ann2,
    // the device is home2 and the draft is hut2.
    const std::string number = std::to_string(++count);
    for (const char* name : {"Ann", "Bob"}) SignUp(name + number);
    std::string steps = story, present;
    // Without commas a story is a plain row of words that can be read three at a time, such as
    // "home", "makes", "hut". A step with more or fewer words would shift those after it.
    std::erase(steps, ',');
    std::istringstream words(steps);
    std::unique_ptr<Program> program;
    for (std::string device, action, what; words >> device >> action >> what;) {
      // The exchange stands on the left so that the present device is updated at every step,
      // whatever the action. No device is present at first, so the first step opens a program as
      // well. In "home starts again" the third word only fills the triple.
      if (device != std::exchange(present, device) || action == "starts") {
        // The right side of an assignment is evaluated first, so without this line the old program
        // would still be running while the new one starts.
        program = nullptr;
        program = StartSignedIn(device + number);
      }
      if (action == "enters" || action == "shares") {
        const std::string email = what + number + "@example.org";
        // Sharing is a login whose last argument is true. It makes the guest's draft go along even
        // though Ann has been on this device before; a plain login leaves it behind, as the second
        // story shows.
        EXPECT_EQ(program->Error(program->auth->LoginAsync(email, "password", action == "shares")), "");
      }
      // The guest who appears now may be one who stayed behind. In the second story hut is made
      // between two visits of Ann, is absent while she is back, and is there again once she
      // leaves.
      if (action == "leaves") {
        program->auth->Signout();
        program->Wait(program->user->SignedIn());
      }
      program->Settle();
      const std::string player = program->user->user.guid;
      auto& documents = program->Host().documents;
      if (action == "makes")
        program->Wait(documents.Set({"drafts", what + number}, Services::Map({{"userId", player}})));
      if (action != "has") continue;
      // The ids of the player's drafts are strung together, so one draft too many fails the
      // comparison just as a missing one does.
      std::string found;
      for (const auto& draft :
           program->Wait(documents.Get(Services::Query({"drafts"}).Where("userId", player))))
        found += draft.Id();
      EXPECT_EQ(found, what == "nothing" ? "" : what + number) << device;
    }
  }
}

TEST_F(AuthTest, FailuresSayWhyAndLeaveTheAccountAlone) {
  {
    // Ann is registered on another device and that program is closed, so the guest below has no
    // connection with her account.
    auto other = StartSignedIn("other");
    ASSERT_EQ(other->Error(other->auth->SignupAsync("Ann", "ann@example.org", "password")), "");
  }
  auto program = StartSignedIn();
  Auth& auth = *program->auth;
  const std::string id = program->user->user.guid;
  // Usernames are compared without regard to case, so ANN is as taken as Ann.
  for (const char* taken : {"Ann", "ANN"})
    EXPECT_EQ(program->Error(auth.SignupAsync(taken, "bob@example.org", "password")),
              "This username is taken");
  EXPECT_EQ(program->Error(auth.SignupAsync("Bob", "ann@example.org", "password")), "Account already exists");
  EXPECT_EQ(program->Error(auth.SignupAsync("Bob", "bob", "password")), "That's not a valid email");
  EXPECT_EQ(program->Error(auth.SignupAsync("Bob", "b@example.org", "pass")),
            "Password must be 8+ characters");
  EXPECT_EQ(program->Error(auth.LoginAsync("ann@example.org", "wrong password")),
            "Incorrect username or password");
  EXPECT_EQ(program->Error(auth.ResetPasswordAsync("bob@example.org")), "User not found");
  program->Host().SetOffline(true);
  // Address and password are right this time, so the connection is the one thing left that can
  // fail.
  EXPECT_EQ(program->Error(auth.LoginAsync("ann@example.org", "password")), "Check internet connection");
  EXPECT_EQ(program->Error(auth.SignupAsync("Bob", "b@example.org", "password")),
            "Check internet connection");
  program->Host().SetOffline(false);
  // Checked after the whole row of failures: a sign-up that stopped halfway would show here as
  // another id, a new name or a named account.
  EXPECT_EQ(program->user->user.guid, id);
  EXPECT_EQ(program->user->user.username, "anonymous");
  EXPECT_TRUE(program->user->isAnonymous);
}

TEST_F(AuthTest, AnUnreadableUserDocumentStillGivesTheAuthorOfNewGames) {
  // The program is a temporary and closes with this statement, so the document is spoilt while
  // nobody has it open.
  const std::string id = StartSignedIn()->user->user.guid;
  // A text stands where a list belongs. The next start still has to give the account's id, with an
  // empty queue in place of the unreadable one.
  WriteAsServer({"users", id}, Services::Map({{"gameQueue", "broken"}}));
  auto program = StartSignedIn();
  EXPECT_EQ(program->user->user.guid, id);
  EXPECT_TRUE(program->user->user.gameQueue.empty());
}

TEST_F(AuthTest, UsersContactsAndTokensAreStoredOnce) {
  auto program = StartSignedIn();
  const std::string id = program->user->user.guid;
  // Creating a user who already exists gives back the stored one, so the name "other" is dropped.
  EXPECT_EQ(program->Wait(UserDataDb::CreateUser(id, "other")).username, "anonymous");
  EXPECT_THAT(program->Wait(UserDataDb::UpdateUserQueue(id, {"a", "b"})).gameQueue, ElementsAre("a", "b"));
  // An unknown id is no error here: it gives a user with an empty guid, which callers can test
  // for.
  EXPECT_EQ(program->Wait(UserDataDb::GetUserData("missing")).guid, "");

  // The second address must not replace the first, which is why the check below expects the first
  // one.
  for (std::string email : {"first@example.org", "second@example.org"})
    program->Wait(UserContactDataDb::CreateUserContact(id, email));
  const auto contact = program->Wait(program->Host().documents.Get(Services::StorePath{"emails", id}));
  EXPECT_EQ(contact.Find("email")->AsText(), "first@example.org");

  program->Wait(NotificationsHelper::UpdateNotificationsToken());
  program->Wait(NotificationsHelper::SubscribeToTopics());
  const std::string token = program->Wait(program->Host().push.GetToken());
  EXPECT_EQ(program->Wait(UserDataDb::GetUserData(id)).notificationToken, token);

  // Whoever plays here next is not asked again.
  program->auth->Signout();
  program->Wait(program->user->SignedIn());
  program->Settle();
  const std::string next = program->user->user.guid;
  EXPECT_NE(next, id);
  // The test doesn't ask for the token to be stored, so it can only poll until that has happened
  // by itself. Should it never happen, RunUntil throws and the expectation fails.
  EXPECT_NO_THROW(program->RunUntil(
      [&] { return program->Wait(UserDataDb::GetUserData(next)).notificationToken == token; }));
}

}  // namespace
}  // namespace Kelbo
