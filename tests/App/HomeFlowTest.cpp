#include <gmock/gmock.h>

#include "App/GamePlayUI.h"
#include "App/Home/CreateUI.h"
#include "App/Home/FeedUI.h"
#include "App/Home/GameList.h"
#include "App/Home/MainUI.h"
#include "App/Home/VerticalPageScroll.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/DeepLink.h"
#include "Database/GameDataDbCommon.h"
#include "Editor/OpenGame.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/TextField.h"
#include "Foundation/TextUtils.h"
#include "Runtime/GameController.h"
#include "Services/DocumentStore.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "Widgets/Thumbnail.h"
#include "tests/App/HomeApp.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";

class HomeFlowTest : public HomeTest {
 protected:
  HomeApp home{folder.string()};

  VerticalPageScroll& Pages() { return *home.app.scenes.FindFirst<VerticalPageScroll>(); }
  std::string ShownGame() {
    const auto& game = Pages().ActiveGameData();
    return game ? game->title : "";
  }
  void Swipe(bool up = true) {
    home.player->Drag({195, up ? 300.0f : 500.0f}, {195, up ? 620.0f : 200.0f}, 0.15f).Finish();
    home.Run(0.6f);
  }
  std::string CopiedText() { return Engine::InterfaceSystem::Get().clipboard.Get(); }
  std::shared_ptr<CurrentGame> Game() { return home.app.assets.Get<CurrentGame>(); }
  bool HasDocument(std::initializer_list<std::string_view> path) {
    Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
    const auto read = server.documents.Get(Services::StorePath(path));
    home.Run(0.1f);
    return read.Result().Exists();
  }
};

TEST_F(HomeFlowTest, FromTheFirstStartToAGameAndBackToItsPage) {
  EXPECT_EQ(ShownGame(), "Star Garden");
  Swipe(false);
  EXPECT_EQ(ShownGame(), "Star Garden") << "there is nothing above the first page";
  Swipe();
  EXPECT_EQ(ShownGame(), "Hungry Monster");

  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  ASSERT_TRUE(home.IsAt(Scenes::PlayLevel));
  EXPECT_EQ(Game()->GetGameData()->title, "Hungry Monster");
  EXPECT_TRUE(home.app.scenes.FindFirst<GameController>()->IsRunning());
  home.app.scenes.FindFirst<GamePlayUI>()->endGamePanel->Show();
  home.Run(0.3f);
  home.Tap("Leave", 0.1f);
  ASSERT_TRUE(home.IsAt(Scenes::Title));
  EXPECT_EQ(ShownGame(), "Hungry Monster");
  EXPECT_THAT(ScreenCheck(home.app, "home-notifications").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.3f);
  home.Cloud().SetOffline(true);
  home.Tap("Yes, tell me");
  EXPECT_TRUE(home.Shows("That did not work. Are you online?"));
  home.Cloud().SetOffline(false);
  home.Tap("Yes, tell me");
  EXPECT_FALSE(home.Find("Yes, tell me"));

  // To the end, which is no game; nothing lies behind it.
  home.Run(0.3f);
  for (int i = 0; i < 9; ++i) Swipe();
  EXPECT_TRUE(home.Shows("You are all caught up. Go ahead, create and share your own game!"));
  EXPECT_THAT(ScreenCheck(home.app, "home-feed-end").InAllShapes(), IsEmpty());
}

TEST_F(HomeFlowTest, APictureThatFailedComesOnceThereIsAConnection) {
  const auto hasPicture = [this] { return Pages().MiddlePage->thumbnail->Texture() != nullptr; };
  EXPECT_TRUE(hasPicture());
  home.Cloud().SetOffline(true);
  for (int i = 0; i < 2; ++i) Swipe();
  EXPECT_FALSE(hasPicture());
  home.Cloud().SetOffline(false);
  home.Run(5);
  EXPECT_TRUE(hasPicture()) << "also where the player just waits";
}

TEST_F(HomeFlowTest, FromATemplateToADraftThatIsThereNextTime) {
  home.Tap("Make");
  for (const auto* card : home.app.scenes.FindAll<GameTemplateItem>())
    EXPECT_TRUE(card->thumbnail->Texture()) << card->title->Text();
  home.Tap("Start with this", 1);
  ASSERT_TRUE(home.IsAt(Scenes::Edit));
  const std::string draft = Game()->Guid();
  EXPECT_EQ(Game()->Collection(), "drafts");
  EXPECT_TRUE(HasDocument({"drafts", draft}));

  // The page and the draft are there when the player comes back.
  home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  home.Run(1);
  EXPECT_THAT(ScreenCheck(home.app, "home-make-draft").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  home.Tap("Mine", 1);
  EXPECT_TRUE(home.Shows("Treasure Island"));
  EXPECT_TRUE(home.app.scenes.FindFirst<GameListElement>()->thumbnail->Texture());
  EXPECT_THAT(ScreenCheck(home.app, "home-mine").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);

  // Friends open it with its code, as long as it is shared.
  for (auto* toggle : home.app.scenes.FindAll<Engine::Toggle>())
    if (toggle->Object().name == "More") toggle->SetOn(true);
  home.Run(0.2f);
  EXPECT_THAT(ScreenCheck(home.app, "home-mine-more").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  home.Tap("Make it with friends");
  const std::string code = CodeGenerator::GenerateInviteCode(draft);
  EXPECT_TRUE(home.Shows(code));
  EXPECT_TRUE(HasDocument({"invites", code}));
  Game()->Open({});
  OpenSharedAtHome(" " + code).Detach();
  home.Run(0.5f);
  EXPECT_TRUE(home.IsAt(Scenes::Edit));
  EXPECT_EQ(Game()->Guid(), draft);
  home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  home.Run(1);

  for (auto* toggle : home.app.scenes.FindAll<Engine::Toggle>())
    if (toggle->Object().name == "More") toggle->SetOn(true);
  home.Run(0.2f);
  home.Tap("Make it with friends");
  EXPECT_FALSE(HasDocument({"invites", code}));
  home.Tap("Delete");
  EXPECT_TRUE(HasDocument({"drafts", draft})) << "it asks first";
  EXPECT_THAT(ScreenCheck(home.app, "home-mine-delete").In({390, 844}), IsEmpty());
  home.Tap("Yes, delete", 1);
  EXPECT_FALSE(HasDocument({"drafts", draft}));
  EXPECT_TRUE(home.Shows("The games that you make stand here until you share them."));
}

TEST_F(HomeFlowTest, ASharedLinkOpensItsGame) {
  home.Tap("Share");
  const std::string text = CopiedText();
  EXPECT_THAT(text, HasSubstr("Play Star Garden on Kelbo! http"));
  EXPECT_THAT(ScreenCheck(home.app, "home-shared").In({390, 844}), IsEmpty());
  // As friends paste it, with all the words around it.
  OpenSharedAtHome("Look: " + text + ".").Detach();
  home.Run(1);
  EXPECT_TRUE(home.IsAt(Scenes::PlayLevel));
  EXPECT_EQ(Game()->Guid(), StarGarden);

  home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  home.Run(0.5f);
  OpenSharedAtHome(DeepLink::GenerateShareGameLink("gone", "somebody")).Detach();
  home.Run(0.5f);
  EXPECT_TRUE(home.IsAt(Scenes::Title));
  EXPECT_TRUE(home.Shows("This game is gone. Here are others!"));
  OpenSharedAtHome("https://elsewhere.example/x").Detach();
  home.Run(0.5f);
  EXPECT_TRUE(home.Shows("This link leads nowhere. Check the letters!"));
}

// Read from paper, a zero looks like an O.
TEST_F(HomeFlowTest, ACodeSaysWhatHasBecomeOfItsGame) {
  using Engine::Value;
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  GameData castle = GameDataDbCommon::CreateGameDraft("friend", "");
  castle.guid = "g";
  castle.isShared = true;
  const Value game = Engine::ToValue(castle);
  server.documents.Set({"invites", CodeGenerator::GenerateInviteCode("g")}, Value::Map({{"gameGuid", "g"}}))
      .Detach();
  for (const char* collection : {"drafts", "public"}) server.documents.Set({collection, "g"}, game).Detach();
  const auto type = [&] {
    OpenSharedAtHome("otg7j4c").Detach();
    home.Run(1);
  };
  type();
  EXPECT_TRUE(home.Shows("This game is out already. Look for it under Play!"));
  server.documents.Delete({"public", "g"}).Detach();
  type();
  ASSERT_TRUE(home.IsAt(Scenes::Edit));
  // Friends make it together. The author was a guest, and has a name now.
  server.documents.Merge({"drafts", "g"}, Value::Map({{"userId", "anna"}})).Detach();
  home.Run(1);
  Game()->GetGameData()->title = "Our castle";
  const auto saving = home.app.assets.Get<OpenGame>()->Save();
  home.Run(0.5f);
  EXPECT_NO_THROW(saving.Result());
  const auto stored = server.documents.Get(Services::StorePath{"drafts", "g"});
  home.Run(0.1f);
  EXPECT_EQ(*stored.Result().Find("title"), Value("Our castle"));
}

// Or it would be in no list any more, and the friend's code open nothing.
TEST_F(HomeFlowTest, ASaveLeavesADraftWhereAnotherWindowHasPutIt) {
  using Engine::Value;
  GameData castle = GameDataDbCommon::CreateGameDraft(home.app.assets.Get<CurrentUser>()->user.guid, "");
  castle.isPublished = true;
  const Services::StorePath draft{"drafts", castle.guid};
  auto& documents = home.Cloud().documents;
  documents.Set(draft, Engine::ToValue(castle)).Detach();
  home.app.scenes.FindFirst<Home>()->EditDraft(castle.guid);
  home.Run(2);
  ASSERT_TRUE(home.IsAt(Scenes::Edit));
  documents.Merge(draft, Value::Map({{"isPublished", false}, {"isShared", true}})).Detach();
  for (const char* title : {"Castle", "Our castle"}) {
    Game()->GetGameData()->title = title;
    home.app.assets.Get<OpenGame>()->Save().Detach();
    const auto stored = documents.Get(draft);
    home.Run(0.5f);
    EXPECT_EQ(*stored.Result().Find("title"), Value(title));
    EXPECT_EQ(*stored.Result().Find("isPublished"), Value(false));
    EXPECT_EQ(*stored.Result().Find("isShared"), Value(true));
  }
}

TEST_F(HomeFlowTest, AGameOfANewerKelboSaysSoWhereverItIsOpened) {
  constexpr const char* sorry = "This game was made with a newer Kelbo.";
  const std::string code = CodeGenerator::GenerateInviteCode("friend's");
  using Engine::Value;
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  const Services::StorePath games[] = {{"public", StarGarden}, {"public", "other"}, {"drafts", "friend's"}};
  const auto setVersion = [&](int version) {
    const auto fields = Value::Map({{"version", version}, {"userId", "friend"}, {"isShared", true}});
    for (const auto& game : games) server.documents.Merge(game, fields).Detach();
    home.Run(0.2f);
  };
  server.documents.Set({"invites", code}, Value::Map({{"gameGuid", "friend's"}})).Detach();
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"the play screen",
       [&] {
         GameData game;
         game.guid = "other";
         home.app.scenes.FindFirst<Home>()->PlayGame(game);
       }},
      {"a remix", [&] { home.Tap("Remix"); }},
      {"a link", [] { OpenSharedAtHome(DeepLink::GenerateShareGameLink(StarGarden, "somebody")).Detach(); }},
      {"a code", [&] { OpenSharedAtHome(code).Detach(); }},
      {"the field for codes",
       [&] {
         home.Tap("Make", 1);
         home.app.scenes.FindFirst<GameGuidLoader>()->inviteCode->SetText(code);
         home.app.scenes.FindFirst<GameGuidLoader>()->Load();
       }},
      {"the editor", [&] { home.app.scenes.FindFirst<Home>()->EditDraft("friend's"); }},
  };
  for (const auto& [name, open] : ways) {
    SCOPED_TRACE(name);
    setVersion(GameData::currentVersion);
    home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
    home.Run(1);
    if (home.Find("No, thanks")) home.Tap("No, thanks");
    setVersion(GameData::currentVersion + 1);
    EXPECT_FALSE(home.Shows(sorry));
    open();
    home.Run(1);
    EXPECT_TRUE(home.Shows(sorry));
  }
}

TEST_F(HomeFlowTest, AFingerThatStaysOffersToShare) {
  home.player->Down(1, {195, 500}).Wait(1.2f).Up(1).Finish();
  home.Run(0.5f);
  EXPECT_TRUE(home.IsAt(Scenes::Title)) << "it was no tap";
  EXPECT_THAT(ScreenCheck(home.app, "home-feed-actions").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  home.Tap("Show it to them");
  EXPECT_THAT(CopiedText(), HasSubstr("Checkout this game on Kelbo:\nhttp"));
  EXPECT_FALSE(home.Find("Show it to them"));
  const auto read = GameDataDbCommon::GetGameDataByGuid(StarGarden, "public");
  home.Run(0.1f);
  EXPECT_EQ(read.Result()->shareCount, 1);
}

TEST_F(HomeFlowTest, ARemixIsADraftOfOnesOwn) {
  home.Tap("Remix", 1);
  ASSERT_TRUE(home.IsAt(Scenes::Edit));
  const auto read = GameDataDbCommon::GetGameDataByGuid(Game()->Guid(), "drafts");
  home.Run(0.1f);
  const auto copy = read.Result();
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->originGuid, StarGarden);
  EXPECT_EQ(copy->userId, home.app.assets.Get<CurrentUser>()->user.guid);

  home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  home.Run(1);
  Services::ServiceHost(home.app.scheduler, {folder.string() + "/cloud", "server", true})
      .documents.Delete({"public", StarGarden})
      .Detach();
  home.Run(0.2f);
  home.Tap("Remix", 1);
  EXPECT_TRUE(home.Shows("This game is gone. Its maker has deleted it."));
}

TEST_F(HomeFlowTest, SaysWhatIsWrongWithoutAConnection) {
  home.Cloud().SetOffline(true);
  home.Tap("Talk", 1);
  EXPECT_THAT(ScreenCheck(home.app, "comments-offline").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  home.Cloud().SetOffline(false);
  home.Tap("Try again", 1);
  EXPECT_TRUE(home.Shows("Nobody has said anything yet. Be the first!"));

  home.Cloud().SetOffline(true);
  home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  home.Run(1);
  EXPECT_THAT(ScreenCheck(home.app, "home-offline").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  EXPECT_TRUE(home.Find("Try again"));
  home.Tap("Mine", 1);
  EXPECT_TRUE(home.Shows("Your games can't get here. Are you online?"));
  home.Tap("Make", 1);
  EXPECT_TRUE(home.Find("Try again"));
  home.player->Drag({330, 400}, {60, 400}, 0.15f).Finish();
  home.Run(0.6f);
  home.Tap("Join in");  // where the code goes
  home.player->Type("ABCDEFG").Finish();
  home.Tap("Join in", 1);
  EXPECT_TRUE(home.Shows("That did not work. Are you online?"));

  home.Cloud().SetOffline(false);
  home.Tap("Join in", 1);
  EXPECT_TRUE(home.Shows("No game has this code. Check the letters!"));
  home.Tap("Play", 1);
  EXPECT_EQ(ShownGame(), "Star Garden") << "it comes by itself";
}

TEST_F(HomeTest, AFirstStartWithoutAConnectionGoesOnOnceThereIsOne) {
  HomeApp home(folder.string(), folder.string() + "/cloud", "creator", true);
  home.Run(5);
  ASSERT_TRUE(home.IsAt(Scenes::Title));
  EXPECT_THAT(ScreenCheck(home.app, "home-first-offline").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  home.Tap("Try again");
  const auto player = home.app.assets.Get<CurrentUser>();
  EXPECT_FALSE(player->SignedIn().IsDone());
  home.Tap("Me", 1);
  EXPECT_FALSE(home.Shows("Leave my account")) << "there is none";
  home.Tap("Play", 1);
  home.Cloud().SetOffline(false);
  home.Run(8);
  EXPECT_TRUE(player->SignedIn().IsDone());
  EXPECT_FALSE(home.Find("Try again"));
  ASSERT_TRUE(home.app.scenes.FindFirst<FeedUI>()->ActiveGameData());
  EXPECT_EQ(home.app.scenes.FindFirst<FeedUI>()->ActiveGameData()->title, "Star Garden");
}

TEST_F(HomeTest, GreetsNewPlayersOnce) {
  const std::string cloud = folder.string() + "/cloud";
  {
    HomeApp first(folder.string(), cloud, "creator", false, true);
    EXPECT_THAT(ScreenCheck(first.app, "home-intro").InAllShapes(), IsEmpty());
    for (const char* answer : {"Next", "Next", "Let's go!"}) first.Tap(answer);
    EXPECT_FALSE(first.Find("Let's go!"));
  }
  HomeApp second(folder.string(), cloud, "creator", false, true);
  EXPECT_FALSE(second.Find("Next"));
}

TEST_F(HomeTest, WhoWasHereBeforeIsKnownWithoutAConnection) {
  const std::string cloud = folder.string() + "/cloud";
  const auto playerOf = [](HomeApp& home) { return home.app.assets.Get<CurrentUser>()->user.guid; };
  const std::string guid = [&] {
    HomeApp first(folder.string());
    return playerOf(first);
  }();
  HomeApp second(folder.string(), cloud, "creator", true);
  EXPECT_EQ(playerOf(second), guid);
}

TEST_F(HomeTest, TheCloudKeepsWhatHappenedToTheFirstGames) {
  {
    HomeApp first(folder.string());
    Services::ServiceHost server(first.app.scheduler, {folder.string() + "/cloud", "server", true});
    server.documents.Delete({"public", StarGarden}).Detach();
    first.Run(0.2f);
  }
  HomeApp second(folder.string());
  const auto& game = second.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData();
  ASSERT_TRUE(game);
  EXPECT_EQ(game->title, "Hungry Monster") << "an editor took the other one away";
}

// A folder that the last version has filled.
TEST_F(HomeTest, AnUpdateReachesWhatNobodyHasChanged) {
  using Engine::Value;
  constexpr const char *island = "c2b1a0de-3f64-4d0e-8a41-5b7f10c4e101",
                       *night = "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02";
  const Services::StorePath garden{"public", StarGarden}, leftOver = garden / "rules" / "old",
                                                          shared{"public", night}, start{"templates", island},
                                                          draft{"drafts", StarGarden};
  const auto open = [&](const char* name, auto use) {
    HomeApp home(folder.string());
    Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", name, true});
    use(home, server.documents);
    home.Run(0.2f);
  };
  open("last", [&](HomeApp&, Services::DocumentStore& store) {
    const Value old = Value::Map({{"title", "Old"}, {"playCount", 7}});
    for (const auto& path : {garden, start, shared}) store.Merge(path, old).Detach();
    store.Set(leftOver, Value::Map({{"guid", "old"}})).Detach();
    // An editor has changed this one since.
    store.Merge(shared, Value::Map({{"publishedAt", Engine::DateTime::UtcNow()}})).Detach();
    // And looked at this one.
    const auto time = Engine::DateTime::FromUnixSeconds(5);
    store.Set(draft, Value::Map({{"title", "Old"}, {"createdAt", time}, {"publishedAt", time}})).Detach();
    store.Update({"app", "library"}, Value::Map({{"times", Services::DeletedField()}})).Detach();
  });
  open("next", [&](HomeApp& home, Services::DocumentStore& store) {
    const auto titleOf = [&](const Services::StorePath& path) {
      const auto reading = store.Get(path);
      home.Run(0.1f);
      return reading.Result().Exists() ? reading.Result().Find("title")->AsText() : "";
    };
    EXPECT_EQ(titleOf(garden), "Star Garden");
    EXPECT_EQ(titleOf(start), "Treasure Island");
    EXPECT_EQ(titleOf(shared), "Old");
    EXPECT_EQ(titleOf(draft), "") << "who wants to change it begins with the new one";
    const auto counted = store.Get(garden), left = store.Get(leftOver);
    home.Run(0.1f);
    EXPECT_EQ(*counted.Result().Find("playCount"), Value(7));
    EXPECT_FALSE(left.Result().Exists());
  });
}

}  // namespace
}  // namespace Kelbo
