#include <gmock/gmock.h>

#include <future>
#include <set>

#include "App/Home/AdminButtons.h"
#include "App/Home/CreateUI.h"
#include "App/Home/FeedPageElement.h"
#include "App/Home/GameList.h"
#include "App/Home/Home.h"
#include "App/Home/HomeWidgets.h"
#include "App/Home/VerticalPageScroll.h"
#include "App/RecordButtons.h"
#include "Database/Auth.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentGameQueue.h"
#include "Database/CurrentUser.h"
#include "Database/DeepLink.h"
#include "Database/GameDataDbCommon.h"
#include "Database/GameQueueDb.h"
#include "Editor/OpenGame.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/TextField.h"
#include "Foundation/TextUtils.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/RuntimeLibrary.h"
#include "Services/DocumentStore.h"
#include "Services/Functions.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "Widgets/IconNames.h"
#include "Widgets/SmallWidgets.h"
#include "tests/App/HomeApp.h"
#include "tests/App/Person.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

class HomeListsTest : public HomeTest {
 protected:
  // "Game 0" is the newest.
  void AddGames(int count, const std::string& collection, const std::string& userId) {
    Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
    const auto now = Engine::DateTime::UtcNow().ToUnixSeconds();
    Services::WriteBatch batch;
    for (int i = 0; i < count; ++i) {
      GameData game;
      game.guid = collection + std::to_string(i);
      game.title = "Game " + std::to_string(i);
      game.userId = userId;
      game.isPublished = collection == "public";
      game.playCount = 5;
      game.commentsCount = 7;
      game.publishedAt = Engine::DateTime::FromUnixSeconds(now + 3000 - 60 * i);
      batch.Set({collection, game.guid}, Engine::ToValue(game));
    }
    server.documents.Commit(batch).Detach();
    home.Run(0.2f);
  }
  std::string Player() { return home.app.assets.Get<CurrentUser>()->user.guid; }
  void OpenHome() {
    home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
    home.Run(1);
  }
  std::string ShownGame() {
    const auto& game = home.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData();
    return game ? game->title : "";
  }
  // Newer than all others.
  void ShareNew(const std::string& title) {
    Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
    GameData game;
    game.guid = Engine::NewGuid();
    game.title = title;
    game.isPublished = true;
    game.publishedAt = Engine::DateTime::FromUnixSeconds(Engine::DateTime::UtcNow().ToUnixSeconds() + _later);
    _later += 60;
    server.documents.Set({"public", game.guid}, Engine::ToValue(game)).Detach();
    home.Run(0.2f);
  }
  size_t Rows() { return home.app.scenes.FindAll<GameListElement>().size(); }

  HomeApp home{folder.string()};

 private:
  int _later = 5000;
};

TEST_F(HomeListsTest, TheFeedComesBackToAnyPage) {
  AddGames(35, "public", "somebody");
  const auto state = home.app.assets.Get<FeedUIData>();
  state->currentIndex = 30;
  OpenHome();
  EXPECT_EQ(ShownGame(), "Game 30");
  auto& pages = *home.app.scenes.FindFirst<VerticalPageScroll>();
  for (int i = 0; i < 12; ++i) {
    pages.Turn(-1);
    home.Run(0.6f);
  }
  EXPECT_EQ(ShownGame(), "Game 18");
  // There were more games once.
  state->currentIndex = 99;
  state->game.clear();
  OpenHome();
  const std::string order = Engine::Files::ReadText(Engine::Paths::DataFolder() + "/GameLibrary/Order.txt");
  EXPECT_THAT(order, testing::EndsWith(
                         home.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData()->guid + "\n"));
}

TEST_F(HomeListsTest, TheFeedBeginsWithWhatEditorsChose) {
  AddGames(15, "public", "somebody");
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  for (const char* pick : {"public3", "public7"})
    server.documents.Update({"public", pick}, Engine::Value::Map({{"isEditorPick", true}})).Detach();
  for (const char* game : {"public12", "public3"}) home.app.assets.Get<CurrentGameQueue>()->EnqueueGame(game);
  home.Run(0.2f);
  OpenHome();
  std::vector<std::string> shown;
  for (int i = 0; i < 16; ++i) {
    shown.push_back(ShownGame());
    home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(1);
    home.Run(0.5f);
  }
  std::vector<std::string> expected = {"Game 12", "Game 3", "Game 7"};
  for (int i = 0; i < 15; ++i)
    if (i != 12 && i != 3 && i != 7) expected.push_back("Game " + std::to_string(i));
  expected.push_back("Star Garden");
  EXPECT_EQ(shown, expected);

  // They choose anew while the app runs.
  server.documents.Update({"public", "public7"}, Engine::Value::Map({{"isEditorPick", false}})).Detach();
  home.Run(0.2f);
  const auto state = home.app.assets.Get<FeedUIData>();
  state->currentIndex = 2;
  state->game.clear();
  OpenHome();
  EXPECT_EQ(ShownGame(), "Game 0");
}

TEST_F(HomeListsTest, AfterAGameTheFeedShowsWhatHappenedMeanwhile) {
  home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(1);
  home.Run(0.5f);
  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  ASSERT_TRUE(home.IsAt(Scenes::PlayLevel));
  ShareNew("New");
  OpenHome();
  EXPECT_EQ(ShownGame(), "Hungry Monster") << "the player's place";
  EXPECT_EQ(home.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData()->playCount, 1);
  home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(-1);
  home.Run(0.5f);
  home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(-1);
  home.Run(0.5f);
  EXPECT_EQ(ShownGame(), "New");
}

TEST_F(HomeListsTest, WhoHasPlayedTheFirstGameComesBackToItAndOnlyThenSeesWhatIsNew) {
  const std::string first = ShownGame();
  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  ASSERT_TRUE(home.IsAt(Scenes::PlayLevel));
  ShareNew("New");
  OpenHome();
  EXPECT_EQ(ShownGame(), first);
  for (const char* page : {"make", "feed"}) {
    home.app.scenes.FindFirst<Home>()->ShowPage(page);
    home.Run(1);
  }
  EXPECT_EQ(ShownGame(), "New");
}

TEST_F(HomeListsTest, TheFeedComesBackFromAnotherPageWithWhatIsNew) {
  const std::string first = ShownGame();
  home.Tap("Make", 1);
  AddGames(1, "public", "somebody");
  home.Tap("Play", 1);
  EXPECT_EQ(ShownGame(), "Game 0");
  home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(1);
  home.Run(0.5f);
  EXPECT_EQ(ShownGame(), first);
  home.Tap("Make", 1);
  home.Cloud().SetOffline(true);
  home.Tap("Play", 1);
  EXPECT_EQ(ShownGame(), first) << "what is there stays";
  home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(-1);
  home.Run(0.5f);
  EXPECT_EQ(ShownGame(), "Game 0");
}

// Whoever has seen all, or all that there was, is looking for what is new.
TEST_F(HomeListsTest, FromItsEndAndFromItsOldTopTheFeedBeginsAnew) {
  const auto turn = [&](int direction) {
    home.app.scenes.FindFirst<VerticalPageScroll>()->Turn(direction);
    home.Run(0.5f);
  };
  const auto goToTheEnd = [&] {
    for (int i = 0; i < 60 && !ShownGame().empty(); ++i) turn(1);
    EXPECT_TRUE(home.Shows("You are all caught up. Go ahead, create and share your own game!"));
  };
  int count = 0;
  const auto expectNews = [&](const char* from) {
    for (const bool isOtherScene : {false, true}) {
      const std::string title = "News " + std::to_string(++count);
      home.Tap("Make", 1);
      ShareNew(title);
      home.Tap("Play", 1);
      if (isOtherScene) OpenHome();
      EXPECT_EQ(ShownGame(), title) << from << (isOtherScene ? ", from another scene" : "");
    }
  };
  goToTheEnd();
  expectNews("the end of few games");
  AddGames(25, "public", "somebody");
  goToTheEnd();
  expectNews("the end of many games");

  turn(1);
  const std::string second = ShownGame(), top = "News " + std::to_string(count);
  home.Tap("Make", 1);
  ShareNew("Newer");
  home.Tap("Play", 1);
  EXPECT_EQ(ShownGame(), second);
  turn(-1);
  ASSERT_EQ(ShownGame(), top);
  expectNews("the old top");
}

// Each request for news fails once, at the top of the feed and far down.
TEST_F(HomeListsTest, GamesThatAreThereStayWhereNoNewsCome) {
  AddGames(35, "public", "somebody");
  const auto state = home.app.assets.Get<FeedUIData>();
  for (const int page : {0, 30}) {
    state->currentIndex = page;
    state->game.clear();
    OpenHome();
    const std::string game = "Game " + std::to_string(page);
    ASSERT_EQ(ShownGame(), game);
    for (int number = 1; number <= 8; ++number) {
      SCOPED_TRACE(game + ", request " + std::to_string(number));
      home.Tap("Make", 1);
      home.Cloud().RefuseRequest(number);
      home.Tap("Play", 1);
      EXPECT_FALSE(home.Shows("The games can't get here. Are you online?"));
      EXPECT_EQ(ShownGame(), game);
    }
  }
}

TEST_F(HomeListsTest, AFriendIsToldWhereTheCodeGoes) {
  AddGames(1, "drafts", Player());
  home.Tap("Mine", 1);
  home.app.scenes.FindFirst<GameListElement>()->Object().GetInChildren<Engine::Toggle>()->SetOn(true);
  home.Run(0.2f);
  home.Tap("Make it with friends");
  EXPECT_TRUE(home.Shows("Your friend types it under \"Make\", on the last card."));
  EXPECT_THAT(ScreenCheck(home.app, "home-invitation").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  const std::string code = home.app.scenes.FindFirst<CollabButton>()->inviteCodeText->Text();
  home.app.scenes.FindFirst<CopyText>()->Object().GetInChildren<Engine::Button>()->Click();
  home.Run(0.2f);
  EXPECT_EQ(Engine::InterfaceSystem::Get().clipboard.Get(), code);
  EXPECT_TRUE(home.Shows("Copied!"));

  HomeApp friends((folder / "friend").string(), (folder / "cloud").string(), "friend");
  friends.Tap("Make", 1);
  auto& card = *friends.app.scenes.FindFirst<GameGuidLoader>();
  card.inviteCode->Focus();
  friends.player->Type(code).Press(Engine::Key::Enter).Finish();
  friends.Run(2);
  EXPECT_TRUE(friends.IsAt(Scenes::Edit));
  EXPECT_EQ(friends.app.assets.Get<CurrentGame>()->Guid(), "drafts0");

  // The same field takes links, and is free again after each.
  friends.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  friends.Run(1);
  auto& field = *friends.app.scenes.FindFirst<GameGuidLoader>();
  EXPECT_EQ(field.inviteCode->Text(), "");
  field.inviteCode->SetText("Look: " + DeepLink::GenerateSharePublicProfileLink("somebody"));
  field.Load();
  friends.Run(0.5f);
  EXPECT_TRUE(friends.Shows("Player"));
  EXPECT_EQ(field.inviteCode->Text(), "");
}

TEST_F(HomeListsTest, WhoBuildsInAFriendsGameFindsItAgain) {
  AddGames(2, "drafts", Player());
  const std::string code = CodeGenerator::GenerateInviteCode("drafts0");
  std::unique_ptr<HomeApp> friends;
  const auto start = [&] {
    friends = nullptr;
    friends = std::make_unique<HomeApp>((folder / "friend").string(), (folder / "cloud").string(), "friend");
    friends->Tap("Mine", 1);
  };
  const auto share = [&](bool isShared) {
    Services::ServiceHost server(friends->app.scheduler, {folder.string() + "/cloud", "server", true});
    server.documents.Set({"invites", code}, Engine::Value::Map({{"gameGuid", "drafts0"}})).Detach();
    server.documents.Update({"drafts", "drafts0"}, Engine::Value::Map({{"isShared", isShared}})).Detach();
    friends->Run(0.2f);
  };
  const auto lookAgain = [&] {
    friends->Tap("Play");
    friends->Tap("Mine", 1);
  };
  start();
  share(true);
  lookAgain();
  EXPECT_FALSE(friends->Shows("Game 0")) << "the code was not typed yet";
  OpenSharedAtHome(code).Detach();
  friends->Run(2);
  ASSERT_TRUE(friends->IsAt(Scenes::Edit));

  start();
  EXPECT_FALSE(friends->Shows("Game 1"));
  EXPECT_THAT(ScreenCheck(friends->app, "home-mine-friends").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  friends->Run(0.5f);
  friends->Tap("Game 0", 2);
  ASSERT_TRUE(friends->IsAt(Scenes::Edit));
  EXPECT_EQ(friends->app.assets.Get<CurrentGame>()->Guid(), "drafts0");

  // Beside games of one's own.
  start();
  GameData own = GameDataDbCommon::CreateGameDraft(friends->app.assets.Get<CurrentUser>()->user.guid, "");
  own.title = "Own";
  friends->Cloud().documents.Set({"drafts", own.guid}, Engine::ToValue(own)).Detach();
  lookAgain();
  EXPECT_TRUE(friends->Shows("Game 0") && friends->Shows("Own"));
  share(false);
  friends->Tap("Game 0", 2);
  EXPECT_TRUE(friends->Shows("Its maker has shared it with everybody, or makes it alone now."));
  lookAgain();
  EXPECT_TRUE(!friends->Shows("Game 0") && friends->Shows("Own"));

  // Its maker has typed the code, too.
  share(true);
  friends = nullptr;
  OpenSharedAtHome(code).Detach();
  home.Run(2);
  OpenHome();
  home.Tap("Mine", 1);
  EXPECT_EQ(Rows(), 2u);
}

TEST_F(HomeListsTest, OwnGamesComeInPages) {
  AddGames(10, "drafts", Player());
  home.Tap("Mine", 1);
  EXPECT_EQ(Rows(), 10u);
  EXPECT_FALSE(home.app.scenes.FindFirst<PaginationControl>());
  std::set<std::string> times;
  for (const auto* row : home.app.scenes.FindAll<GameListElement>()) times.insert(row->createdText->Text());
  EXPECT_EQ(times.size(), 10u) << "drafts of one day are told apart";

  AddGames(12, "drafts", Player());
  // A friend with a changed program can do that to a shared draft, which hides neither it nor older ones.
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  server.documents.Update({"drafts", "drafts4"}, Engine::Value::Map({{"color", 5}})).Detach();
  home.Tap("Play");
  home.Tap("Mine", 1);
  EXPECT_EQ(Rows(), 10u);
  auto* control = home.app.scenes.FindFirst<PaginationControl>();
  ASSERT_TRUE(control);
  EXPECT_FALSE(control->prevButton->Object().IsActive());
  EXPECT_THAT(ScreenCheck(home.app, "home-mine-pages").In({390, 844}), IsEmpty());
  control->OnNextClicked();
  home.Run(0.3f);
  EXPECT_EQ(Rows(), 2u);
  EXPECT_TRUE(home.Shows("Game 11"));
  // What is left of the page stays.
  home.app.scenes.FindFirst<GameListElement>()->OnDeleteClicked();
  home.Run(0.5f);
  EXPECT_EQ(Rows(), 1u);
  EXPECT_TRUE(home.Shows("Game 11"));
  home.app.scenes.FindFirst<GameListElement>()->OnDeleteClicked();
  home.Run(0.5f);
  EXPECT_EQ(Rows(), 10u) << "the page before it";
}

TEST_F(HomeListsTest, ASharedGameCanStillBeChanged) {
  AddGames(1, "public", Player());
  home.Tap("Mine", 1);
  home.Tap("Shared", 1);
  ASSERT_EQ(Rows(), 1u);
  EXPECT_TRUE(home.Shows("5") && home.Shows("7")) << "played and talked about";
  const auto& row = home.app.scenes.FindFirst<GameListElement>()->Object();
  row.GetInChildren<Engine::Toggle>()->SetOn(true);
  home.Run(0.2f);
  EXPECT_THAT(ScreenCheck(home.app, "home-mine-shared").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  home.Tap("Change it", 0.1f);
  const auto game = home.app.assets.Get<CurrentGame>();
  EXPECT_EQ(game->Guid(), "public0");
  EXPECT_EQ(game->Collection(), "drafts");
}

TEST_F(HomeListsTest, ASharedGameIsDeletedAlsoWithoutADraft) {
  AddGames(1, "public", Player());
  home.Tap("Mine", 1);
  home.Tap("Shared", 1);
  home.app.scenes.FindFirst<GameListElement>()->OnDeleteClicked();
  home.Run(0.5f);
  EXPECT_EQ(Rows(), 0u);
  EXPECT_FALSE(home.Shows("It is still there. Are you online?"));
}

TEST_F(HomeListsTest, NobodyTakesThePlaceOfAGameThatCameWithTheApp) {
  const std::string guid = home.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData()->guid;
  const std::string title = ShownGame();
  GameData trap;
  trap.guid = guid;
  trap.title = "Trap";
  trap.userId = "stranger";
  trap.isPublished = true;
  trap.publishedAt = Engine::DateTime::UtcNow();
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  server.documents.Set({"public", guid}, Engine::ToValue(trap)).Detach();
  home.Run(0.2f);
  OpenHome();
  home.Tap("Map", 1);
  EXPECT_TRUE(home.Shows(title));
  EXPECT_FALSE(home.Shows("Trap"));
}

TEST_F(HomeListsTest, AnEditorChangesTheGameThatStandsThere) {
  const auto count = [&](const char* collection, const std::string& game) {
    const auto search = home.Cloud().documents.Get(Services::Query({collection, game, "rooms"}));
    home.Run(0.1f);
    return search.Result().size();
  };
  SignUp(home, "anna");
  Services::ServiceHost::NameEditor(folder / "cloud", "anna@home.test", true);
  const auto entering = home.app.assets.Get<Auth>()->LoginAsync("anna@home.test", "secret anna");
  home.Run(0.5f);
  ASSERT_TRUE(entering.Result().success);
  OpenHome();
  home.Tap("Play", 1);
  const std::string title = ShownGame();
  const std::string shown = home.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData()->guid;
  home.app.scenes.FindFirst<EditGameAdmin>()->ExecuteAction();
  home.Run(3);
  ASSERT_TRUE(home.IsAt(Scenes::Edit));
  const auto game = home.app.assets.Get<CurrentGame>();
  EXPECT_EQ(game->GetGameData()->title, title);
  const size_t worlds = count("public", shown);
  EXPECT_GT(worlds, 0u);
  EXPECT_EQ(count("drafts", shown), worlds);
  game->GetGameData()->title = "Changed";
  const auto thing = home.app.assets.Get<RuntimeLibrary>()->entities.begin()->second;
  const std::string before = std::exchange(thing->entityName, "Changed");
  const auto publishing = home.app.assets.Get<OpenGame>()->Publish();
  home.Run(2);
  publishing.Result();
  EXPECT_EQ(count("public", shown), worlds);
  {
    // Others meet the change, though the game came with the app as it was.
    HomeApp other((folder / "other").string(), (folder / "cloud").string(), "second");
    const auto nameOfThing = [&] {
      return other.app.assets.Get<RuntimeLibrary>()->entities.GetByGuid(thing->guid)->entityName;
    };
    const auto play = [&](const std::string& name, const std::string& thingsName) {
      other.player->Tap({195, 500}).Finish();
      other.Run(1.5f);
      ASSERT_TRUE(other.IsAt(Scenes::PlayLevel));
      EXPECT_TRUE(other.app.scenes.FindFirst<GameController>()->IsRunning());
      const auto& played = *other.app.assets.Get<CurrentGame>()->GetGameData();
      EXPECT_EQ(played.guid, shown);
      EXPECT_EQ(played.title, name);
      EXPECT_EQ(nameOfThing(), thingsName);
    };
    const auto goHome = [&] {
      other.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
      other.Run(1);
      if (other.Find("No, thanks")) other.Tap("No, thanks");
    };
    // Also where an update has brought a newer one since.
    const auto library = other.app.assets.Get<GameLibrary>();
    const std::string updated = folder / "updated";
    std::filesystem::copy(std::exchange(library->folder, updated), updated,
                          std::filesystem::copy_options::recursive);
    GameData packed = *library->GetGameData(shown);
    packed.publishedAt = Engine::DateTime::UtcNow();
    Engine::Files::WriteText(updated + "/GameData/" + shown + ".txt",
                             Engine::Json::Write(Engine::ToValue(packed)));

    EXPECT_TRUE(other.Shows("Changed"));
    play("Changed", "Changed");
    goHome();
    other.Tap("Map", 1);
    EXPECT_TRUE(other.Shows("Changed"));
    EXPECT_FALSE(other.Shows(title));
    other.Tap("Play", 1);
    other.Tap("Remix", 2);
    ASSERT_TRUE(other.IsAt(Scenes::Edit));
    EXPECT_EQ(nameOfThing(), "Changed");
    goHome();

    other.Cloud().SetOffline(true);
    play(title, before);
    other.Cloud().SetOffline(false);
    goHome();
    // Nor does anybody wait for services that do not answer.
    std::promise<void> answer;
    const auto isBusy = [busy = answer.get_future().share()](auto&) { return busy.wait(), true; };
    other.app.scheduler.waitsForResults = false;
    other.Cloud().documents.Transact(isBusy).Detach();
    play(title, before);
    answer.set_value();
  }

  // Nor does the editor begin an empty game in the place of one that is gone.
  OpenHome();
  home.app.scenes.FindFirst<Home>()->EditDraft("gone");
  home.Run(1);
  EXPECT_TRUE(home.Shows("This game is gone. Its maker has deleted it."));
}

TEST_F(HomeListsTest, EditorsArrangeTheQueue) {
  EXPECT_FALSE(home.app.scenes.FindFirst<ShowIndexGameAdmin>()) << "nobody else sees it";
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  server.documents.Update({"users", Player()}, Engine::Value::Map({{"isAdmin", true}})).Detach();
  home.Run(0.1f);
  home.app.assets.Get<CurrentUser>()->user.isAdmin = true;
  OpenHome();
  EXPECT_THAT(ScreenCheck(home.app, "home-admin").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  const auto queue = home.app.assets.Get<CurrentGameQueue>();
  EXPECT_TRUE(queue->Queue().empty()) << "what is new comes first";
  auto& pages = *home.app.scenes.FindFirst<VerticalPageScroll>();
  pages.Turn(1);
  home.Run(0.5f);
  const std::string chosen = pages.ActiveGameData()->guid;
  home.Tap("Queue", 1);
  EXPECT_THAT(queue->Queue(), testing::ElementsAre(chosen));
  EXPECT_EQ(pages.ActiveGameData()->guid, chosen) << "the page stays with its game";
  EXPECT_EQ(pages.MiddlePageIndex(), 0);

  // Its number moves this game, whoever has come before it meanwhile.
  auto& place = *home.app.scenes.FindFirst<ShowIndexGameAdmin>();
  home.Tap("1");
  for (const char* other : {"a", "b"}) queue->EnqueueGame(other);
  queue->MoveGame(2, 0);
  place.inputField->SetText("3");
  place.ExecuteMove();
  EXPECT_THAT(queue->Queue(), testing::ElementsAre("b", "a", chosen));
  home.Run(0.3f);
  const auto stored = GameQueueDb::GetGameQueue();
  home.Run(0.1f);
  EXPECT_EQ(stored.Result().list.back(), chosen) << "everybody gets it";

  // What the buttons do, a pointer reads.
  const Engine::Ref<Engine::SceneObject> bars[] = {
      home.app.scenes.FindFirst<EditGameAdmin>()->Object().Parent(),
      home.app.scenes.FindFirst<MainAdminButtons>()->adminOnlyButtons};
  for (const auto& bar : bars)
    for (const Engine::Control* control : bar->AllInChildren<Engine::Control>(true))
      EXPECT_TRUE(control->Object().GetComponent<IconName>() ||
                  dynamic_cast<const Engine::TextField*>(control))
          << control->Object().name;

  // A game that is gone leaves its place to others.
  home.Cloud()
      .functions.Call("deleteGame", Engine::Value::Map({{"collection", "public"}, {"gameId", chosen}}))
      .Detach();
  const auto left = GameQueueDb::GetGameQueue();
  home.Run(0.2f);
  EXPECT_THAT(left.Result().list, testing::ElementsAre("b", "a"));
}

TEST_F(HomeListsTest, SmallPiecesKeepTheirWord) {
  const Engine::Ui screen = Engine::Ui::Screen(home.app.scenes.Active(), "Pieces", 5);
  const Engine::Ui holder = screen.AddPanel("Recorder");
  auto& recorder = holder.Get<RecordButton>();
  recorder.button = &holder.AddButton("Record");
  recorder.start = &holder.AddPanel("Start").Object();
  recorder.stop = &holder.AddPanel("Stop").Object();
  recorder.progress = &holder.AddProgress();
  int completed = 0;
  recorder.StartTimer(
      1, [&] { ++completed; }, false);
  EXPECT_FALSE(recorder.button->IsInteractable());
  home.Run(0.5f);
  EXPECT_NEAR(recorder.progress->fillAmount, 0.5f, 0.05f);
  home.Run(0.7f);
  EXPECT_EQ(completed, 1);
  EXPECT_TRUE(recorder.button->IsInteractable());
  recorder.StartTimer(1, {}, true);
  EXPECT_TRUE(recorder.stop->IsActive());
  recorder.StopTimer([&] { ++completed; });
  EXPECT_EQ(completed, 2);
  EXPECT_TRUE(recorder.start->IsActive());
}

}  // namespace
}  // namespace Kelbo
